#pragma once
#include "game/Engine.h"

namespace brawl::engine {
class Text;
}

namespace brawl {

class CharacterStats;

/// Shows ten messages after a match, for example about the player with the most kills. Each message appears letter by
/// letter in the text of a child object.
class StatLevel : public Component {
public:
    Ref<engine::Text> text;
    std::vector<Ref<CharacterStats>> playerStats;  ///< statistics of all players

    void Start() override;
    void StartStatLevel();

    // These functions return the messages. Their names say which statistics the message is about.
    std::string CheckForBestKiller();
    std::string CheckForWorstKiller();
    std::string CheckForFallOut();
    std::string CheckForBulletHits();
    std::string CheckForPickups();
    std::string CheckForBulletFired();
    std::string CheckForPunches();
    std::string CheckForBlocks();
    std::string CheckForBulletMissed();
    std::string CheckForCrownSteals();
    static std::string PlayerIDToColor(int id);

private:
    Routine PlayStats();
    Routine PlayText(std::string textToDisplay);
    const CharacterStats* GetPlayerOneStats();
    std::string FormatMessageAboutLeader(int CharacterStats::*counter, const std::vector<std::string>& messageVariants);
};

}  // namespace brawl

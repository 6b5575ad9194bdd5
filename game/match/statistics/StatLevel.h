#pragma once
#include "game/Engine.h"

namespace brawl::engine {
class Text;
}

namespace brawl {

class CharacterStats;

/// After a match: says in ten quips who did what most, and who least. Each is typed letter by letter into the text
/// below this object.
class StatLevel : public Component {
public:
    Ref<engine::Text> text;
    std::vector<Ref<CharacterStats>> playerStats;  ///< of everybody but the horde

    void Start() override;
    void StartStatLevel();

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
    const CharacterStats* FirstPlayer();
    std::string AboutMost(int CharacterStats::*counter, const std::vector<std::string>& variants);
};

}  // namespace brawl

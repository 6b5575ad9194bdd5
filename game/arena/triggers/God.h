#pragma once
#include "engine/scene/Original.h"
#include "game/Engine.h"

namespace brawl::engine {
class TextRenderer;
}

namespace brawl {

class CodeAnimation;

/// A line that the narrator says.
struct GodText {
    std::string texts;
    float importance = 1;  ///< strength of the screen shake and the particles
    float delay = 0;       ///< seconds before the line
};

/// Introduces a level: a narrator says the names of the players and a few lines, and drops a weapon. Then the calm
/// music changes to the battle music.
class God : public Component {
public:
    engine::EventList startLevelEvent;     ///< invoked when the weapon appears
    std::vector<std::string> playerNames;  ///< shown one after another, before the other lines
    std::vector<GodText> godText1;
    engine::Original item1;  ///< the weapon that appears
    Ref<engine::TextRenderer> text;
    Ref<ParticleSystem> burst, ringBurst, ringBurstSmall, weaponSpawnPart;
    Ref<CodeAnimation> anim;  ///< played with every line
    Ref<AudioSource> battleAu, calmAu;
    std::vector<Ref<AudioClip>> voices;

    void Start() override;
    void Update() override;
    Routine PlayDialogues(std::vector<GodText> lines, engine::Original weapon);
    void Burst(float strength);
    void Spawn(const engine::Original& weapon);

private:
    void ShowSpokenLine(const std::string& line, float burstStrength);

    Ref<AudioSource> au;  // plays the narrator's voice
    Color textStartColor;
    bool hasSpanwedWeapon = false;
};

}  // namespace brawl

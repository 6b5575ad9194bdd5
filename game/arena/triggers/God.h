#pragma once
#include "engine/scene/Original.h"
#include "game/Engine.h"

namespace brawl::engine {
class TextRenderer;
}

namespace brawl {

class CodeAnimation;

/// A line that the voice from above speaks.
struct GodText {
    std::string texts;
    float importance = 1;  ///< how hard it hits
    float delay = 0;       ///< seconds before it
};

/// Introduces a level: a voice from above names the players, says its lines, and drops a weapon. Then the music
/// changes.
class God : public Component {
public:
    engine::EventList startLevelEvent;     ///< once the weapon has fallen
    std::vector<std::string> playerNames;  ///< one after another, first of all
    std::vector<GodText> godText1;
    engine::Original item1;  ///< the weapon
    Ref<engine::TextRenderer> text;
    Ref<ParticleSystem> burst, ringBurst, ringBurstSmall, weaponSpawnPart;
    Ref<CodeAnimation> anim;  ///< of every burst
    Ref<AudioSource> battleAu, calmAu;
    std::vector<Ref<AudioClip>> voices;

    void Start() override;
    void Update() override;
    Routine PlayDialogues(std::vector<GodText> lines, engine::Original weapon);
    void Burst(float strength);
    void Spawn(const engine::Original& weapon);

private:
    void Say(const std::string& words, float strength);

    Ref<AudioSource> au;  // the voice
    Color textStartColor;
    bool hasSpanwedWeapon = false;
};

}  // namespace brawl

#pragma once
#include "game/Engine.h"

namespace brawl {

/// Brings the player's volume options to the mixer, and owns the one source that all fight sounds come from.
class SCRIPT AudioManager : public Component {
public:
    Curve curve;  ///< from an option's percentage to a mixer level
    Ref<AudioSource> fight_au;

    void Update() override;
    void SetMixers();
    Ref<AudioSource> GetFihgtAu();

    /// One of the clips, from the fight source. Without clips, or in a scene without sound, nothing.
    /// Each is a little higher or lower than the one before: nobody jumps twice with the same squeak.
    SCRIPT static void PlayOneOf(const std::vector<Ref<AudioClip>>& clips, float volume = 1);
    SCRIPT static void PlayOneOf(const std::vector<Ref<AudioClip>>& clips, float volume, float pitch);

private:
    float targetMaster = 0, targetMusic = 0, targetSFX = 0;
};

}  // namespace brawl

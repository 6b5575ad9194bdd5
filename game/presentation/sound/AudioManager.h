#pragma once
#include "game/Engine.h"

namespace brawl {

/// Brings the player's volume options to the mixer, and owns the one source that all fight sounds come from.
class SCRIPT AudioManager : public Component {
public:
    Curve curve;  ///< from an option's percentage to a mixer level
    Ref<AudioSource> fight_au;

    void Start() override;
    void Update() override;
    void SetMixers();
    Ref<AudioSource> GetFihgtAu();

    /// One of the clips, from the fight source. Without clips, or in a scene without sound, nothing. Without a pitch
    /// each is a little higher or lower than the one before.
    SCRIPT static void PlayOneOf(const std::vector<Ref<AudioClip>>& clips, float volume = 1, float pitch = 0);
    /// The same, as heard from where that object, or the fighter it belongs to, is on the screen.
    SCRIPT static void PlayFrom(Ref<SceneObject> from, const std::vector<Ref<AudioClip>>& clips, float volume = 1,
                                float pitch = 0);

private:
    void ApproachTargets(float share);

    float targetMaster = 0, targetMusic = 0, targetSFX = 0;
};

}  // namespace brawl

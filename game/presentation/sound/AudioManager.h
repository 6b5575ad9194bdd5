#pragma once
#include "game/Engine.h"

namespace brawl {

/// Applies the player's volume settings, and plays the sounds of a fight.
class SCRIPT AudioManager : public Component {
public:
    Curve curve;                ///< converts the volume setting (0 to 100) to the level of the mixer
    Ref<AudioSource> fight_au;  ///< plays the sounds of PlayOneOf and PlayFrom

    void Start() override;
    void Update() override;
    void SetMixers();
    Ref<AudioSource> GetFihgtAu();

    /// Plays a random clip from the list. If "pitch" is 0, the pitch changes slightly at each call. Does nothing if the
    /// list is empty or there is no AudioManager.
    SCRIPT static void PlayOneOf(const std::vector<Ref<AudioClip>>& clips, float volume = 1, float pitch = 0);
    /// Plays a random clip like PlayOneOf. The stereo position is that of the object or its fighter on the screen.
    SCRIPT static void PlayFrom(Ref<SceneObject> object, const std::vector<Ref<AudioClip>>& clips, float volume = 1,
                                float pitch = 0);

private:
    void MoveMixerLevelsToTargets(float fraction);

    float targetMaster = 0, targetMusic = 0, targetSFX = 0;
};

}  // namespace brawl

#pragma once
#include "game/Engine.h"

namespace brawl {

// Components that change the AudioSource on the same object.

/// Plays the sound of fire until the time from AddFire has passed. All flames share this time, so that several flames
/// don't sound louder.
class FlameAudioHandler : public Component {
public:
    void Start() override;
    void Update() override;
    static void AddFire(float seconds);

private:
    Ref<AudioSource> au;
};

/// Plays the sound of fire for three seconds when the object is created.
class AddFire : public Component {
public:
    void Start() override;
};

/// Sets the stereo position of a sound to the position of its object on the screen.
class SoundPan : public Component {
public:
    void Start() override;
    void Update() override;

private:
    Ref<AudioSource> au;
};

/// Increases the volume with the speed of the body, for rattling chains.
class ChainSounds : public Component {
public:
    float multiplier = 1;
    float lerpSpeed = 0;  ///< how fast the volume changes; 0 = immediately
    void Start() override;
    void Update() override;

private:
    Ref<AudioSource> au;
    Ref<Rigidbody> rig;
};

class PlayRandomClip : public Component {
public:
    std::vector<Ref<AudioClip>> clips;
    void Start() override;
};

/// Sets a random pitch each time the object is enabled.
class RandomPitch : public Component {
public:
    float min = 0.95f;
    float max = 1.05f;
    void Created() override;
    void Enabled() override;

private:
    float usual = 1;
};

}  // namespace brawl

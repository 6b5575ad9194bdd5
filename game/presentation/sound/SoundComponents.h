#pragma once
#include "game/Engine.h"

namespace brawl {

// Small components beside an audio source.

/// A flame's sound, as long as anybody owes it: the seconds are shared by all flames.
class FlameAudioHandler : public Component {
public:
    void Start() override;
    void Update() override;
    static void AddFire(float f);

private:
    Ref<AudioSource> au;
};

/// Three seconds of flame.
class AddFire : public Component {
public:
    void Start() override;
};

/// Sounds from where it is on the screen.
class SoundPan : public Component {
public:
    void Start() override;
    void Update() override;

private:
    Ref<AudioSource> au;
};

/// The faster the body, the louder.
class ChainSounds : public Component {
public:
    float multiplier = 1;
    float lerpSpeed = 0;  ///< 0 = at once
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

/// A pitch of its own for each copy, and another one whenever it is switched on again.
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

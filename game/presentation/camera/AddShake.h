#pragma once
#include "game/Engine.h"

namespace brawl {

/// Shakes the screen once, at its start or when an event calls it.
class AddShake : public Component {
public:
    Vector3 worldDirection;
    Vector3 localDirection;
    float directionToCamera = 0;
    float multiplier = 1;
    bool auto_ = false;  ///< at the start
    float secondsRequired = 0;

    void Start() override;
    void Update() override;
    void Shake();
    Vector3 GetDirection();
};

/// Shakes the screen when its object hits something hard.
class ShakeOnImpact : public Component {
public:
    bool ignoreRigidbodies = true;
    float amount = 0;     ///< 1 moves the picture by an eighth of a unit
    float threshold = 0;  ///< units/s at which it begins; twice as fast is as loud as can be
    std::vector<Ref<AudioClip>> impactClips;
    Ref<AudioSource> au;
    bool scaleWithImpact = false;

    void Start() override;
    void Update() override;
    void ContactBegin(const Contact& contact) override;

private:
    float counter = 0;
};

}  // namespace brawl

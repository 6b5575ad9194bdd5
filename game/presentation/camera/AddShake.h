#pragma once
#include "game/Engine.h"

namespace brawl {

/// Shakes the screen once, either when the object is created or when an event list calls "Shake".
class AddShake : public Component {
public:
    Vector3 worldDirection;
    Vector3 localDirection;
    float directionToCamera = 0;  ///< strength of the shake in the direction of the camera
    float multiplier = 1;
    bool auto_ = false;         ///< true: shakes when the object is created
    float secondsRequired = 0;  ///< seconds until shakes are allowed

    void Start() override;
    void Update() override;
    void Shake();
    Vector3 GetDirection();
};

/// Shakes the screen and plays a sound when its object hits something at high speed.
class ShakeOnImpact : public Component {
public:
    bool ignoreRigidbodies = true;
    float amount = 0;     ///< strength of the shake; 1 moves the camera by 0.125 units
    float threshold = 0;  ///< minimum speed in units/s
    std::vector<Ref<AudioClip>> impactClips;
    Ref<AudioSource> au;
    bool scaleWithImpact = false;  ///< true: volume and shake grow with the speed, up to twice the threshold

    void Start() override;
    void Update() override;
    void ContactBegin(const Contact& contact) override;

private:
    float counter = 0;  // seconds since the last impact
};

}  // namespace brawl

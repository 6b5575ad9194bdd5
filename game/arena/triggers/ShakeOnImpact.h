#pragma once
#include "game/Engine.h"

namespace brawl {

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

#pragma once
#include "game/Engine.h"

namespace brawl {

/// A weapon in a fighter's hand: how it is held, and how it is used.
class SCRIPT Weapon : public Component {
public:
    bool isGun = false;
    bool isEnergyBased = false;
    bool isActive = false;  ///< an energy weapon that is switched on
    float movementMultiplier = 1;
    float positionForce = 20000;
    float rotationForce = 100000;
    float swingTorque = 0;
    bool inverseDirectionDuringWindup = false;
    float gradualRotationSpeed = 10001;  ///< degrees per second that the aim turns; above 10000 it turns at once

    float GetGradualRotationSpeedScale();
    void SetGradualRotationSpeedScale(float to);

private:
    float gradualRotationSpeedScale = 1;
};

}  // namespace brawl

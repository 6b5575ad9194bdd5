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

}  // namespace brawl

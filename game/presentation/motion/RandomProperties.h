#pragma once
#include "game/Engine.h"

namespace brawl {

// Components that change their object at random.

/// Stores a random number that other components on the same object use.
class RandomValue : public Component {
public:
    static constexpr int kOrder = -10;  // runs before the components that read the value

    float min = 0.8f;
    float max = 1.2f;
    float value = 1;
    void Created() override;
};

/// Multiplies the scale of its object by the value of a curve at a random position between "min" and "max".
class RandomScale : public Component {
public:
    float min = 0;
    float max = 1;
    Curve curve;
    void Created() override;
};

/// Changes the size, position and rotation of its object by a random value. Each field is the maximum change.
class RandomVariation : public Component {
public:
    float scaleRange = 0;     ///< fraction of the original scale
    float positionRange = 0;  ///< in units
    float rotationRange = 0;  ///< in degrees
    void Start() override;
};

}  // namespace brawl

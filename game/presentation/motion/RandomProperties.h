#pragma once
#include "game/Engine.h"

namespace brawl {

// Components that change their object at random.

/// Stores a random number that other components on the same object use.
class RandomValue : public Component {
public:
    static constexpr int Order = -10;  // runs before the components that read the value

    float min = 0.8f;
    float max = 1.2f;
    float value = 1;
    void Created() override;
};

class RandomScale : public Component {
public:
    float min = 0;
    float max = 1;
    Curve curve;
    void Created() override;
};

class RandomVariation : public Component {
public:
    float scaleRange = 0;
    float positionRange = 0;
    float rotationRange = 0;
    void Start() override;
};

}  // namespace brawl

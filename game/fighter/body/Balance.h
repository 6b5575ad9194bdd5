#pragma once
#include "game/Engine.h"

namespace brawl {

class CharacterInformation;

/// Keeps the legs under the body: pushes the knee of the more upright leg.
class Balance : public Component {
public:
    float balanceForce = 1;

    void Start() override;
    void Update() override;

private:
    Ref<CharacterInformation> info;
    Ref<Rigidbody> leftKnee, rightKnee, leftLeg, rightLeg;
};

}  // namespace brawl

#pragma once
#include "game/Engine.h"

namespace brawl {

class CharacterInformation;

/// Keeps the feet below the body. If the legs lean to one side, this component pushes the knee of the more upright leg
/// to that side.
class Balance : public Component {
public:
    /// Strength of the force that pushes a knee. If both legs are tilted by 30 degrees, a value of 1 accelerates the
    /// knee by 200 units/s². While the fighter stands still, the force is 1.5 times as strong.
    float balanceForce = 1;

    void Start() override;
    void Update() override;

private:
    Ref<CharacterInformation> info;
    Ref<Rigidbody> leftKnee, rightKnee, leftLeg, rightLeg;
};

}  // namespace brawl

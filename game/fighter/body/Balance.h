#pragma once
#include "game/Engine.h"

namespace brawl {

class CharacterInformation;

/// Keeps the feet below the body. When the legs lean to one side, this pushes the lower part of the more upright leg to
/// the same side.
class Balance : public Component {
public:
    /// Strength of the push: 1 means 200 units/s² if both legs are tilted by 30 degrees. While the fighter stands
    /// still, the push is 1.5 times as strong.
    float balanceForce = 1;

    void Start() override;
    void Update() override;

private:
    Ref<CharacterInformation> info;
    Ref<Rigidbody> leftKnee, rightKnee, leftLeg, rightLeg;
};

}  // namespace brawl

#pragma once
#include "game/fighter/body/RigidbodyMovement.h"

namespace brawl {

class CharacterInformation;
class Controller;
class GrabHandler;

/// Holds the body up while the fighter stands: a lift read from a curve over the head's height. In the air it pulls it
/// down, the harder the longer it flies.
class Standing : public Component {
public:
    std::vector<RigidbodyMovement> rigsToLift;
    Curve standForceCurve;              ///< over the distance from head to ground
    Curve getUpCurve;                   ///< factor on it in the first second after a fall
    float standForceMultiplier = 1;     ///< on that curve, whose 2500 lift a part by 50 units/s²
    float gravityForceMultiplayer = 1;  ///< 1250 pull by 25 units/s² after a second in the air, by 50 after two
    Ref<Rigidbody> duckRig;             ///< pulled down while ducking
    float gravity = 0;                  ///< seconds in the air; a jump starts with some

    void Start() override;
    void FixedStep() override;

    float get_LeftStickYValue();
    void SetNewLeftStickYValue(float yValue);
    void TakeLocalControl();
    void StartGravity();
    void StopGravity();

private:
    float StickY();
    bool StickIsUpOrDown();
    void Duck();
    void SwitchKnees();
    void ApplyGravity();
    void Stand();
    void StepBack();
    float DuckOffset();

    bool useGravity = true;
    bool mHasControl = false;
    float mLeftStickYValue = 0;  // of a fighter that another device drives
    Ref<CharacterInformation> info;
    Ref<Controller> controller;
    Ref<GrabHandler> grabbing;
    Ref<ConstantForce> leftKneeForce, rightKneeForce;
    std::vector<Ref<Rigidbody>> rigs;  // those that gravity pulls
};

}  // namespace brawl

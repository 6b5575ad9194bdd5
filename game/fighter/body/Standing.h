#pragma once
#include "game/fighter/body/RigidbodyMovement.h"

namespace brawl {

class CharacterInformation;
class Controller;
class GrabHandler;

/// Keeps the fighter standing by pushing its head and hip upwards. The force depends on the height of the head above
/// the ground. In the air, this component adds gravity that grows with time.
class Standing : public Component {
public:
    std::vector<RigidbodyMovement> rigsToLift;
    Curve standForceCurve;  ///< upward force, depending on the distance from the head to the ground
    Curve getUpCurve;       ///< factor for the upward force in the first second after a fall
    /// Factor for standForceCurve; a force of 2500 accelerates a body part by 50 units/s².
    float standForceMultiplier = 1;
    /// Strength of the additional gravity in the air. A value of 1250 adds 25 units/s² after one second, and 50
    /// units/s² after two.
    float gravityForceMultiplayer = 1;
    Ref<Rigidbody> duckRig;  ///< the body part that is pulled down to duck
    float gravity = 0;       ///< seconds in the air; a jump starts at a higher value, see Movement::jumpTime

    void Start() override;
    void FixedStep() override;

    float get_LeftStickYValue();
    void SetNewLeftStickYValue(float yValue);
    void TakeLocalControl();
    void StartGravity();
    void StopGravity();

private:
    float GetStickY();
    bool IsStickUpOrDown();
    void Duck();
    void PressFeetToGround();
    void ApplyGravity();
    void Stand();
    void PushBackFromEdge();
    float GetDuckDepth();

    bool useGravity = true;
    bool mHasControl = false;
    float mLeftStickYValue = 0;  // vertical position of a remote fighter's stick
    Ref<CharacterInformation> info;
    Ref<Controller> controller;
    Ref<GrabHandler> grabbing;
    Ref<ConstantForce> leftKneeForce, rightKneeForce;
    std::vector<Ref<Rigidbody>> rigs;  // all body parts, except those below an object with the tag "IgnoreRigidbody"
};

}  // namespace brawl

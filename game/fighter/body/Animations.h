#pragma once
#include "game/Engine.h"

namespace brawl {

class CharacterInformation;
class Controller;

enum class AnimationType { Torque, Force };

/// The direction of a force or the axis of a torque. Only SelfRight and MainBodyVelocity are supported.
enum class Direction {
    CharacterRight,
    CharacterForward,
    CharacterUp,
    SelfRight,
    SelfForward,
    SelfUp,
    WorldRight,
    WorldForward,
    WorldUp,
    MainBodyVelocity
};

/// A force or torque that moves one body part while the fighter runs. A multiplier of 50 accelerates the body part by 1
/// unit/s² or 1 radian/s².
struct AnimationInfo {
    AnimationType type = AnimationType::Torque;
    Direction direction = Direction::SelfRight;
    float forwardForceMultiplier = 1;  ///< used while the leg on this side swings to the left of the screen
    float backForceMultiplier = -1;    ///< used while the leg on this side swings to the right of the screen
    bool isLeftSide = false;
    float smoothing = 1;  ///< has no effect
};

/// Swings a body part back and forth while the fighter runs.
class JointAnimation : public Component {
public:
    std::vector<AnimationInfo> animations;

    void Start() override;
    void Animate(int paceState, bool leftForward);

private:
    Vector3 GetDirectionVector(Direction direction);

    Ref<Rigidbody> rig, hip;
    Ref<Controller> controller;
};

/// Moves the limbs while the fighter runs, by applying the forces of all JointAnimation components.
class Animations : public Component {
public:
    void Start() override;
    void Run();

private:
    std::vector<Ref<JointAnimation>> jointAnimations;
    Ref<CharacterInformation> info;
};

/// Makes the legs swing alternately while the fighter runs. Both legs change direction when the angle between them
/// reaches "legAngle".
class StepController : public Component {
public:
    /// Angle between the legs, in degrees, at which the next step begins. If the stick is pushed halfway, half of this
    /// angle is enough.
    float legAngle = 70;
    float switchTime = 0.3f;  ///< minimum number of seconds between two steps
    std::vector<Ref<AudioClip>> steps;

    void Start() override;
    void Update() override;
    Routine PlayStepSound();

private:
    float counter = 0;  // seconds since the last step
    Ref<SceneObject> rightLeg, leftLeg;
    Ref<CharacterInformation> info;
    Ref<Controller> controller;
};

}  // namespace brawl

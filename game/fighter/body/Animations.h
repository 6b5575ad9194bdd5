#pragma once
#include "game/Engine.h"

namespace brawl {

class CharacterInformation;
class Controller;

enum class AnimationType { Torque, Force };

/// The axis along or around which an AnimationInfo pushes. Only SelfRight and MainBodyVelocity have an effect.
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

/// A force or torque that swings one body part while the fighter runs. The multipliers are accelerations: 50 means 1
/// unit/s² or 1 radian/s².
struct AnimationInfo {
    AnimationType type = AnimationType::Torque;
    Direction direction = Direction::SelfRight;
    float forwardForceMultiplier = 1;  ///< while the other leg is in front
    float backForceMultiplier = -1;    ///< while the leg on this side is in front
    bool isLeftSide = false;
};

/// Swings a body part back and forth while the fighter runs.
class JointAnimation : public Component {
public:
    std::vector<AnimationInfo> animations;

    void Start() override;
    void Animate(int paceState, bool leftForward);

private:
    Vector3 AxisOf(Direction direction);

    Ref<Rigidbody> rig, hip;
    Ref<Controller> controller;
};

/// Moves the limbs while the fighter runs, by running every JointAnimation of the body.
class Animations : public Component {
public:
    void Start() override;
    void Run();

private:
    std::vector<Ref<JointAnimation>> jointAnimations;
    Ref<CharacterInformation> info;
};

/// Lets the legs take turns: when they are far enough apart, the other one becomes the front leg.
class StepController : public Component {
public:
    /// The angle between the legs, in degrees, at which a step is complete. Smaller if the stick is pushed only part of
    /// the way.
    float legAngle = 70;
    float switchTime = 0.3f;
    std::vector<Ref<AudioClip>> steps;

    void Start() override;
    void Update() override;
    Routine PlayStepSound();

private:
    float counter = 0;
    Ref<SceneObject> rightLeg, leftLeg;
    Ref<CharacterInformation> info;
    Ref<Controller> controller;
};

}  // namespace brawl

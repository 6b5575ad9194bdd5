#pragma once
#include "game/Engine.h"

namespace brawl {

class CharacterInformation;
class Controller;

enum class AnimationType { Torque, Force };

/// Axes of a push. The walk knows SelfRight and MainBodyVelocity; the others push nothing.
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

/// One push of one body part in the walk.
struct AnimationInfo {
    AnimationType type = AnimationType::Torque;
    Direction direction = Direction::SelfRight;
    float forwardForceMultiplier = 1;  ///< while this side is behind
    float backForceMultiplier = -1;    ///< while this side leads
    bool isLeftSide = false;
};

/// Swings a body part to and fro while the fighter runs.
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

/// Walks by pushes: runs all joint animations of the body.
class Animations : public Component {
public:
    void Start() override;
    void Run();

private:
    std::vector<Ref<JointAnimation>> jointAnimations;
    Ref<CharacterInformation> info;
};

/// Changes the leading leg whenever the legs are far enough apart.
class StepController : public Component {
public:
    float legAngle = 70;  ///< degrees at full speed; smaller when the stick is pushed only part of the way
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

#pragma once
#include "game/Engine.h"

namespace brawl::engine {
class Animator;
}

namespace brawl {

class CharacterInformation;

/// Pushes a body along a curve, once or on and on.
class PhysicsAnimation : public Component {
public:
    Vector3 worldDirection;
    Vector3 localDirection;
    Ref<SceneObject> targetDirection;  ///< also push towards this
    Curve curve;
    float duration = 1;
    float force = 0;
    bool keepGoing = false;  ///< afterwards go on with the curve's last value
    bool playOnAwake = false;
    float cap = 1;  ///< the direction's greatest length

    void Start() override;
    void Update() override;
    void Play();
    void Stop();
    Vector3 GetDirection();

private:
    Routine Playing();
    void Push(float strength);

    bool done = false;
    Ref<Rigidbody> rig;
};

/// Tells the animator of an attached part whether the fighter stands still, and whether it is dead.
class PartAnimation : public Component {
public:
    void Start() override;
    void Update() override;

private:
    Ref<engine::Animator> animator;
    Ref<SceneObject> head_;
    Vector3 last_head_pos_;
    Ref<CharacterInformation> info_;
};

// Markers without behaviour.

/// Stands in for a jointed object while a map is brought in.
class SCRIPT JointDummy : public Component {};
/// A map's body that stays where it is when the others are released.
class SCRIPT DontEnableRig : public Component {};
class AnimationSegment : public Component {};

}  // namespace brawl

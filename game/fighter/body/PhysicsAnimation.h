#pragma once
#include "game/Engine.h"

namespace brawl::engine {
class Animator;
}

namespace brawl {

class CharacterInformation;

/// Pushes a body with a force that follows a curve, either once or continuously.
class PhysicsAnimation : public Component {
public:
    Vector3 worldDirection;
    Vector3 localDirection;
    Ref<SceneObject> targetDirection;  ///< also pushes towards this object
    Curve curve;
    float duration = 1;
    float force = 0;         ///< 50 accelerates the body by 1 unit/s² where the curve is 1
    bool keepGoing = false;  ///< true: after the end of the curve, go on with its last value
    bool playOnAwake = false;
    float cap = 1;  ///< greatest length of the combined direction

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

/// Sets the animator parameters "stand" and "dead" of an object that the fighter wears.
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

// Markers: components without behaviour.

/// Marks a copy without physics, which replaces an object with joints while its map moves.
class SCRIPT JointDummy : public Component {};
/// Marks a body of a map that stays fixed after the map has moved. All other bodies can move again then.
class SCRIPT DontEnableRig : public Component {};
class AnimationSegment : public Component {};

}  // namespace brawl

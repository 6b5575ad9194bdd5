#pragma once
#include "game/Engine.h"

namespace brawl::engine {
class Animator;
}

namespace brawl {

class CharacterInformation;

/// Pushes a body with a force that follows a curve. The push ends with the curve. If "keepGoing" is true, it continues
/// until Stop is called.
class PhysicsAnimation : public Component {
public:
    Vector3 worldDirection;
    Vector3 localDirection;
    Ref<SceneObject> targetDirection;  ///< if set, the body is also pushed towards this object
    Curve curve;
    float duration = 1;
    float force = 0;         ///< 50 accelerates the body by 1 unit/s² where the curve is 1
    bool keepGoing = false;  ///< true: after the end of the curve, keep pushing with its last value
    bool playOnAwake = false;
    float cap = 1;  ///< maximum length of the vector that GetDirection returns

    void Start() override;
    void Update() override;
    void Play();
    /// Ends the push that "keepGoing" continues after the end of the curve. Doesn't stop a curve that is still playing.
    void Stop();
    Vector3 GetDirection();

private:
    Routine ApplyForceOverTime();
    void PushBody(float strength);

    bool done = false;  // true after the end of the curve
    Ref<Rigidbody> rig;
};

/// Sets the parameters "stand" and "dead" in the animator of an item that the fighter wears.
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

// The components below have no functions of their own. They only mark objects.

/// Marks a copy of an object with joints. The copy has no physics, and replaces the object while the map moves out of
/// view.
class SCRIPT JointDummy : public Component {};
/// Marks a body that stays fixed after its map has moved. All other bodies of the map can move again at that time.
class SCRIPT DontEnableRig : public Component {};
class AnimationSegment : public Component {};

}  // namespace brawl

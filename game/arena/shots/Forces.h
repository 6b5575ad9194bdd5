#pragma once
#include "game/Engine.h"

namespace brawl {

class Standing;
class StickyObject;
class Wobble;

// Components that push bodies. They are used in the templates of projectiles, props and traps, and work without being
// called.

/// Pushes its body forward once, when the object is created.
class AddForce : public Component {
public:
    float force = 0;  ///< speed in units/s
    void Start() override;
};

/// Pushes all bodies of its object and the child objects forward once.
class AddForceToAllRigidbodyChildren : public Component {
public:
    float force = 0;
    bool selfForward = false;  ///< true: each body along its own forward axis
    void Start() override;
};

/// Pushes and turns its body once, with some randomness.
class AddRandomTorqueAndForce : public Component {
public:
    bool local = false;
    Vector3 force, torque;
    float random = 0;  ///< 0 = exactly as given, 1 = completely random
    void Start() override;
};

/// Pushes its body continuously in the direction of one of its axes.
class AddForceOverTime : public Component {
public:
    enum class Direction { Right, Up, Forward };
    Direction direction = Direction::Right;
    float amount = 0;

    void Start() override;
    void FixedStep() override;

private:
    Ref<Rigidbody> rig;
};

/// Pushes its body forward while it points down. The push is strongest if the body points straight down, and stops at
/// an angle of 30 degrees.
class AddForceWhenLookingDown : public Component {
public:
    float forceAmount = 0;

    void Start() override;
    void FixedStep() override;

private:
    Ref<Rigidbody> rig;
};

/// Pushes its body on a circle around "center".
class AddCircularForce : public Component {
public:
    Ref<SceneObject> center;
    float amount = 0;

    void Start() override;
    void FixedStep() override;

private:
    Ref<Rigidbody> rig;
};

/// Moves a body up and down with the Wobble component on this object or a child object.
class AddForceByWobble : public Component {
public:
    Ref<Rigidbody> rig;
    float amount = 0;

    void Start() override;
    void FixedStep() override;

private:
    Ref<Wobble> wobble;
};

/// Pushes the fighter or object that carries it away from the next obstacle in front. The force grows as the distance
/// gets smaller.
class AddForceByRay : public Component {
public:
    float range = 5;
    float force = 0;

    void Start() override;
    void Update() override;

private:
    Ref<Rigidbody> rig;
    Ref<Standing> standing;
};

/// Pushes the body to which the StickyObject on the same object is attached.
class AddForceToSticky : public Component {
public:
    float force = 0;
    void FixedStep() override;
};

/// Pushes bodies inside its trigger forward. The force is strongest close to the parent object.
class AddForceByTrigger : public Component {
public:
    float force = 0;  ///< maximum force, at the position of the parent
    float range = 0;  ///< distance from the parent at which the force ends
    void TriggerStay(Ref<Collider> other) override;
};

/// Connects the bodies of its object and the child objects to a chain.
class AddJoints : public Component {
public:
    float breakForce = 100;
    void Start() override;
};

}  // namespace brawl

#pragma once
#include "game/Engine.h"

namespace brawl {

class Standing;
class StickyObject;
class Wobble;

// Components that push bodies. They are used in the templates of projectiles, props and traps, and work without being
// called.

/// Pushes the body of its object forward once, when the object is created.
class AddForce : public Component {
public:
    float force = 0;  ///< speed in units/s
    void Start() override;
};

/// Pushes the bodies of its object and of all child objects forward once, when the object is created.
class AddForceToAllRigidbodyChildren : public Component {
public:
    float force = 0;
    bool selfForward = false;  ///< true: each body along its own forward axis
    void Start() override;
};

/// Pushes and rotates the body of its object once, when the object is created. Strength and direction can be random.
class AddRandomTorqueAndForce : public Component {
public:
    bool local = false;     ///< true: "force" and "torque" are converted from world space to the object's local space
    Vector3 force, torque;  ///< change of the speed in units/s, and of the angular velocity in radians/s
    float random = 0;       ///< 0 = exactly as given, 1 = completely random
    void Start() override;
};

/// Pushes the body of its object continuously along one of the object's axes.
class AddForceOverTime : public Component {
public:
    enum class Direction { Right, Up, Forward };
    Direction direction = Direction::Right;
    float amount = 0;  ///< acceleration in units/s²

    void Start() override;
    void FixedStep() override;

private:
    Ref<Rigidbody> rig;
};

/// Pushes the body of its object forward while the object points down. The push is strongest if the object points
/// straight down. At an angle of 30 degrees, it stops.
class AddForceWhenLookingDown : public Component {
public:
    float forceAmount = 0;  ///< maximum acceleration in units/s²

    void Start() override;
    void FixedStep() override;

private:
    Ref<Rigidbody> rig;
};

/// Moves the body of its object in a circle around "center".
class AddCircularForce : public Component {
public:
    Ref<SceneObject> center;
    float amount = 0;  ///< acceleration in units/s²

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

/// Pushes a fighter or object away from the next obstacle in front of it, like a jet engine. The closer the obstacle,
/// the stronger the push.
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

/// Pushes the body that its object sticks to. The object must have the component StickyObject.
class AddForceToSticky : public Component {
public:
    float force = 0;
    void FixedStep() override;
};

/// Pushes all bodies inside its trigger forward, for example in the air flow of a fan. The force is strongest close to
/// the parent object.
class AddForceByTrigger : public Component {
public:
    float force = 0;  ///< maximum force, at the position of the parent
    float range = 0;  ///< distance from the parent at which the force ends
    void TriggerStay(Ref<Collider> other) override;
};

/// Connects the bodies of its object and of all child objects to form a chain.
class AddJoints : public Component {
public:
    float breakForce = 100;
    void Start() override;
};

}  // namespace brawl

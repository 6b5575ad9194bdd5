#pragma once
#include "game/Engine.h"

namespace brawl {

class Standing;
class StickyObject;
class Wobble;

// Components that push bodies, one way each. Templates of shots, things and hazards carry them; nobody calls them.

/// Launches its body forwards.
class AddForce : public Component {
public:
    float force = 0;  ///< speed
    void Start() override;
};

/// Launches everything on the object and below it.
class AddForceToAllRigidbodyChildren : public Component {
public:
    float force = 0;
    bool selfForward = false;  ///< each one along its own forward axis
    void Start() override;
};

/// Launches its body somehow.
class AddRandomTorqueAndForce : public Component {
public:
    bool local = false;
    Vector3 force, torque;
    float random = 0;  ///< 0: exactly so; 1: by chance alone
    void Start() override;
};

/// Pushes its body all the time.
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

/// The same forwards, but only while it points down.
class AddForceWhenLookingDown : public Component {
public:
    float forceAmount = 0;

    void Start() override;
    void FixedStep() override;

private:
    Ref<Rigidbody> rig;
};

/// Drives its body around a point.
class AddCircularForce : public Component {
public:
    Ref<SceneObject> center;
    float amount = 0;

    void Start() override;
    void FixedStep() override;

private:
    Ref<Rigidbody> rig;
};

/// Lets a body bob with the spring on its object or below it.
class AddForceByWobble : public Component {
public:
    Ref<Rigidbody> rig;
    float amount = 0;

    void Start() override;
    void FixedStep() override;

private:
    Ref<Wobble> wobble;
};

/// Pushes whoever carries it away from what is in front, the harder the nearer that is.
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

/// Pushes the body that its `StickyObject` holds on to.
class AddForceToSticky : public Component {
public:
    float force = 0;
    void FixedStep() override;
};

/// Pushes what is inside its trigger forwards, the harder the nearer it is to the parent.
class AddForceByTrigger : public Component {
public:
    float force = 0;  ///< close to the parent
    float range = 0;  ///< units from there to where nothing is left of it
    void TriggerStay(Ref<Collider> other) override;
};

/// Chains the bodies on the object and below it, each to the one before.
class AddJoints : public Component {
public:
    float breakForce = 100;
    void Start() override;
};

}  // namespace brawl

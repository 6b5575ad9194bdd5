#pragma once
#include "game/Engine.h"

namespace brawl {

/// Invokes an event list when a fighter or object touches this object, or enters its trigger. It only reacts once,
/// unless "exitResetDone" is true.
///
///     {"type": "CollisionEvent", "acceptedCollisions": "Player", "collisionEvent": [{"target": "rock", "call": "Go"}]}
class SCRIPT CollisionEvent : public Component {
public:
    /// Determines which colliders can start the event.
    enum class AcceptedCollisions { Any, Player, NonPlayer, Player_Torso, Player_Knee };

    SCRIPT engine::EventList collisionEvent;
    SCRIPT engine::EventList collisionExitEvent;         ///< invoked when the component is reset and can react again
    SCRIPT float mustLifeForSecondsBeforeCollision = 0;  ///< contacts are ignored for this number of seconds
    SCRIPT AcceptedCollisions acceptedCollisions = AcceptedCollisions::Any;
    SCRIPT bool exitResetDone = false;    ///< true: the component is reset after the contact has ended
    SCRIPT float exitResetDoneDelay = 0;  ///< seconds between the end of the contact and the reset

    /// Called when a collider touches this object. Returns whether the event was invoked.
    SCRIPT bool DoColliderEnter(Ref<Collider> other);
    /// Called when a collider stops touching this object. Returns false if the event hasn't been invoked since the last
    /// reset, or if the collider that started it is another one that still touches this object.
    SCRIPT bool DoColliderExit(Ref<Collider> other);

    void Created() override;
    void Update() override;
    void Destroyed() override;
    void ContactBegin(const Contact& contact) override;
    void ContactEnd(const Contact& contact) override;
    void TriggerEnter(Ref<Collider> other) override;
    void TriggerExit(Ref<Collider> other) override;

private:
    bool AcceptsCollider(const Collider& other);
    void Reset();

    bool done = false;
    bool isTouched = false;  // true while the collider that started the event touches this object
    float exitResetDoneDelayRuntime = 0;
    Ref<Collider> curCollisionCollider;  // the collider that started the event
};

}  // namespace brawl

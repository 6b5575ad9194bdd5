#pragma once
#include "game/Engine.h"

namespace brawl {

/// Does something when it is touched, or when somebody enters its volume.
///
///     {"type": "CollisionEvent", "acceptedCollisions": "Player", "collisionEvent": [{"target": "rock", "call": "Go"}]}
class SCRIPT CollisionEvent : public Component {
public:
    /// Who counts.
    enum class AcceptedCollisions { Any, Player, NonPlayer, Player_Torso, Player_Knee };

    SCRIPT engine::EventList collisionEvent;
    SCRIPT engine::EventList collisionExitEvent;         ///< when it is armed again
    SCRIPT float mustLifeForSecondsBeforeCollision = 0;  ///< until then nothing counts
    SCRIPT AcceptedCollisions acceptedCollisions = AcceptedCollisions::Any;
    SCRIPT bool exitResetDone = false;    ///< armed again once the one who set it off has left
    SCRIPT float exitResetDoneDelay = 0;  ///< and so many seconds have passed

    /// True when the touch set it off.
    SCRIPT bool DoColliderEnter(Ref<Collider> other);
    /// True when that was the one who set it off.
    SCRIPT bool DoColliderExit(Ref<Collider> other);

    void Created() override;
    void Update() override;
    void Destroyed() override;
    void ContactBegin(const Contact& contact) override;
    void ContactEnd(const Contact& contact) override;
    void TriggerEnter(Ref<Collider> other) override;
    void TriggerExit(Ref<Collider> other) override;

private:
    bool Accepts(const Collider& other);
    void Rearm();

    bool done = false;
    bool isTouched = false;  // by the one who set it off
    float exitResetDoneDelayRuntime = 0;
    Ref<Collider> curCollisionCollider;  // who set it off
};

}  // namespace brawl

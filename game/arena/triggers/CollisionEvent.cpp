/*
 * Turns physical contacts and trigger overlaps into one-shot event lists. Both kinds of callback
 * lead to DoColliderEnter and DoColliderExit, which can also be called directly. The flag done
 * locks the component after an accepted collider, and Reset unlocks it, either straight from the
 * exit or from the countdown in Update.
 */
#include "game/arena/triggers/CollisionEvent.h"

#include "engine/physics/Collider.h"
#include "game/fighter/body/BodyMarkers.h"
#include "game/fighter/core/CharacterInformation.h"

namespace brawl {

void CollisionEvent::Created() { exitResetDoneDelayRuntime = exitResetDoneDelay; }

void CollisionEvent::Update() {
    mustLifeForSecondsBeforeCollision -= Time::get_deltaTime();
    if (isTouched && !curCollisionCollider) DoColliderExit(nullptr);  // the other object was destroyed while touching
    if (!exitResetDone || exitResetDoneDelayRuntime <= 0) return;
    exitResetDoneDelayRuntime -= Time::get_deltaTime();
    if (exitResetDoneDelayRuntime <= 0 && done) Reset();
}

void CollisionEvent::Destroyed() {
    collisionEvent.Clear();
    collisionExitEvent.Clear();
}

void CollisionEvent::ContactBegin(const Contact& contact) { DoColliderEnter(contact.collider); }
void CollisionEvent::ContactEnd(const Contact& contact) { DoColliderExit(contact.collider); }
void CollisionEvent::TriggerEnter(Ref<Collider> other) { DoColliderEnter(other); }
void CollisionEvent::TriggerExit(Ref<Collider> other) { DoColliderExit(other); }

bool CollisionEvent::DoColliderEnter(Ref<Collider> other) {
    // This runs before the filter, so even a collider that AcceptsCollider would reject stops the
    // countdown. The next exit starts it again, because curCollisionCollider is empty by then.
    if (done && exitResetDone) exitResetDoneDelayRuntime = 0;  // a new contact stops the countdown to the reset
    if (done || mustLifeForSecondsBeforeCollision > 0 || !other || !AcceptsCollider(*other)) return false;
    // The state is set before the list runs, so a nested call from the list returns false instead
    // of invoking it again.
    done = isTouched = true;
    curCollisionCollider = other;
    exitResetDoneDelayRuntime = 0;
    collisionEvent.Invoke();
    return true;
}

bool CollisionEvent::DoColliderExit(Ref<Collider> other) {
    if (!done || (curCollisionCollider && curCollisionCollider != other)) return false;
    curCollisionCollider = nullptr;
    isTouched = false;
    // With a delay of 2, Update calls Reset about two seconds later; with 0, the reset happens
    // here.
    if (exitResetDone && exitResetDoneDelay > 0)
        exitResetDoneDelayRuntime = exitResetDoneDelay;
    else if (exitResetDone)
        Reset();
    return true;
}

void CollisionEvent::Reset() {
    exitResetDoneDelayRuntime = 0;
    done = false;
    collisionExitEvent.Invoke();
}

bool CollisionEvent::AcceptsCollider(const Collider& other) {
    const SceneObject& touching = *other.get_object();
    // Fighters are recognized by their root, so contact with a limb counts, whereas the body
    // markers must be on the touched object itself.
    bool isFighter = bool(touching.get_root()->GetComponent<CharacterInformation>());
    switch (acceptedCollisions) {
        case AcceptedCollisions::Any: return true;
        case AcceptedCollisions::Player: return isFighter;
        case AcceptedCollisions::NonPlayer: return !isFighter;
        case AcceptedCollisions::Player_Torso: return bool(touching.GetComponent<Torso>());
        case AcceptedCollisions::Player_Knee:
            return touching.GetComponent<LeftKnee>() || touching.GetComponent<RightKnee>();
    }
    return false;
}

}  // namespace brawl

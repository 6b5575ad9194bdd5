/*
 * Glue manages a joint by itself: a contact creates it, and Update checks in every frame whether
 * it may remain. ForceEvent and DamageEvent do nothing until GO is called, and then read the
 * target from the TargetHolder on the same object, so the target must be stored there first.
 * KillIfFast doesn't deal damage here, but changes the tag of its object. IceEffect and
 * ProjectileTrigger pass a hit on to the drag of a body part or to a script.
 */
#include "game/arena/shots/HitEffects.h"

#include <algorithm>

#include "engine/physics/Collider.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "game/arena/Damage.h"
#include "game/arena/shots/StickyObject.h"
#include "game/fighter/body/BodyMarkers.h"
#include "game/fighter/body/BodyPart.h"
#include "game/fighter/body/RigidbodySettings.h"
#include "game/fighter/body/Standing.h"
#include "game/fighter/core/Controller.h"
#include "game/framework/lua/CSCallback.h"
#include "game/framework/util/Layer.h"

namespace brawl {

using engine::ForceMode;

/// Returns whether the glue touches anything except fighters and weapons.
static bool TouchesGround(const Ref<Collider>& collider) {
    return !engine::Physics::OverlapCollider(collider, GetLayerMask({Layer::Default})).empty();
}

void Glue::Start() {
    col = GetComponentInChildren<engine::CircleCollider>();
    rig = GetComponent<Rigidbody>();
    // Update later changes isKinematic, so the initial value has to be remembered here. The flag
    // also guarantees that col and rig exist, which is why Update uses them without a check when
    // it is true.
    sticksToGround = col && rig && rig->isKinematic;
    Update();
}

void Glue::ContactBegin(const Contact& contact) {
    constexpr float kBreakForce = 8000;
    // One joint at a time is enough. Contacts without a body and contacts with other glue are
    // ignored, so glue doesn't stick to glue.
    if (joint || !contact.rigidbody || contact.rigidbody->GetComponent<Glue>()) return;
    joint = get_object()->AddComponent<FixedJoint>();
    joint->connectedBody = contact.rigidbody;
    joint->breakForce = kBreakForce;
    info = contact.rigidbody->get_object()->get_root()->GetComponent<Standing>();
}

void Glue::Update() {
    if (sticksToGround) rig->isKinematic = TouchesGround(col);
    bool isFalling = sticksToGround && !rig->isKinematic;
    // The exchange clears "joint" in the same step, so the lines below already treat the object as
    // detached and release the fighter.
    if (isFalling) Scene::Destroy(std::exchange(joint, nullptr));
    // The collider is off while something is attached or the object falls. If the joint is gone
    // and the object isn't falling, the collider is on again and the glue can catch another body.
    if (col) col->set_enabled(!joint && !isFalling);
    if (!joint) info = nullptr;
    if (info) info->gravity = 0;  // a fighter who is glued to something doesn't fall
}

void IceEffect::IceSpecial(Ref<Rigidbody> body) {
    constexpr float kDragPerHit = 80, kMaxDrag = 140;  // the limit lets the fighter run again after 4 seconds
    // The first hit raises the extra drag from 0 to 80, the second to 140 instead of 160, and
    // further hits change nothing.
    if (Ref<DragHandler> drag = body->GetComponent<DragHandler>())
        drag->extraDrag = std::min(drag->extraDrag + kDragPerHit, kMaxDrag);
}

void ForceEvent::GO() {
    Ref<TargetHolder> target = GetComponent<TargetHolder>();
    if (!target || !target->rig) return;
    Vector3 forward = get_object()->get_forward();
    // The push isn't sent to other devices, because this event also runs there.
    auto push = [&](const Ref<Rigidbody>& body, float strength) {
        engine::AddForce(body, forward * strength, ForceMode::Impulse);
    };
    push(target->rig, force);
    // This push is in addition to the first one, so if the object sticks to the torso itself, the
    // torso gets both.
    if (torsoForce != 0) push(FindOn<Rigidbody, Torso>(target->rig->get_object()->get_root()), torsoForce);
}

void DamageEvent::GO() {
    Ref<TargetHolder> target = GetComponent<TargetHolder>();
    if (!target || !target->part) return;
    Vector3 forward = get_object()->get_forward();
    DealDamage(target->part, {.damage = damage,
                              .damager = target->controller,
                              .position = get_object()->get_position(),
                              .direction = inverse ? -forward : forward});
}

void KillIfFast::Start() { rig = GetComponentInParent<Rigidbody>(); }

void KillIfFast::Update() {
    if (!rig) return;
    Vector3 velocity = rig->get_velocity();
    // With a threshold of 10, falling at 12 kills in both modes, while flying sideways at 12 kills
    // only if onlyDown is false.
    bool kills = (!onlyDown && velocity.get_magnitude() > threshold) || velocity.y < -threshold;
    // The tag is written in every frame, so any other tag on this object is lost.
    get_object()->set_tag(kills ? "Kill" : "Untagged");
}

void GameRuntime::ProjectileTrigger::OnTrigger(Vector3 position, Vector3 normal, Ref<Controller> damager,
                                               float damage) {
    CSCallback::CallIfDefined("OnProjectileTrigger", get_object(), position, normal, damager, damage);
}

}  // namespace brawl

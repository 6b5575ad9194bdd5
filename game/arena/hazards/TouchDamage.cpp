/*
 * Two ways to hurt fighters by touch. CollisionDamage reacts to the beginning of each physical
 * contact, so the same fighter can be hurt repeatedly. TriggerDamageOnce checks whatever stays in
 * its trigger, and remembers its victims in a list that is never cleared.
 */
#include "game/arena/hazards/TouchDamage.h"

#include "engine/physics/Collider.h"
#include "game/arena/Damage.h"
#include "game/fighter/body/BodyMarkers.h"
#include "game/fighter/body/BodyPart.h"
#include "game/fighter/core/Controller.h"
#include "game/presentation/camera/ScreenshakeHandler.h"

namespace brawl {

using engine::ForceMode;

void CollisionDamage::Start() { rig = GetComponent<Rigidbody>(); }

void CollisionDamage::ContactBegin(const Contact& contact) {
    if (!contact.rigidbody) return;
    Ref<SceneObject> root = contact.rigidbody->get_object()->get_root();
    Ref<Controller> victim = root->GetComponent<Controller>();
    if (!root->GetComponent<HealthHandler>() || !victim || !victim->IsLocalFighter()) return;
    DealDamage(victim->get_HeaderHandler(), {.damage = damage});

    // The damage is already dealt here, so a victim without a torso is hurt but not pushed.
    Ref<Rigidbody> torso = FindOn<Rigidbody, Torso>(root);
    if (!torso) return;
    Vector3 away = (torso->get_object()->get_position() - get_object()->get_position()).get_normalized();
    PushOnAllDevices(torso, away * force, ForceMode::VelocityChange, victim);
    if (rig) rig->AddForce(away * -selfForce, ForceMode::VelocityChange);
}

void TriggerDamageOnce::Created() { mUser = GetComponentInParent<Controller>(); }

void TriggerDamageOnce::TriggerStay(Ref<Collider> other) {
    Ref<SceneObject> root = other->get_object()->get_root();
    // An equal root means that the trigger touches its own holder.
    if (root == get_object()->get_root() || !other->GetComponent<BodyPart>()) return;
    Ref<Controller> victim = root->GetComponent<Controller>();
    if (!victim || std::ranges::find(controllers, victim) != controllers.end()) return;
    // The holder must be the local fighter, or the victim if nobody holds the object. A victim
    // that fails this check isn't recorded, so it is tested again at the next call.
    if (!(mUser ? mUser : victim)->IsLocalFighter()) return;
    controllers.push_back(victim);

    Vector3 forward = get_object()->get_forward();
    if (damage != 0) DealDamage(victim->get_HeaderHandler(), {.damage = damage, .damager = mUser});
    if (force != 0) engine::AddForce(FindOn<Rigidbody, Torso>(root), forward * force, ForceMode::VelocityChange);
    ScreenshakeHandler::Shake(forward * shake);
}

}  // namespace brawl

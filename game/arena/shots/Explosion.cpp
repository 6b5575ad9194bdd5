/*
 * Explode shakes the screen, collects the bodies in reach, and then handles them one by one: body
 * parts take damage, the body is pushed, and finally breakable or scripted objects are told about
 * the hit. Start and FixedStep merely decide when Explode runs. Other code can call it directly,
 * so it may run many times for one object. The attacker is recognized through the DamagerHolder
 * that Start looks up, so Start has to run before the first explosion that is to spare the
 * attacker.
 */
#include "game/arena/shots/Explosion.h"

#include <algorithm>

#include "engine/physics/Physics.h"
#include "game/arena/Damage.h"
#include "game/arena/props/DestructiblePiece.h"
#include "game/arena/shots/HitEffects.h"
#include "game/arena/weapons/Weapon.h"
#include "game/fighter/body/BodyPart.h"
#include "game/fighter/body/RigidbodySettings.h"
#include "game/fighter/core/CharacterInformation.h"
#include "game/fighter/core/Controller.h"
#include "game/presentation/camera/ScreenshakeHandler.h"

namespace brawl {

using engine::ForceMode;

void Explosion::Start() {
    th = GetComponent<DamagerHolder>();
    if (auto_) Explode();
}

void Explosion::FixedStep() {
    // The time is reduced before the check, so the step that uses it up no longer explodes. With
    // stopAfter = 0.05 and steps of 0.02 s, the values are 0.03, 0.01 and -0.01, which gives two
    // explosions, plus the one from Start if auto_ is set.
    stopAfter -= Time::get_fixedDeltaTime();
    if (stopAfter > 0 && spam) Explode();
}

void Explosion::Explode() {
    if (Ref<ScreenshakeHandler> camera = ScreenshakeHandler::get_Instance()) {
        Vector3 direction = camera->get_object()->get_position() - get_object()->get_position();
        camera->AddShake(direction.get_normalized() * screenShakeForce);
    }
    std::vector<Ref<SceneObject>> knockedDownFighters;  // fighters that this explosion has already knocked down
    for (const Ref<Rigidbody>& body : FindBodiesInRadius()) {
        if (!body) continue;  // the hit of another body has destroyed it
        // With a damage of 0, body parts count as ordinary bodies: they also get the nonPlayer
        // pushes, and the attacker isn't skipped below.
        const bool isBodyPart = damage > 0 && body->GetComponent<BodyPart>();
        if (isBodyPart && IsAttacker(*body->get_object()->get_root())) continue;
        if (isBodyPart) DamageBodyPart(body, knockedDownFighters);
        PushBody(body, isBodyPart);
        NotifyHitObject(body);
    }
}

/// Returns the bodies within the radius. A body with several colliders is returned only once.
std::vector<Ref<Rigidbody>> Explosion::FindBodiesInRadius() {
    std::vector<Ref<Rigidbody>> bodies;
    for (const engine::Hit& hit : engine::Physics::OverlapCircle(get_object()->get_position(), radius)) {
        const Ref<Rigidbody>& body = hit.rigidbody;
        // Colliders without a body, such as fixed scenery, are dropped here.
        if (!body || std::find(bodies.begin(), bodies.end(), body) != bodies.end()) continue;
        bool isOnOtherLayer = onlyThisLayer != -1 && body->get_object()->get_layer() != onlyThisLayer;
        // Bodies under the same root as the explosion are left out, so it doesn't push its own
        // object.
        if (!isOnOtherLayer && body->get_object()->get_root() != get_object()->get_root()) bodies.push_back(body);
    }
    return bodies;
}

void Explosion::PushBody(const Ref<Rigidbody>& body, bool isBodyPart) {
    // A mass of 50 gives 0.1, and 500 or more gives 1. Below a mass of 5, the factor stays at
    // 0.01, so that very light bodies still get some push.
    const float massFactor = Clamp(body->mass / 500, 0.01f, 1);
    auto push = [&](float strength, ForceMode mode) {
        if (strength != 0) body->AddExplosionForce(strength, get_object()->get_position(), radius, 1, mode);
    };
    if (!isBodyPart) {
        push(massFactor * nonPlayerForce, ForceMode::Impulse);
        push(nonPlayerVelocityChange, ForceMode::VelocityChange);
    }
    push(massFactor * force, ForceMode::Impulse);
    // Weapons keep their push and their drag. Other bodies are stopped after the push, and the
    // high drag then holds them. Nothing in this class restores the old drag.
    if (!removeForce || body->GetComponent<Weapon>()) return;
    body->set_velocity({});
    body->set_angularVelocity({});
    body->drag = body->angularDrag = 999;
}

void Explosion::NotifyHitObject(const Ref<Rigidbody>& body) {
    const Vector3 center = get_object()->get_position();
    if (Ref<DestructiblePiece> piece = body->GetComponent<DestructiblePiece>()) {
        piece->Collide((body->get_object()->get_position() - center).get_normalized() * (damage * 5), 1, false);
        piece->damager = damager;
    }
    if (Ref<GameRuntime::ProjectileTrigger> trigger = body->GetComponent<GameRuntime::ProjectileTrigger>()) {
        Vector3 position = trigger->get_object()->get_position();
        // The normal points from the object back to the center, opposite to the direction that the
        // destructible piece gets above.
        trigger->OnTrigger(position, (center - position).get_normalized(), damager, damage);
    }
}

/// Returns whether this is the fighter who caused the explosion. An explosion with a DamagerHolder neither hurts nor
/// pushes this fighter. If its damage is 0, it pushes everybody.
bool Explosion::IsAttacker(const SceneObject& root) {
    // The check of th->damager matters: if it were null, it would equal the missing Controller of
    // crates and other roots that aren't fighters.
    return th && th->damager && root.GetComponent<Controller>() == th->damager;
}

void Explosion::DamageBodyPart(const Ref<Rigidbody>& body, std::vector<Ref<SceneObject>>& knockedDownFighters) {
    Ref<SceneObject> root = body->get_object()->get_root();
    // The weapon ID of the holder has priority. The explosion's own ID is the fallback if there is
    // no holder or its ID is negative.
    int weapon = th && th->fromWeaponId >= 0 ? th->fromWeaponId : fromWeaponId;
    DealDamage(body->GetComponent<BodyPart>(),
               {.damage = damage, .damager = damager, .weapon = weapon, .cause = RecordAttack::explosion});
    // The damage above applies to each body part, but the fall applies once per fighter and
    // explosion. The first part in the list therefore decides how long the fighter lies.
    if (fall == 0 ||
        std::find(knockedDownFighters.begin(), knockedDownFighters.end(), root) != knockedDownFighters.end())
        return;
    knockedDownFighters.push_back(root);
    KnockDown(*root, body->get_object()->get_position());
}

void Explosion::KnockDown(const SceneObject& fighter, Vector3 bodyPartPosition) {
    Ref<RigidbodySettings> settings = fighter.GetComponent<RigidbodySettings>();
    Ref<CharacterInformation> info = fighter.GetComponent<CharacterInformation>();
    if (!settings || !info) return;
    for (const Ref<DragHandler>& dragHandler : settings->dragHandlers)
        if (dragHandler) dragHandler->setDragNow(2);  // less drag, so that the fighter is thrown further
    // With radius 4, distance 1 and fall 2, closeness is 0.75 and sinceFallen becomes -1.5. A
    // collider can touch the circle while the position of its body is outside, which makes
    // closeness negative, so it is limited to 0 below.
    float closeness = 1 - Distance(bodyPartPosition, get_object()->get_position()) / radius;
    info->sinceFallen = -std::max(closeness, 0.0f) * fall;
}

}  // namespace brawl

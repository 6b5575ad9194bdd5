#include "game/fighter/body/BodyPart.h"

#include "engine/physics/Rigidbody.h"
#include "engine/render/ParticleSystem.h"
#include "game/fighter/body/BodyMarkers.h"
#include "game/fighter/core/Controller.h"

namespace brawl {

constexpr float kMostDamage = 101;  // of one hit

void BodyPart::Start() {
    health = GetComponentInParent<HealthHandler>();
    if (!health) return;
    mParentController = health->GetComponent<Controller>();
    damagePart = FindOn<ParticleSystem, DamageParticle>(health->get_object());
    maxHp = health->health;
}

void BodyPart::LateUpdate() {
    if (health && health->hasWeakness) weakness = health->health <= 0 ? 0.5f : (maxHp - health->health) / 100 + 1;
}

Ref<Controller> BodyPart::get_ParentController() { return mParentController; }

void BodyPart::TakeDamage(float damage, Ref<Controller> damager) {
    if (health) health->TakeDamage(multiplier * damage, damager, DamageType::Other, false);
}

void BodyPart::TakeDamageWithParticle(float damage, Vector3 position, Vector3 direction, Ref<Controller> damager,
                                      DamageType type) {
    if (!health || (damager && type != DamageType::LocalDamage && !damager->get_HasControl())) return;
    damage = Clamp(damage, 0, kMostDamage) * multiplier;
    if (health->TakeDamage(damage, damager, type, false)) Spray(damage, position, direction);
}

void BodyPart::TakeDamageWithParticle(float damage, Vector3 position, Vector3 direction, bool,
                                      Ref<Controller> damager) {
    if (!health || (damager && !damager->get_HasControl())) return;
    damage = Clamp(damage, 0, kMostDamage);
    if (health->TakeDamage(damage, damager, DamageType::Punch, true, position, direction))
        Spray(damage, position, direction);
}

void BodyPart::Spray(float damage, Vector3 position, Vector3 direction) {
    if (!damagePart) return;
    damagePart->get_object()->set_pose({position + direction.get_normalized(), Quaternion::LookRotation(direction)});
    damagePart->startSpeedMultiplier = 2 * damage + 1;
    damagePart->Emit(static_cast<int>(damage * 0.5f) + 5);
    for (const Ref<SceneObject>& flash : damagePart->get_object()->get_children())
        if (Ref<ParticleSystem> along = flash->GetComponent<ParticleSystem>()) along->Play();
}

float BodyPart::KineticEnergy(const Rigidbody& rig) {
    return 0.5f * Clamp(rig.mass, 0, 500) * rig.get_velocity().get_sqrMagnitude();
}

}  // namespace brawl

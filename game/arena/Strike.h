#pragma once
#include "engine/physics/Rigidbody.h"
#include "game/Engine.h"
#include "game/fighter/body/HealthHandler.h"
#include "game/framework/lua/ISceneManager.h"

namespace brawl {

class BodyPart;

/// Describes the damage of one hit. Punches use PunchForce instead.
struct Blow {
    float damage = 0;
    Ref<Controller> damager;  ///< the attacker; empty if the arena caused the damage
    int weapon = CommonDefinition::NoneWeaponId;
    const char* cause = RecordAttack::none;
    Vector3 position, direction;  ///< where the hit's particles start and fly; without a direction, there are none
    DamageType type = DamageType::Other;
    bool isFixed = false;  ///< passed to the scripts; true if the damage is the same for all body parts
};

/// Damages a fighter, and tells the scripts the cause of the damage. Weapons, explosions and traps all use these
/// functions.
void Strike(const Ref<BodyPart>& limb, const Blow& blow);
void Strike(const Ref<HealthHandler>& fighter, const Blow& blow);

/// Pushes a body. In an online match, the push is also sent to the other devices. The body moves immediately, without
/// waiting for an answer.
///
/// "by" is the attacker. All devices detect the hits of a shot, but only the attacker's device pushes. Elsewhere, this
/// function does nothing.
void Push(const Ref<Rigidbody>& body, Vector3 push, engine::ForceMode mode, const Ref<Controller>& by = nullptr);

}  // namespace brawl

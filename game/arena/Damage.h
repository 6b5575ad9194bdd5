#pragma once
#include "engine/physics/Rigidbody.h"
#include "game/Engine.h"
#include "game/fighter/body/HealthHandler.h"
#include "game/framework/lua/ISceneManager.h"

namespace brawl {

class BodyPart;

/// Describes the damage of one hit. Punches use PunchForce instead.
struct DamageInfo {
    float damage = 0;
    Ref<Controller> damager;  ///< the attacker; empty if the arena caused the damage
    int weapon = CommonDefinition::NoneWeaponId;
    const char* cause = RecordAttack::none;
    Vector3 position, direction;  ///< start and direction of the particles; direction (0, 0, 0) = no particles
    DamageType type = DamageType::Other;
    bool isFixed = false;  ///< passed to the scripts; true if the damage is the same for all body parts
};

/// Damages a fighter, and tells the scripts the cause of the damage. Weapons, explosions and most traps use these
/// functions.
void DealDamage(const Ref<BodyPart>& bodyPart, const DamageInfo& hit);
void DealDamage(const Ref<HealthHandler>& fighter, const DamageInfo& hit);

/// Pushes a body. In an online match, the push of a fighter is also sent to the other devices, and the fighter moves
/// immediately. The push of a prop is sent to the host, and the prop moves when the host sends its new position.
///
/// All devices detect the hits of a shot, but only the attacker's device pushes the body. On other devices, this
/// function does nothing. If there is no attacker, the device that calls the function pushes.
void PushOnAllDevices(const Ref<Rigidbody>& body, Vector3 force, engine::ForceMode mode,
                      const Ref<Controller>& attacker = nullptr);

}  // namespace brawl

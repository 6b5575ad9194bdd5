#pragma once
#include "engine/physics/Rigidbody.h"
#include "game/Engine.h"
#include "game/fighter/body/HealthHandler.h"
#include "game/framework/lua/ISceneManager.h"

namespace brawl {

class BodyPart;

/// Harm done by anything but a fist.
struct Blow {
    float damage = 0;
    Ref<Controller> damager;  ///< nobody: the arena did it
    int weapon = CommonDefinition::NoneWeaponId;
    const char* cause = RecordAttack::none;
    Vector3 position, direction;  ///< of the particles; without a direction there are none
    DamageType type = DamageType::Other;
    bool isFixed = false;  ///< told to the scripts: hurts the same wherever it hits
};

/// Tells the scripts what comes, then hurts. All harm goes through here.
void Strike(const Ref<BodyPart>& limb, const Blow& blow);
void Strike(const Ref<HealthHandler>& fighter, const Blow& blow);

/// Pushes a body here, and tells other devices exactly once: it moves at once, and before its own device has answered.
/// Of a shot that several devices see, only the one where `by` plays pushes.
void Push(const Ref<Rigidbody>& body, Vector3 push, engine::ForceMode mode, const Ref<Controller>& by = nullptr);

}  // namespace brawl

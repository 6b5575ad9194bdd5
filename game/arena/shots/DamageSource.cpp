/*
 * Records who caused damage and with which weapon, and hands this on to other objects, so that
 * their hits count for the same attacker.
 */
#include "game/arena/shots/DamageSource.h"

#include "game/arena/weapons/Weapon.h"
#include "game/fighter/core/Controller.h"

namespace brawl {

void DamageSource::SetOwner(Ref<Controller> attacker, Ref<Weapon> weapon) {
    damager = attacker;
    fromWeapon = weapon;
    // A missing weapon and a negative number both end up as NoneWeaponId.
    int id = weapon ? weapon->get_WeaponId() : -1;
    fromWeaponId = id >= 0 ? id : CommonDefinition::NoneWeaponId;
}

void DamageSource::CopyAttackerTo(const SceneObject& otherObject) {
    // Without an attacker, the other object keeps the owner it has.
    if (!damager) return;
    for (const Ref<DamageSource>& owned : otherObject.GetComponentsInChildren<DamageSource>(true)) {
        owned->damager = damager;
        owned->fromWeapon = fromWeapon;
        owned->fromWeaponId = fromWeaponId;
    }
}

}  // namespace brawl

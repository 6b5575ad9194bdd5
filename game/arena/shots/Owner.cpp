/*
 * Marks a harmful object with its attacker and weapon, and copies those marks to the objects
 * spawned from it.
 */
#include "game/arena/shots/Owner.h"

#include "game/arena/weapons/Weapon.h"
#include "game/fighter/core/Controller.h"

namespace brawl {

void Owned::SetOwner(Ref<Controller> attacker, Ref<Weapon> weapon) {
    damager = attacker;
    fromWeapon = weapon;
    int id = weapon ? weapon->get_WeaponId() : -1;
    fromWeaponId = id >= 0 ? id : CommonDefinition::NoneWeaponId;
}

void Owned::HandOver(const SceneObject& copy) {
    // Without an attacker, the copy keeps the owner that it already has.
    if (!damager) return;
    for (const Ref<Owned>& owned : copy.GetComponentsInChildren<Owned>(true)) {
        owned->damager = damager;
        owned->fromWeapon = fromWeapon;
        owned->fromWeaponId = fromWeaponId;
    }
}

}  // namespace brawl

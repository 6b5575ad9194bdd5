#pragma once
#include "game/Engine.h"
#include "game/framework/lua/ISceneManager.h"

namespace brawl {

class Weapon;

/// Base class for components that cause damage. Stores the attacker and the weapon, so that the right player gets the
/// kill.
class SCRIPT DamageSource : public Component {
public:
    SCRIPT Ref<Controller> damager;
    Ref<Weapon> fromWeapon;
    int fromWeaponId = CommonDefinition::NoneWeaponId;  ///< still valid after the weapon was destroyed

    void SetOwner(Ref<Controller> damager, Ref<Weapon> fromWeapon);
    /// Copies the attacker and the weapon to all components of this type on another object and its child objects.
    void CopyAttackerTo(const SceneObject& otherObject);
};

/// Stores the attacker for components that can't store it themselves.
class DamagerHolder : public DamageSource {};

/// Stores the slot number of the player who fired the shot.
class TeamHolder : public Component {
public:
    int team = 99;  ///< 99 = no player
};

}  // namespace brawl

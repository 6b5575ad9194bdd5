#pragma once
#include "game/Engine.h"
#include "game/framework/lua/ISceneManager.h"

namespace brawl {

class Weapon;

/// Does harm on behalf of somebody.
class Owned : public Component {
public:
    Ref<Controller> damager;
    Ref<Weapon> fromWeapon;
    int fromWeaponId = CommonDefinition::NoneWeaponId;  ///< outlives the weapon

    void SetOwner(Ref<Controller> damager, Ref<Weapon> fromWeapon);
    /// Gives the same owner to everything that does harm on a new copy and below it.
    void HandOver(const SceneObject& copy);
};

/// For things that hurt by other components than their own.
class DamagerHolder : public Owned {};

/// Whose shot it is: the player's slot.
class TeamHolder : public Component {
public:
    int team = 99;  ///< nobody's
};

}  // namespace brawl

#pragma once
#include "game/Engine.h"
#include "game/fighter/body/HealthHandler.h"

namespace brawl {

class WeaponPickUp;

/// A body part that can be hit. It passes damage on to the fighter's HealthHandler, shows the particles of a hit, and
/// picks up weapons that it touches.
///
/// A weapon in hand has a BodyPart, too. Hits on it don't hurt the fighter, but a punch can knock the weapon away.
class BodyPart : public Component {
public:
    Ref<HealthHandler> health;
    float multiplier = 1;  ///< factor for the damage to this body part, except by punches
    float physicsMultiplier = 1;
    float weakness = 1;  ///< factor for the knockback of punches; it grows as the fighter loses health

    bool isGun = false;       ///< true for a weapon in hand
    bool isNeverGun = false;  ///< set this if hits on the weapon should hurt the fighter
    float gunHp = 1;          ///< a punch knocks the weapon away if it has taken more damage than this

    void Start() override;
    void Enabled() override;
    void LateUpdate() override;
    void ContactBegin(const Contact& contact) override;
    void ContactStay(const Contact& contact) override;

    Ref<Controller> get_ParentController();
    void TakeDamage(float damage, Ref<Controller> damager);
    void TakeDamageWithParticle(float damage, Vector3 position, Vector3 direction, Ref<Controller> damager,
                                DamageType type);
    void TakeDamageWithParticle(float damage, Vector3 position, Vector3 direction, bool physicalDamage,
                                Ref<Controller> damager);
    /// Returns the kinetic energy of a body. A mass of more than 500 counts as 500.
    static float KineticEnergy(const Rigidbody& rig);

private:
    void CountDaggerKill(Controller& killer);
    void ShowHitParticles(float damage, Vector3 position, Vector3 direction);
    void DamageWeapon(float damage, const Ref<Controller>& damager);
    void TryPickUp(const Contact& contact);
    void TakeCrushDamage(const Contact& contact);
    bool CanPickUp(const WeaponPickUp& pickUp);
    bool LiesFlatBelow(const Rigidbody& load);
    void RequestPickUp(WeaponPickUp& pickUp);

    float maxHp = 0;
    float currentGunHp = 1;
    Ref<Controller> mParentController;
    Ref<ParticleSystem> damagePart;
};

/// Protects an object from projectiles. It either reflects them, or passes part of their effect on to the body "rig".
class Armor : public Component {
public:
    float knockBackProt = 0.3f;
    float healthProt = 0;
    bool bounce = false;
    Ref<Rigidbody> rig;
};

}  // namespace brawl

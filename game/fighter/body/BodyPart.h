#pragma once
#include "game/Engine.h"
#include "game/fighter/body/HealthHandler.h"

namespace brawl {

class WeaponPickUp;

/// A part of a fighter that can be hit. It passes damage on to the fighter's HealthHandler, shows the particles of a
/// hit, and picks up weapons that it touches.
///
/// The weapon that a fighter holds is also a BodyPart. Hits on the weapon don't hurt the fighter, but a punch can knock
/// the weapon out of its hand.
class BodyPart : public Component {
public:
    Ref<HealthHandler> health;
    float multiplier = 1;         ///< factor for the damage of hits on this part, except punches
    float physicsMultiplier = 1;  ///< not used
    float weakness = 1;           ///< factor for the knockback of punches; it grows as the fighter loses health

    bool isGun = false;       ///< true if this is the weapon that the fighter holds
    bool isNeverGun = false;  ///< true: hits on this weapon hurt the fighter
    float gunHp = 1;          ///< a punch knocks the weapon away after it has taken more damage than this

    void Start() override;
    void Enabled() override;
    void LateUpdate() override;
    void ContactBegin(const Contact& contact) override;
    void ContactStay(const Contact& contact) override;

    Ref<Controller> get_ParentController();
    void TakeDamage(float damage, Ref<Controller> damager);
    void TakeDamageWithParticle(float damage, Vector3 position, Vector3 direction, Ref<Controller> damager,
                                DamageType type);
    /// Applies the damage of a punch. "multiplier" doesn't change this damage, and "physicalDamage" has no effect.
    void TakeDamageWithParticle(float damage, Vector3 position, Vector3 direction, bool physicalDamage,
                                Ref<Controller> damager);
    /// Returns the kinetic energy of a body. A mass above 500 counts as 500.
    static float KineticEnergy(const Rigidbody& rig);

private:
    void CountDaggerKill(Controller& killer);
    void ShowHitParticles(float damage, Vector3 position, Vector3 direction);
    void DamageHeldWeapon(float damage, const Ref<Controller>& damager);
    void TryPickUpWeapon(const Contact& contact);
    void TakeCrushDamage(const Contact& contact);
    bool CanPickUp(const WeaponPickUp& pickUp);
    bool IsFighterLyingUnder(const Rigidbody& heavyBody);
    void RequestWeaponFromHost(WeaponPickUp& pickUp);

    float maxHp = 0;
    float currentGunHp = 1;
    Ref<Controller> mParentController;
    Ref<ParticleSystem> damagePart;
};

/// Protects an object from projectiles. If "bounce" is true, projectiles are reflected. Otherwise, the body "rig" gets
/// a part of their knockback and damage.
class Armor : public Component {
public:
    float knockBackProt = 0.3f;  ///< fraction of the knockback that "rig" gets
    float healthProt = 0;        ///< fraction of the damage that "rig" gets
    bool bounce = false;
    Ref<Rigidbody> rig;
};

}  // namespace brawl

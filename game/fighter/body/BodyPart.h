#pragma once
#include "game/Engine.h"
#include "game/fighter/body/HealthHandler.h"

namespace brawl {

class WeaponPickUp;

/// A limb that can be hit: passes damage on to the fighter's health, and sprays the hit's particles. It also takes the
/// weapons that it touches. On a weapon in hand it is what can be struck out of that hand.
class BodyPart : public Component {
public:
    Ref<HealthHandler> health;
    float multiplier = 1;  ///< of damage to this limb, except by punches
    float physicsMultiplier = 1;
    float weakness = 1;  ///< how much further a punch throws the fighter now

    bool isGun = false;       ///< a weapon in hand
    bool isNeverGun = false;  ///< although it carries a weapon
    float gunHp = 1;          ///< damage after which the next punch knocks the weapon away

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
    /// Of a body that counts as no heavier than 500.
    static float KineticEnergy(const Rigidbody& rig);

private:
    void CountDaggerKill(Controller& killer);
    void Spray(float damage, Vector3 position, Vector3 direction);
    void WearDown(float damage, const Ref<Controller>& damager);
    void PickUp(const Contact& contact);
    void Crush(const Contact& contact);
    bool Takes(const WeaponPickUp& pickUp);
    bool LiesBelow(const Rigidbody& load);
    void AskFor(WeaponPickUp& pickUp);

    float maxHp = 0;
    float currentGunHp = 1;
    Ref<Controller> mParentController;
    Ref<ParticleSystem> damagePart;
};

/// Turns hits away or takes them for another body.
class Armor : public Component {
public:
    float knockBackProt = 0.3f;
    float healthProt = 0;
    bool bounce = false;
    Ref<Rigidbody> rig;
};

}  // namespace brawl

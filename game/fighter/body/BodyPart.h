#pragma once
#include "game/Engine.h"
#include "game/fighter/body/HealthHandler.h"

namespace brawl {

/// A limb that can be hit: passes damage on to the fighter's health, and sprays the hit's particles.
class BodyPart : public Component {
public:
    Ref<HealthHandler> health;
    float multiplier = 1;  ///< of damage to this limb, except by punches
    float physicsMultiplier = 1;
    float weakness = 1;  ///< how much further a punch throws the fighter now

    void Start() override;
    void LateUpdate() override;

    Ref<Controller> get_ParentController();
    void TakeDamage(float damage, Ref<Controller> damager);
    void TakeDamageWithParticle(float damage, Vector3 position, Vector3 direction, Ref<Controller> damager,
                                DamageType type);
    void TakeDamageWithParticle(float damage, Vector3 position, Vector3 direction, bool physicalDamage,
                                Ref<Controller> damager);
    /// Of a body that counts as no heavier than 500.
    static float KineticEnergy(const Rigidbody& rig);

private:
    void Spray(float damage, Vector3 position, Vector3 direction);

    float maxHp = 0;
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

#pragma once
#include "game/arena/shots/DamageSource.h"

namespace brawl {

/// Damages the fighters within its radius, and pushes all bodies away. The push gets weaker with the distance. Each
/// body part takes the full damage, and a fighter has 14 of them.
class Explosion : public DamageSource {
public:
    float radius = 0;                   ///< every body that touches this circle is hit
    float force = 0;                    ///< impulse on bodies with a mass of at least 500; lighter bodies get less
    float nonPlayerForce = 0;           ///< additional impulse on bodies that take no damage, such as crates
    float nonPlayerVelocityChange = 0;  ///< additional speed of such bodies in units/s, regardless of their mass
    float damage = 0;            ///< for each body part; destructible pieces are hit with a force of 5 times this value
    float screenShakeForce = 0;  ///< strength of the screen shake: 1.2 for a grenade, 3 for the largest explosion
    float fall = 0;              ///< seconds for which a fighter in the center is knocked down; less further away
    bool auto_ = true;           ///< true: explodes when the object is created
    int onlyThisLayer = -1;      ///< hits only objects on this layer; -1 = all layers
    bool spam = false;           ///< true: repeats the explosion in every fixed step, for "stopAfter" seconds
    float stopAfter = 0;
    bool removeForce = false;  ///< true: stops the bodies and holds them in place

    void Start() override;
    void FixedStep() override;
    void Explode();

private:
    std::vector<Ref<Rigidbody>> FindBodiesInRadius();
    void PushBody(const Ref<Rigidbody>& body, bool isBodyPart);
    /// Passes the hit on to objects that react to it, such as breakable ice or the weapon box in the home scene.
    void NotifyHitObject(const Ref<Rigidbody>& body);
    void DamageBodyPart(const Ref<Rigidbody>& body, std::vector<Ref<SceneObject>>& knockedDownFighters);
    void KnockDown(const SceneObject& fighter, Vector3 bodyPartPosition);
    bool IsAttacker(const SceneObject& root);

    Ref<DamagerHolder> th;  // stores the attacker, who isn't hit by the explosion
};

}  // namespace brawl

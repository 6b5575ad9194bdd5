#pragma once
#include "game/arena/shots/Owner.h"

namespace brawl {

/// Hurts every limb within its reach and hurls everything away. A fighter caught whole has fourteen limbs in it: choose
/// `damage` for that.
class Explosion : public Owned {
public:
    float radius = 0;                   ///< what touches this circle is caught whole
    float force = 0;                    ///< impulse on bodies of 500 and more, less on lighter ones
    float nonPlayerForce = 0;           ///< the same once more, for things
    float nonPlayerVelocityChange = 0;  ///< units/s, however heavy the thing is
    float damage = 0;                   ///< to each limb; five times this much counts for what can break
    float screenShakeForce = 0;         ///< a grenade 1.2, the largest blast 3
    float fall = 0;                     ///< seconds that a fighter in its middle lies down
    bool auto_ = true;
    int onlyThisLayer = -1;
    bool spam = false;  ///< again in every fixed step, for `stopAfter` seconds
    float stopAfter = 0;
    bool removeForce = false;  ///< freezes what it catches

    void Start() override;
    void FixedStep() override;
    void Explode();

private:
    std::vector<Ref<Rigidbody>> FindCaught();
    void Hurl(const Ref<Rigidbody>& body, bool isLimb);
    /// Ice breaks, and the weapon box at home opens.
    void Tell(const Ref<Rigidbody>& body);
    void HurtLimb(const Ref<Rigidbody>& body, std::vector<Ref<SceneObject>>& fallen);
    void KnockDown(const SceneObject& fighter, Vector3 limb);
    bool IsOwners(const SceneObject& root);

    Ref<DamagerHolder> th;
};

}  // namespace brawl

#pragma once
#include "game/arena/shots/Owner.h"

namespace brawl {

/// Hurts every limb within its reach and hurls everything away. A fighter caught whole has fourteen limbs in it: choose
/// `damage` for that.
class Explosion : public Owned {
public:
    float radius = 0;
    float force = 0;  ///< impulse on bodies of 500 and more, less on lighter ones
    float nonPlayerForce = 0;
    float nonPlayerVelocityChange = 0;
    float damage = 0;
    float screenShakeForce = 0;
    float fall = 0;  ///< seconds that a fighter in its middle lies down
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

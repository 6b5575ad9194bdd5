#pragma once
#include "game/Engine.h"

namespace brawl {

class PunchForce;

/// The hit-box of a punch: rides along with the fighter's torso and moves out along the punch. It feels what it touches
/// and shoves nothing.
class SCRIPT PunchBullet : public Component {
public:
    Vector3 halfSize{0.25f, 0.25f, 0.25f};  ///< z points along the punch

    void FixedStep() override;

    SCRIPT void InitParams(Ref<PunchForce> owner, Vector3 pos, Vector3 forward, float flySecond, float flySpeed,
                           bool showFist, float bulletScale, float existTimeScale, float impactForceScale,
                           float damageScale);
    /// Once.
    SCRIPT void Fire();

private:
    void Place();
    void Touch();

    Ref<PunchForce> m_owner;
    float m_fireSecond = -1;
    Vector3 m_offset_pos;  // from the torso
    Vector3 m_forward{1, 1, 1};
    float m_flySeconds = 5;
    float m_flySpeed = 2;
    float bulletScale = 1;
    float impactForceScale = 1;
    float damageScale = 1;
};

}  // namespace brawl

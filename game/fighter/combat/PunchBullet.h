#pragma once
#include "game/Engine.h"

namespace brawl {

class PunchForce;

/// The hitbox of a punch. It starts at the fist, flies in the direction of the punch, and follows the movement of the
/// fighter's torso. It reports everything that it touches to PunchForce.
class SCRIPT PunchBullet : public Component {
public:
    Vector3 halfSize{0.25f, 0.25f, 0.25f};  ///< half of the box's size; z is the length in the direction of the punch

    void FixedStep() override;

    SCRIPT void InitParams(Ref<PunchForce> owner, Vector3 pos, Vector3 forward, float flySecond, float flySpeed,
                           bool showFist, float bulletScale, float existTimeScale, float impactForceScale,
                           float damageScale);
    /// Starts to move the hitbox. Further calls have no effect.
    SCRIPT void Fire();

private:
    void UpdatePosition();
    void HitTouchedObjects();

    Ref<PunchForce> m_owner;
    double m_fireSecond = -1;  // game time at which Fire was called; -1 = not yet
    Vector3 m_offset_pos;      // position at the start of the punch, relative to the torso
    Vector3 m_forward{1, 1, 1};
    float m_flySeconds = 5;
    float m_flySpeed = 2;
    float bulletScale = 1;
    float impactForceScale = 1;
    float damageScale = 1;
};

}  // namespace brawl

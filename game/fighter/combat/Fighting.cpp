#include "game/fighter/combat/Fighting.h"

#include <algorithm>

#include "engine/audio/AudioClip.h"
#include "engine/physics/Rigidbody.h"
#include "game/arena/weapons/Weapon.h"
#include "game/fighter/body/BodyMarkers.h"
#include "game/fighter/body/SetMovementAbility.h"
#include "game/fighter/combat/BlockHandler.h"
#include "game/fighter/combat/GrabHandler.h"
#include "game/fighter/combat/PunchForce.h"
#include "game/fighter/core/CharacterInformation.h"
#include "game/fighter/core/CharacterStats.h"
#include "game/fighter/core/Controller.h"
#include "game/framework/lua/CSCallback.h"
#include "game/presentation/camera/ScreenshakeHandler.h"
#include "game/presentation/sound/AudioManager.h"

namespace brawl {

using engine::ForceMode;

// Camera shake in each fixed step of a punch, as a fraction of punchForce. A normal punch shakes the camera by 0.0166.
constexpr float kShake = 1.66e-7f;
// Fraction of a punch's force that also pushes the torso, so that the whole fighter moves forward.
constexpr float kTorsoShare = 0.03f;
// In each fixed step, the speed of the punching limb is multiplied by this factor. Without this damping, the limb
// wouldn't follow the curve.
constexpr float kKeptSpeed = 0.7f;

void Fighting::Start() {
    const Ref<SceneObject>& self = get_object();
    blockHandler = GetComponent<BlockHandler>();
    grabHandler = GetComponent<GrabHandler>();
    controller = GetComponent<Controller>();
    info = GetComponent<CharacterInformation>();
    leftHand = FindOn<Rigidbody, LeftHand>(self);
    rightHand = FindOn<Rigidbody, RightHand>(self);
    leftKnee = FindOn<Rigidbody, LeftKnee>(self);
    hip = FindOn<Rigidbody, Hip>(self);
    torso = FindOn<Rigidbody, Torso>(self);
    aimPosition = FindPart<AimTarget>(self);
    aimPositionHelp = FindPart<AimTargetHelper>(self);
    weapons = FindPart<Weapons>(self);
    stats = GetComponent<CharacterStats>();
    m_MovementAbility = GetComponent<brawl::SetMovementAbility>();
    if (setThisWeapon) SetWeapon(setThisWeapon);
}

void Fighting::Update() {
    if (info->sinceFallen < 0) return;
    float dt = Time::get_deltaTime();
    counter += dt;
    sincePunch += dt;
    punchCD += dt;
    bool turnsImmediately = weapon && weapon->gradualRotationSpeed > 1000;
    aimingVector = (turnsImmediately ? aimPosition : aimPositionHelp)->get_forward();
    AimWeaponOrHands();
}

void Fighting::FixedStep() {
    if (!weapon && blockHandler->isBlocking && info->sinceGrounded < 0.2f && !info->get_isLying() && hip)
        hip->set_velocity(hip->get_velocity() * 0.5f);
}

// --- Attacks

void Fighting::Attack(bool fromNet) {
    if (blockHandler->isBlocking) return;
    if (weapon) {
        if (counter > weapon->cd) UseWeapon(fromNet);
        return;
    }
    if (punchCD <= 0) return;
    mJustAttacked = true;
    Punch(fromNet);
    counter = 0;
    punchCD = -std::max(extraHitCD, 0.3f);
    CSCallback::CallIfDefined("OnSetPunchCD", controller->global_id, punchCD);
}

void Fighting::NetAttack() { Attack(true); }

void Fighting::Punch(bool fromNet) {
    punchDir = fromNet ? Vector3() : FindPunchDirection();
    bool inAir = info->sinceGrounded > 0.3f || info->sinceJumped < 0.4f;
    if (UseThisRig) {
        StartPunch(UseThisRig, 1.5f, punchTime, punchCurve, false);
    } else if (inAir && leftKnee) {
        StartPunch(leftKnee, 3, punchTime, punchCurve, false);
    } else {
        StartPunch(hitLeft ? leftHand : rightHand, 1.5f, punchTime, punchCurve, false);
        hitLeft = !hitLeft;
    }
}

/// Returns the direction to the nearest fighter within lockPunchDist and lockPunchAngle. If there is none, this returns
/// zero, and the fighter punches in the direction in which it aims.
Vector3 Fighting::FindPunchDirection() {
    struct Candidate {
        Vector3 toTarget;
        float dist, angle;
    };
    std::vector<Candidate> candidates;
    Vector3 torsoPosition = torso->get_object()->get_position(), aimDirection = aimPosition->get_forward();
    for (const Ref<Controller>& other : Scene::FindAll<Controller>()) {
        if (other == controller || !other->info || other->info->isDead) continue;
        Ref<SceneObject> target = other->get_Torso() ? other->get_Torso() : other->get_Aimer();
        if (!target || target->get_position() == Vector3::zero) continue;
        Vector3 toTarget = target->get_position() - torsoPosition;
        candidates.push_back(
            {toTarget, toTarget.get_magnitude(), std::abs(SignedAngle(aimDirection, toTarget, Vector3::right))});
    }
    std::stable_sort(candidates.begin(), candidates.end(), [](const Candidate& a, const Candidate& b) {
        return a.dist != b.dist ? a.dist < b.dist : a.angle < b.angle;
    });
    for (const Candidate& candidate : candidates) {
        if (candidate.dist == 0) return aimDirection;  // both fighters are at the same position
        if (candidate.dist < lockPunchDist && candidate.angle < lockPunchAngle)
            return candidate.toTarget.get_normalized();
    }
    return {};
}

/// Returns the factor for the force of the next punch. The scripts return a factor above 1 if the punch is charged.
float Fighting::GetPunchChargeFactor() {
    auto config = CSCallback::CallIfDefined<engine::LuaTable>("GetPunchChargeCfg", controller->global_id);
    return config ? config.Get<std::optional<float>>("forward_force").value_or(1) : 1;
}

void Fighting::StartPunch(Ref<Rigidbody> limb, float forceMultiplier, float seconds, const Curve& forceCurve,
                          bool using_weapon) {
    std::erase_if(punches, [](const Routine& punch) { return punch.get_done(); });
    punches.push_back(StartRoutine(DoPunch(limb, forceMultiplier, seconds, forceCurve, using_weapon)));
}

void Fighting::CancelAttacks() {
    for (Routine& punch : punches) punch.Stop();
    punches.clear();
    stopHit = isSwinging = windingUp = isSwingingAtAll = false;
}

/// Performs one punch by pushing a limb in every fixed step. The curve defines the strength of the push. While it is
/// negative, the limb is pulled back. When it becomes positive, the strike begins and can hit.
///
/// Swinging a weapon works in the same way.
Routine Fighting::DoPunch(Ref<Rigidbody> rig, float multiplier, float timeToPunch, Curve curve, bool using_weapon) {
    isSwingingAtAll = true;
    float chargeFactor = using_weapon ? 1 : GetPunchChargeFactor();
    bool hasStrikeBegun = false;
    for (float t = 0; t < 1 && !info->isDead && !stopHit && rig;) {
        co_await NextFixedStep{};
        if (!rig) break;
        if (!hasStrikeBegun && curve.Evaluate(t) > 0) {
            hasStrikeBegun = true;
            BeginStrike(*rig, using_weapon);
        }
        float step = Time::get_fixedDeltaTime();
        t = timeToPunch > 0 ? t + step / timeToPunch : 1;
        Vector3 direction = punchDir == Vector3::zero || using_weapon ? aimPosition->get_forward() : punchDir;
        float strength = curve.Evaluate(t);
        if (strength < 0) {
            windingUp = true;
            direction = (direction - Vector3::up * upForceWhenWinding).get_normalized();
        }
        ScreenshakeHandler::Shake(direction * (punchForce * kShake));
        if (weapon && rig == weaponBody)
            rig->AddTorque(aimPosition->get_right() * (step * weapon->swingTorque * strength), ForceMode::Acceleration);
        PushLimb(*rig, direction * (step * multiplier * punchForce * strength), chargeFactor);
    }
    stopHit = isSwinging = windingUp = isSwingingAtAll = false;
}

/// Pushes the punching limb, the torso, and all other body parts that move with them.
void Fighting::PushLimb(Rigidbody& limb, Vector3 force, float chargeFactor) {
    auto pushOthers = [&](const std::vector<MoveTheseAsWell>& others) {
        for (const MoveTheseAsWell& other : others)
            engine::AddForce(other.rig, force * other.multiplier, ForceMode::Acceleration);
    };
    limb.AddForce(force * chargeFactor, ForceMode::Acceleration);
    pushOthers(moveTheseAsWell);
    if (weapon) pushOthers(weapon->moveTheseAsWelk);
    engine::AddForce(torso, force * (kTorsoShare * chargeFactor), ForceMode::Acceleration);
    limb.set_velocity(limb.get_velocity() * kKeptSpeed);
}

void Fighting::BeginStrike(const Rigidbody& limb, bool using_weapon) {
    AudioManager::PlayFrom(get_object(), swings, 0.5f);
    sincePunch = 0;
    if (Ref<PunchForce> punchComponent = limb.GetComponent<PunchForce>()) punchComponent->SetPunch(using_weapon);
    isSwinging = true;
    if (!weapon || weaponBody != &limb) return;
    weapon->CallSwingEvent();
    if (weapon->shootAnyway) weapon->Shoot(nullptr, false, {}, {});
}

// --- Synchronization of attacks and blocks with other devices

uint8_t Fighting::get_FightState() {
    bool attacked = std::exchange(mJustAttacked, false);
    FightingState state = blockHandler->isBlocking ? FightingState::Blocking
                          : attacked               ? FightingState::Attacking
                                                   : FightingState::Idle;
    return static_cast<uint8_t>(state);
}

void Fighting::SetFightState(uint8_t b) {
    if (b > static_cast<uint8_t>(FightingState::Blocking)) return;
    FightingState state = static_cast<FightingState>(b);
    if (state == FightingState::Blocking)
        blockHandler->StartBlock();
    else
        blockHandler->EndBlock();
    if (weapon && weapon->isEnergyBased) ActivateWeapon(state == FightingState::Attacking);
}

void Fighting::DoFirstThings() {}

}  // namespace brawl

// Applies the messages of another device to its fighter on this device.
#include <cmath>

#include "engine/physics/Rigidbody.h"
#include "engine/render/ParticleSystem.h"
#include "game/fighter/body/Standing.h"
#include "game/fighter/combat/Fighting.h"
#include "game/fighter/combat/GrabHandler.h"
#include "game/fighter/combat/PunchForce.h"
#include "game/fighter/core/CharacterInformation.h"
#include "game/fighter/core/CharacterStats.h"
#include "game/fighter/core/Controller.h"
#include "game/framework/boot/Log.h"
#include "game/framework/lua/CSCallback.h"
#include "game/netplay/MultiplayerManager.h"
#include "game/netplay/fighters/NetworkPlayer.h"
#include "game/netplay/props/NetworkShot.h"
#include "game/netplay/props/RigidBodyIndexHolder.h"
#include "game/netplay/wire/CompactValues.h"

namespace brawl {

using Network::Protocol;

// --- Moving to the received position

void NetworkPlayer::FixedStep() {
    if (isLerpUseLuaMethod)
        CallMovementScript();
    else if (isLerping)
        MoveToReceivedPosition();
}

void NetworkPlayer::CallMovementScript() {
    bool mayMove = mDontSyncForFrames < 1;
    if (!mayMove) --mDontSyncForFrames;
    CSCallback::CallIfDefined("NetPlayerLerpLocalDummy", this, mayMove, get_object(), Time::get_time(),
                              Time::get_fixedDeltaTime(), mTimeStartedLerping, mController, mStartPos, mEndPos);
}

void NetworkPlayer::MoveToReceivedPosition() {
    if (mDontSyncForFrames < 1) {
        // Limit the speed after a network delay, so that players can still see where the fighter goes.
        constexpr float kMaxStep = 1.5f;
        Vector3 position = get_object()->get_position(),
                step = (mEndPos - position) * (Time::get_fixedDeltaTime() * 10);
        if (step.get_magnitude() > kMaxStep) step = step.get_normalized() * kMaxStep;
        get_object()->set_position(position + step);
        // Don't let the fighter fall below the received position. Otherwise, a fighter who hangs from a ledge would
        // fall faster and faster here, and be several units too low.
        constexpr float kMaxDepth = 0.3f;
        float fallSpeed = -get_meanVelocity().y;
        if (mEndPos.y - position.y > kMaxDepth && fallSpeed > 0)
            for (const Ref<Rigidbody>& body : mAllRigidBodies)
                engine::AddForce(body, {0, fallSpeed, 0}, engine::ForceMode::VelocityChange);
    } else {
        --mDontSyncForFrames;
        Log::Debug("Waited To Sync Character: {0} Frames Left", std::to_string(mDontSyncForFrames));
    }
    if (Time::Reached(Time::get_time() - mTimeStartedLerping, mTimeTakenDuringLerp)) isLerping = false;
}

void NetworkPlayer::FollowHolder() {
    if (mHasLocalControl || !mHipRigidBody) return;  // snakes have no hip, so they can't be held
    DelaySyncingBy(2);
    constexpr float kSecondsBetweenForces = 0.04f, kImpulsePerUnit = 800;  // impulse for each unit of distance
    secondsSinceForce += Time::get_fixedDeltaTime();
    auto hipIndex = mHipRigidBody->GetComponent<RigidBodyIndexHolder>();
    if (!Time::Reached(secondsSinceForce, kSecondsBetweenForces) || !hipIndex) return;
    secondsSinceForce = 0;
    Vector3 difference = get_meanPosition() - lastPackagePosition;
    SendAddedForce(hipIndex->get_Index(), difference * kImpulsePerUnit, static_cast<int>(engine::ForceMode::Impulse));
}

void NetworkPlayer::SyncClientState(float py, float pz, float rx, float ry, int stickY, int movementType,
                                    int fightState, int weaponType) {
    if (!mHasRecievedFirstPackage) SetBodiesKinematic(false);
    mHasRecievedFirstPackage = true;
    constexpr float kSecondsUntilNextState = 0.1f;
    if ((movementType & kLiesFlag) && mController->info) mController->info->Fall(kSecondsUntilNextState);
    if (Ref<GrabHandler> grabHandler = GetComponent<GrabHandler>()) {
        if (movementType & kGrabsFlag) grabHandler->PlayGrabEffects();
        if (movementType & kThrowsFlag) grabHandler->PlayThrowEffects();
    }
    movementType &= ~(kGrabsFlag | kThrowsFlag | kLiesFlag);
    Vector3 received = FromHundredths(py, pz);
    lastPackagePosition = received;
    for (const Ref<SceneObject>& marker : {mHelpSphere, mHelpPredictionSphere})
        if (marker) marker->set_position(received);

    Vector3 ownPosition = get_meanPosition(), difference = received - ownPosition;
    difference.x = 0;
    // If something blocks the way for a second, for example a roof, the fighter jumps to the received position. This
    // second begins again while somebody holds the fighter, and after a pause in the connection, because the fighter
    // should then slide. Dead fighters don't jump, because they fly in different directions on each device.
    constexpr float kCloseDistance = 1, kMaxSecondsAway = 1;
    float distance = difference.get_magnitude();
    bool isDead = mController->info && mController->info->isDead;
    if (distance < kCloseDistance || isDead || mDontSyncForFrames > 0 || !isLerping) mAwaySince = Time::get_time();
    bool mustJump = distance > ForceSetPosDistance || Time::get_time() - mAwaySince > kMaxSecondsAway;
    isLerping = true;
    if (isLerpUseLuaMethod) {
        CSCallback::CallIfDefined("NetPlayerSyncClientState", this, received, movementType, ownPosition, difference,
                                  get_object(), mController);
    } else if (mustJump && mDontSyncForFrames < 1) {
        get_object()->set_position(get_object()->get_position() + difference);
        difference = {};
        isLerping = false;
        Log::Debug("SyncClientState force set {0}/{1}", std::to_string(distance), std::to_string(ForceSetPosDistance));
    }
    mStartPos = get_object()->get_position();
    mEndPos = mStartPos + difference;
    mTimeStartedLerping = Time::get_time();

    // --- Let the fighter attack or block as reported, and change its weapon
    using State = Fighting::FightingState;
    mFighting->SetFightState(static_cast<uint8_t>(fightState));
    if (fightState == static_cast<int>(State::Attacking)) StartAttackOfRemoteFighter();
    if (weaponType != mThrownWeapon) mThrownWeapon = Protocol::kNoWeapon;
    bool isWeaponSent = fightState == static_cast<int>(State::Attacking) || fightState == static_cast<int>(State::Idle);
    if (isWeaponSent && mThrownWeapon == Protocol::kNoWeapon)
        mFighting->NetworkPickUpWeapon(static_cast<uint8_t>(weaponType));
    if (rx != 0 && ry != 0) mController->SetNewLookRotation(Vector2(FromHundredths(rx), FromHundredths(ry)));
    if (!isLerpUseLuaMethod) mController->SetNewMovementType(static_cast<uint8_t>(movementType));
    mStanding->SetNewLeftStickYValue(FromHundredths(static_cast<float>(stickY)));
}

/// Starts an attack of the remote fighter with fists or a blade, after its device has reported this attack. Shots
/// arrive in a separate message.
void NetworkPlayer::StartAttackOfRemoteFighter() {
    // Ignore the pause between attacks. The other device has already checked it, and two attacks may arrive closer
    // together.
    constexpr float kLongPause = 100;
    mFighting->counter = mFighting->punchCD = kLongPause;
    mFighting->NetAttack();
    mFighting->SwingWeapon();
}

/// Fires a shot of a remote fighter. Each shot is received several times, but `get_FightState` returns "Attacking" only
/// once for each attack. So the repetitions are ignored.
void NetworkPlayer::SyncProjectilePackage(float px, float py, float vx, float vy, int weapontype) {
    ProjectilePackageStruct shot{FromTenThousandths(px, py), FromTenThousandths(vx, vy)};
    if (mFighting->get_FightState() == static_cast<int>(Fighting::FightingState::Attacking))
        mFighting->FirePackages({shot}, static_cast<uint8_t>(weapontype));
}

void NetworkPlayer::SyncShot(float startY, float startZ, float y, float z, float velocityY, float velocityZ) {
    for (const Ref<NetworkShot>& shot : Scene::FindAll<NetworkShot>())
        shot->SyncState(mController, {startY, startZ}, {0, y, z}, {0, velocityY, velocityZ});
}

// --- Forces

void NetworkPlayer::SyncAddedForce(int index, float forcey, float forcez, int mode) {
    engine::AddForce(mAllRigidBodies.at(index), FromCompactForce(forcey, forcez), static_cast<engine::ForceMode>(mode));
}
void NetworkPlayer::SyncAddedLavaForce(int index, float forcey, float forcez, int mode) {
    engine::AddForce(mAllRigidBodies.at(index), FromHundredths(forcey, forcez), static_cast<engine::ForceMode>(mode));
}
void NetworkPlayer::SyncAddedForceAndPlayBlock(int index, float forcex, float forcey, float forcez, int mode,
                                               int playerIndex) {
    engine::AddForce(mAllRigidBodies.at(index), Vector3(forcex, forcey, forcez), static_cast<engine::ForceMode>(mode));
    MultiplayerManager::get_Instance()->DoBlockForPlayer(playerIndex);
}

// --- Damage

void NetworkPlayer::SyncClientFallOut(int global_id, float rotx, float roty, float rotz, float rotw, float ptx,
                                      float pty, float ptz) {
    if (Ref<Controller> fighter = MultiplayerManager::get_Instance()->GetPlayerController(global_id))
        fighter->OnFallOut();
    mFallOutParticleSystem->get_object()->set_pose({Vector3(ptx, pty, ptz), Quaternion(rotx, roty, rotz, rotw)});
    mFallOutParticleSystem->Play();
    mHealthHandler->FallOut();
    ++GetComponent<CharacterStats>()->falls;
}

void NetworkPlayer::SyncClienthealth(int from_gid, int, float damage, int playParticles, float dy, float dz,
                                     int damageType) {
    if (!std::isfinite(damage)) return;
    Vector3 direction = Vector3(0, dy, dz).get_normalized();
    if (playParticles == 1 && mDamageParticleSystem) {
        Vector3 hip = mHipRigidBody->get_object()->get_position();
        mDamageParticleSystem->get_object()->set_pose({hip + direction, Quaternion::LookRotation(direction)});
        mDamageParticleSystem->startSpeedMultiplier = 61;
        mDamageParticleSystem->Emit(20);
    }
    if (damageType == static_cast<int>(DamageType::Punch) && mPunchForce) mPunchForce->PlayPunchSound();
    Ref<Controller> attacker = MultiplayerManager::get_Instance()->GetPlayerController(from_gid);
    bool isAlreadyApplied = attacker && attacker->get_HasControl();
    if (attacker && mController->get_HasControl())
        mController->damager = attacker;  // this fighter gets the kill if the victim falls into an abyss
    float& health = mHealthHandler->health;
    if (damage == Protocol::kKillingBlow) health = 0;
    if (isAlreadyApplied) return;
    // If damage without a kill would take all health, 1 health is left. Two simultaneous attacks may take more than is
    // left, although neither of them was reported as a kill.
    if (health > 0) health = health > damage ? health - damage : 1;
    mHealthHandler->ApplyDamageSideEffects(damage);
}

void NetworkPlayer::DoDie() { mHealthHandler->Die(0); }
void NetworkPlayer::SyncClientWonWithRicochet(int) {}

void NetworkPlayer::SyncClientWeaponThrow(int justDrop, int weaponIndex, float posx, float posy, float rotx, float roty,
                                          float aimx, float aimy, int weaponSpawnIndex, int syncIndex) {
    bool isDrop = justDrop == 1;
    if (isDrop && mController->get_HasControl()) return;  // the local fighter has already dropped the weapon
    if (!isDrop) mThrownWeapon = weaponIndex;
    mFighting->NetworkThrowWeapon(isDrop, static_cast<uint8_t>(weaponIndex), FromHundredths(posx, posy),
                                  FromHundredths(rotx, roty), Vector3(0, aimx, aimy),
                                  static_cast<uint16_t>(weaponSpawnIndex), static_cast<uint16_t>(syncIndex));
}

}  // namespace brawl

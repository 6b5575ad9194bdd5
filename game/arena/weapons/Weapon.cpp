/*
 * Controls a weapon from the moment it is enabled in a fighter's hands until it is dropped,
 * including shots, reloading, recoil and sound. Two clocks work together: sinceShot belongs to the
 * weapon and decides when canShoot returns, while fighting->counter belongs to the fighter and
 * outlasts a change of weapon. Negative values in either one mean a forced wait. Local, automatic
 * and received shots all pass through ActuallyShoot, which finds the start and direction, creates
 * the projectile and then applies the side effects. The references to the fighter come from
 * SetRootParams, which must run again when the weapon gets another root object.
 */
#include "game/arena/weapons/Weapon.h"

#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioSource.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/render/ParticleSystem.h"
#include "engine/render/TrailRenderer.h"
#include "game/arena/shots/ProjectileCollision.h"
#include "game/arena/shots/RayCastForward.h"
#include "game/arena/shots/ShotDirection.h"
#include "game/arena/weapons/EnergyWeaponEffects.h"
#include "game/arena/weapons/WeaponPickUp.h"
#include "game/fighter/body/BodyMarkers.h"
#include "game/fighter/body/Standing.h"
#include "game/fighter/core/CharacterInformation.h"
#include "game/fighter/core/Controller.h"
#include "game/fighter/opponents/BossTimer.h"
#include "game/framework/lua/CSCallback.h"
#include "game/framework/lua/ISceneManager.h"
#include "game/framework/util/SceneMarkers.h"
#include "game/match/flow/GameManager.h"
#include "game/netplay/MatchmakingHandler.h"
#include "game/netplay/props/NetworkShot.h"
#include "game/presentation/camera/ScreenshakeHandler.h"
#include "game/presentation/sound/AudioManager.h"

namespace brawl {

using engine::ForceMode;

// These three belong to the weapon itself and are looked up once. What depends on the holder is in
// SetRootParams, which ConnectWeapon repeats.
void Weapon::Created() {
    part = GetComponentInChildren<ParticleSystem>();
    rig = GetComponent<Rigidbody>();
    shootPosition = FindPart<brawl::Shoot>(get_object());
    SetRootParams();
}

// Without a fighter at the root, the references become null, and methods such as Update do
// nothing. Damage sources get the new owner too, including inactive ones.
void Weapon::SetRootParams() {
    Ref<SceneObject> root = get_object()->get_root();
    stand = root->GetComponent<Standing>();
    controller = root->GetComponent<Controller>();
    fighting = root->GetComponent<Fighting>();
    rigTorso = FindOn<Rigidbody, Torso>(root);
    aimTarget = FindPart<AimTarget>(root);
    for (const Ref<DamageSource>& damageSource : GetComponentsInChildren<DamageSource>(true))
        damageSource->SetOwner(controller, this);
}

// A timer passed by the caller wins over the one found on a flying fighter. For other fighters
// without a passed timer, the earlier one is kept.
void Weapon::ConnectWeapon(Ref<BossTimer> timer) {
    SetRootParams();
    if (controller && controller->canFly) {
        Ref<SceneObject> timerObject = controller->get_object()->Find("Effects/BossTimer");
        bossTimer = timerObject ? timerObject->GetComponent<BossTimer>() : nullptr;
    }
    if (timer) bossTimer = timer;
    if (bossTimer) bossTimer->ConnectWeapon(this, phaseName);
}

uint8_t Weapon::get_Rarity() { return m_Rarity; }
float Weapon::get_usedTime() const { return loseWeaponCurrentTime; }

// Gets the id from the pick-up that this weapon is dropped as, or -1 if there is none.
int Weapon::get_WeaponId() {
    Ref<SceneObject> drop = weaponDrop;
    Ref<WeaponPickUp> pickUp = drop ? drop->GetComponent<WeaponPickUp>() : nullptr;
    return pickUp ? pickUp->id : -1;
}

// --- Holding the weapon

void Weapon::Enabled() {
    AudioManager::PlayFrom(get_object(), drawSounds);
    secondsOfUseLeft = secondsOfUse;
    loseWeaponCurrentTime = 0;
    if (fighting && fighting->counter > 0) {
        readyToShootEvent.Invoke();
    } else if (loseWeaponAfter != 0 && fighting) {  // a boss must wait before it uses its next weapon
        swingEvent.Invoke();
        canShoot = false;
        // Takes over the remaining wait of the fighter. With a counter of -2 and a cd of 0.5,
        // canShoot returns after a little more than 2.5 seconds.
        sinceShot = fighting->counter;
    }
    ConnectWeapon();
    ShowHeldWeaponObjects(true);
    // Must come before the loop, which shows or hides objects according to this flag. Otherwise a
    // flame from the last use could appear at once.
    isActive = false;
    for (const Ref<EnableObjectIfActive>& shown : GetComponentsInChildren<EnableObjectIfActive>())
        shown->CheckVisualable();
}

void Weapon::ShowHeldWeaponObjects(bool isVisible) {
    for (const Ref<SceneObject>& object : neededObjects)
        if (object) object->SetActive(isVisible);
}

void Weapon::Update() {
    float dt = Time::get_deltaTime();
    if (!fighting) return;
    // Time counts only while the fighter isn't in a forced wait, so a boss doesn't lose a weapon
    // before being able to use it. A loseWeaponAfter of 0 means no limit.
    if (loseWeaponAfter > 0 && fighting->counter > 0) {
        loseWeaponCurrentTime += dt;
        if (loseWeaponCurrentTime > loseWeaponAfter) return Disarm();
    }
    if (isSpamming && fighting->counter > cd) {
        // Must be set before the shot, because the last shot of a magazine sets the counter to
        // -reloadTime. A later reset would cancel the reload.
        fighting->counter = 0;
        ActuallyShoot(nullptr, false, {}, {});
    }
    // Fades the loop in while the weapon is active or for 0.11 seconds after a shot, and fades it
    // out otherwise. Quick shots therefore sound continuous.
    if (loopSound) loopSound->volume = Lerp(loopSound->volume, sinceShot < 0.11f || isActive ? 1 : 0, dt * 30);
    sinceShot += dt;
    // The canShoot flag makes the event fire once per wait and not in every frame after it.
    if (sinceShot > cd && !canShoot) {
        canShoot = true;
        readyToShootEvent.Invoke();
    }
    // The remaining time shrinks only while the weapon is active, so carrying it costs nothing.
    if (secondsOfUseLeft < 0) return Disarm();
    if (isActive) {
        secondsOfUseLeft -= dt;
        ScreenshakeHandler::Shake((get_object()->get_forward() + Random::GetPointInUnitSphere()) *
                                  (dt * screenShakeAmount));
    }
}

// Needs a fighter. A negative counter delays the next weapon too, for example by 3 seconds if
// cantShootNextFor is 3. The old weapon is removed before the replacement is picked up, and -1
// means that there is no replacement.
void Weapon::Disarm() {
    if (cantShootNextFor != 0) fighting->counter = -cantShootNextFor;
    loseWeaponCurrentTime = 0;
    fighting->Dissarm();
    if (switchToWeaponOnDisable != -1) fighting->PickUpWeapon(switchToWeaponOnDisable);
}

// A joint is held by the other object and only points to this body, so the whole scene must be
// searched. Without this, whatever was attached would stay tied to the dropped weapon.
void Weapon::RemoveAttachedJoints() {
    for (const Ref<engine::Joint>& joint : Scene::FindAll<engine::Joint>())
        if (joint->connectedBody == rig) Scene::Destroy(joint);
}

void Weapon::Disabled() {
    AudioManager::PlayFrom(get_object(), dropSound);
    ShowHeldWeaponObjects(false);
    RemoveAttachedJoints();
    if (bossTimer) bossTimer->ConnectWeapon(nullptr, "");
}

void Weapon::Destroyed() { CSCallback::CallIfDefined("OnWeaponDestory", Ref<Weapon>(this)); }

// --- Shooting

void Weapon::Shoot(const ShotCallback& callback, bool networkForce, Vector3 shootVectorOverride,
                   Vector3 shootPositionOverride) {
    ActuallyShoot(callback, networkForce, shootVectorOverride, shootPositionOverride);
}

Routine Weapon::ShootAfterDelay(ShotCallback callback, bool networkForce, Vector3 shootVectorOverride,
                                Vector3 shootPositionOverride) {
    // The parameters are passed by value, because the caller's objects may be gone after the wait.
    // For a local shot, the aim is read after the delay, so the fighter can still turn the weapon.
    co_await Seconds{shoodDelay};
    ActuallyShoot(callback, networkForce, shootVectorOverride, shootPositionOverride);
}

// With networkForce, the start and direction come from the overrides. Otherwise they come from the
// aim and the muzzle, and the overrides are ignored.
void Weapon::ActuallyShoot(const ShotCallback& callback, bool networkForce, Vector3 vectorOverride,
                           Vector3 positionOverride) {
    // Must come before CountShotAndReload, which may replace the 0 with a negative value for the
    // reload.
    sinceShot = 0;
    if (shotsBeforeReload != 0) CountShotAndReload();
    swingEvent.Invoke();
    canShoot = false;

    Vector3 forward = networkForce ? vectorOverride : (fixAim ? aimTarget : get_object())->get_forward();
    // Shots fly in the y-z plane, so the sideways part of the aim is dropped.
    Vector3 direction(0, forward.y, forward.z);
    float charge = isCharged ? currentCharge / maxChargeTime : 1;
    if (isCharged && networkForce) {  // the length of the received vector contains the charge
        charge = Clamp01(direction.get_magnitude());
        direction = direction.get_normalized();
    }
    Vector3 start = networkForce ? positionOverride : FindShotOrigin();
    // A received shot keeps the direction it arrived with. Correcting it again here could make it
    // differ from the shot on the sender's side.
    if (!networkForce && MatchmakingHandler::get_IsNetworkMatch() && controller->get_HasControl())
        direction = ApplyAimAssist(start, direction);

    Corvale::ISceneManager::Get().OnWeaponShoot(controller->global_id, get_WeaponId(), start, direction);
    CreateProjectile({0, start.y, start.z}, direction, charge);
    ScreenshakeHandler::Shake(direction.get_normalized() * screenShakeAmount);
    PushShooterBack(direction);
    if (part) part->Play();
    PlaySound();
    // Only local shots are reported, so a received one isn't sent back. At a charge of 0.4, a
    // direction of length 1 is passed on with length 0.4, and the receiver reads the charge from
    // that length.
    if (!networkForce) callback(start, direction * charge);
}

/// Returns the starting point of a shot. If the muzzle is inside another fighter or behind a thin wall, the shot starts
/// in front of them. Otherwise the shot would miss the fighter or pass through the wall.
Vector3 Weapon::FindShotOrigin() {
    constexpr float kDistance = 0.05f;
    Vector3 muzzle = shootPosition->get_position(),
            torsoPosition = rigTorso ? rigTorso->get_object()->get_position() : muzzle;
    Vector3 offset = muzzle - torsoPosition;
    engine::Hit hit;
    int mask = GetHittableLayers(*controller->get_object());
    // A muzzle exactly at the torso gives no direction for a ray and counts as free. If the muzzle
    // is 1 unit away and something is hit after 0.6, the shot starts at 0.55.
    bool isBlocked =
        offset != Vector3::zero && engine::Physics::Raycast(torsoPosition, offset, hit, offset.get_magnitude(), mask);
    return isBlocked ? hit.point - offset.get_normalized() * kDistance : muzzle;
}

/// Counts a shot. After the last shot of a magazine, the weapon is reloaded.
void Weapon::CountShotAndReload() {
    // With shotsBeforeReload at 3, the first two shots return here and the third starts the
    // reload.
    if (++currentShots < shotsBeforeReload) return;
    fighting->counter = -reloadTime;
    currentShots = 0;
    isSpamming = false;
    // Holds back canShoot as well: with a reloadTime of 2 and a cd of 0.3, it returns after about
    // 2.3 seconds. Automatic fire has ended above and must be started again.
    sinceShot = -reloadTime;
    if (loseWeaponOnReload) Disarm();
}

/// Creates the projectile, and stores the shooter in it.
void Weapon::CreateProjectile(Vector3 start, Vector3 direction, float charge) {
    if (!projectile) return;  // heat rays and flamethrowers have no projectile
    Ref<SceneObject> shot = projectile.CopyAt(start, Quaternion::LookRotation(direction));
    bool onlyBosses = isBossOnly && IsFlyingBossAlive();
    for (const Ref<RayCastForward>& flight : shot->GetComponentsInChildren<RayCastForward>(true)) {
        if (!flight->dontChangeMask) flight->mask = GetHittableLayers(*controller->get_object());
        // The charge scales speed, damage and force alike, so a half-charged shot has half of
        // each. Weapons without charging use 1.
        flight->speed *= charge;
        flight->onlyBosses = flight->onlyBosses || onlyBosses;
    }
    if (onlyBosses && ghostMat)
        for (const Ref<engine::TrailRenderer>& trail : shot->GetComponentsInChildren<engine::TrailRenderer>(true))
            trail->set_material(ghostMat);
    for (const Ref<ProjectileCollision>& collision : shot->GetComponentsInChildren<ProjectileCollision>(true)) {
        collision->damage *= charge;
        collision->force *= charge;
    }
    for (const Ref<DamageSource>& owned : shot->GetComponentsInChildren<DamageSource>(true))
        owned->SetOwner(controller, this);
    for (const Ref<Collider>& collider : shot->GetComponentsInChildren<Collider>(true))
        collider->get_object()->set_layer(controller->get_object()->get_layer());
    // Stores the number that BluntCollision compares with the playerID of a touched fighter.
    shot->get_root()->AddComponent<TeamHolder>()->team = controller->playerID;
    shot->AddComponent<RemoveOnLevelChange>();
    // Only shots with a rigid body get the network component. Shots that are moved by rays alone
    // do without it.
    if (MatchmakingHandler::get_IsNetworkMatch() && shot->GetComponent<Rigidbody>())
        shot->AddComponent<NetworkShot>()->shooter = controller;
}

/// Returns whether a flying boss is alive. In this case, shots of a weapon with "isBossOnly" hit only bosses.
bool Weapon::IsFlyingBossAlive() {
    for (const Ref<Controller>& player : GameManager::get_Instance()->playersAlive)
        if (player && player->canFly && !player->info->isDead) return true;
    return false;
}

/// Applies the recoil to the weapon and the shooter. If the fighter shoots down, the recoil also reduces the speed of a
/// fall.
void Weapon::PushShooterBack(Vector3 shotDirection) {
    Vector3 recoilVector = -shotDirection * torso_recoil_scale_;
    // VelocityChange ignores the mass, so the recoil values are speeds. The scale set by scripts
    // applies to the weapon, the torso and the gravity reduction below.
    engine::AddForce(rig, recoilVector * recoil, ForceMode::VelocityChange);
    engine::AddForce(rigTorso, recoilVector * torsoRecoil, ForceMode::VelocityChange);
    // A shot straight down with a torsoRecoil of 50 and a scale of 1 lowers the gravity value by
    // 0.15. A shot upwards gives a negative product, which is clamped to 0 so that it doesn't make
    // the fighter fall faster.
    float gravityReduction = Clamp(recoilVector.y * 0.003f * torsoRecoil, 0, 100);
    if (stand) stand->gravity = Clamp(stand->gravity - gravityReduction, 0, 1000);
}

void Weapon::PlaySound() {
    // Called once for the volume and once for the pitch, so the two vary independently. With
    // canNoChangePitch the factor is exactly 1, and pitchFix is ignored too.
    auto getRandomFactor = [this] { return canNoChangePitch ? 1 : Random::Range(0.95f, 1.05f) * pitchFix; };
    AudioManager::PlayFrom(get_object(), clips, volumeFix * getRandomFactor(), getRandomFactor());
}

void Weapon::CallSwingEvent() { swingEvent.Invoke(); }

// --- Factors for scripts

float Weapon::GetGradualRotationSpeedScale() { return gradual_rotation_speed_scale_; }
void Weapon::SetGradualRotationSpeedScale(float scale) { gradual_rotation_speed_scale_ = scale; }
// Takes effect from the next shot. A scale of 0 turns off the recoil of the weapon as well as that
// of the torso.
void Weapon::SetTorsoRecoilScale(float scale) { torso_recoil_scale_ = scale; }

}  // namespace brawl

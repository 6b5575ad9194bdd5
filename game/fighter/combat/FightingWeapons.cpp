#include <limits>

#include "engine/audio/AudioSource.h"
#include "engine/physics/Collider.h"
#include "engine/physics/ConstantForce.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "game/arena/weapons/Weapon.h"
#include "game/arena/weapons/WeaponPickUp.h"
#include "game/editor/level/ResourcesManager.h"
#include "game/fighter/body/BodyPart.h"
#include "game/fighter/body/SetMovementAbility.h"
#include "game/fighter/combat/BlockHandler.h"
#include "game/fighter/combat/Fighting.h"
#include "game/fighter/combat/GrabHandler.h"
#include "game/fighter/combat/PunchForce.h"
#include "game/fighter/core/CharacterInformation.h"
#include "game/fighter/core/CharacterStats.h"
#include "game/fighter/core/Controller.h"
#include "game/framework/boot/Log.h"
#include "game/framework/lua/CSCallback.h"
#include "game/framework/util/Layer.h"
#include "game/framework/util/ObjectExtensions.h"
#include "game/framework/util/RemoveComponents.h"
#include "game/framework/util/SceneMarkers.h"
#include "game/netplay/MatchmakingHandler.h"
#include "game/netplay/MultiplayerManager.h"
#include "game/netplay/fighters/NetworkPlayer.h"
#include "game/netplay/wire/CompactValues.h"
#include "game/presentation/camera/ScreenshakeHandler.h"
#include "game/presentation/sound/AudioManager.h"

// Contains the functions of Fighting that pick up, hold, use and throw weapons.

namespace brawl {

using engine::ForceMode;
using Network::Protocol;

bool Fighting::get_HasWeapon() { return bool(weapon); }
bool Fighting::IsUseWeapon() { return bool(weapon); }
int Fighting::get_WeaponId() { return weapon ? weapon->get_WeaponId() : -1; }
uint8_t Fighting::get_CurrentWeaponIndex() { return m_WeaponIndex; }
void Fighting::SetMovementAbility(int ability) { m_MovementAbility->SetAbility(ability); }

void Fighting::ActivateWeapon(bool active) {
    if (!weapon) return;
    weapon->isActive = active;
    mJustAttacked = active;
}

// --- Moving the weapon and the hands

static bool TouchesGround(const SceneObject& weapon) {
    for (const Ref<Collider>& collider : weapon.GetComponentsInChildren<Collider>())
        for (const engine::Hit& hit : engine::Physics::OverlapCollider(collider))
            if (!hit.rigidbody) return true;
    return false;
}

/// Moves the weapon to where the fighter aims. Without a weapon, this moves the hands while the fighter grabs or
/// blocks. Called in every frame, except while the fighter lies on the ground.
void Fighting::AimWeaponOrHands() {
    Vector3 position = aimPosition->get_position(), direction = aimPosition->get_forward();
    if (weapon) {
        // If the gap between the hand and the weapon is larger than this, the fighter has lost the weapon and must grab
        // it again.
        constexpr float kMaxGap = 0.1f;
        if (joint1 && joint1->get_anchorDistance() > kMaxGap) {
            Scene::Destroy(std::exchange(joint1, nullptr));
            grabbing = StartRoutine(ConnectHandToWeapon());
        }
        HoldWeaponPosition(*weaponBody, position + direction * 0.05f, weapon->positionForce);
        HoldWeaponRotation(*weaponBody, direction, weapon->rotationForce);
        FreeStuckWeapon();
        return;
    }
    Scene::Destroy(std::exchange(joint1, nullptr));
    if (info->get_isLying() && !grabHandler->isHoldingSomething) return;
    if (grabHandler->isGrabbing)
        PullHandsTo(grabHandler->isHoldingSomething ? position : FindGrabPosition(position));
    else if (blockHandler->isBlocking)
        PullHandsTo(position - direction * 0.2f);
}

/// Returns the point to which the hands move while grabbing. This is the nearest movable object around
/// "defaultPosition". If there is none, "defaultPosition" itself is returned.
Vector3 Fighting::FindGrabPosition(Vector3 defaultPosition) {
    constexpr float kReach = 0.9f;
    constexpr int kNothingToHold =
        GetLayerMask({Layer::HeldWeapons, Layer::LooseWeapons, Layer::Attachment, Layer::Debris, Layer::Scraps});
    int others = ~kNothingToHold & ~(1 << get_object()->get_layer());
    for (const engine::Hit& hit :
         engine::Physics::OverlapCircle(defaultPosition, kReach, others))  // sorted by distance
        if (hit.rigidbody && !hit.rigidbody->isKinematic) return hit.point;
    return defaultPosition;
}

void Fighting::PullHandsTo(Vector3 position) {
    constexpr float kStrength = 50000;  // accelerates a hand by 1000 units/s² per unit of distance
    for (const Ref<Rigidbody>& hand : {leftHand, rightHand})
        if (hand) HoldWeaponPosition(*hand, position, kStrength);
}

/// Pulls a weapon or a hand to a position, and the torso in the opposite direction. Without this counterforce, a weapon
/// that can't reach its position would drag the fighter along.
void Fighting::HoldWeaponPosition(Rigidbody& rig, Vector3 position, float force) {
    Vector3 pull = (position - rig.get_worldCenterOfMass()) * (force * Time::get_deltaTime());
    rig.AddForce(pull, ForceMode::Acceleration);
    torso->AddForce(-pull * rig.mass);
}

/// Prevents a fighter from hanging on an edge by its weapon. If the fighter hangs for too long, its weapon collides
/// with nothing until the fighter stands on the ground again and the weapon no longer touches it.
void Fighting::FreeStuckWeapon() {
    constexpr float kMinSeconds = 0.3f, kMaxSpeed = 0.7f;
    if (IsOnLayer(*torso->get_object(), Layer::Untouchable)) return;  // see Controller::SetCollision
    Ref<SceneObject> held = weapon->get_object();
    if (IsOnLayer(*held, Layer::Untouchable)) {
        if (info->isGrounded && !TouchesGround(*held))
            VentrelExtension::SetLayerRecursively(held, GetLayerNumber(Layer::HeldWeapons));
        return;
    }
    bool isHanging = info->sinceGrounded > kMinSeconds && torso->get_velocity().get_magnitude() < kMaxSpeed;
    hangingTime = isHanging ? hangingTime + Time::get_deltaTime() : 0;
    if (hangingTime > kMinSeconds) VentrelExtension::SetLayerRecursively(held, GetLayerNumber(Layer::Untouchable));
}

void Fighting::HoldWeaponRotation(Rigidbody& rig, Vector3 direction, float force) {
    if (weapon->swingTorque != 0 && isSwingingAtAll) return;
    if (weapon->inverseDirectionDuringWindup && windingUp) direction = -direction;
    Vector3 forward = rig.get_object()->get_forward();
    float angle = SignedAngle(forward, direction, Vector3::right);
    // Use at least 0.1. Otherwise, a weapon that points in exactly the opposite direction would never start to turn.
    float turnStrength = std::max(Cross(forward, direction).get_magnitude(), 0.1f);
    // Limit the push. A stronger push would turn the weapon beyond its target in every step, so that it would never
    // come to rest.
    constexpr float kMaxPush = 5000;
    float push = std::min(turnStrength * force, kMaxPush) * Time::get_deltaTime();
    rig.AddTorque(Vector3::right * (angle * push), ForceMode::Acceleration);
}

// --- Picking up weapons and putting them away

void Fighting::PickUpWeapon(int id, Ref<SceneObject> go) {
    if (go) {
        Ref<WeaponPickUp> pickUp = go->GetComponent<WeaponPickUp>();
        if (pickUp) pickUp->cantBePickledUpFor = 2;
        if (!pickUp || !pickUp->unEnding) {
            if (go == lastPickedUpWeapon) return;
            lastPickedUpWeapon = go;
        }
    }
    if (auto previous = loadedWeaponDic.find(id); previous != loadedWeaponDic.end() && !previous->second.original) {
        Ref<SceneObject> outdated = previous->second.weapon;  // the file of the weapon's template has changed
        loadedWeaponDic.erase(previous);
        if (!outdated->get_activeSelf()) Scene::Destroy(outdated);
    }
    auto storedWeapon = loadedWeaponDic.find(id);
    Ref<LevelEditor::ResourcesManager> catalogue = LevelEditor::ResourcesManager::get_Instance();
    if (storedWeapon != loadedWeaponDic.end() && storedWeapon->second.weapon) {
        Dissarm();
        SetWeapon(storedWeapon->second.weapon->GetComponent<Weapon>());
    } else if (Ref<SceneObject> normalWeapon = catalogue ? catalogue->GetObjectById(id) : nullptr) {
        Dissarm();
        LoadWeaponCallBack(normalWeapon, false);
    } else if (Ref<SceneObject> bossWeapon = catalogue ? catalogue->GetBossObjectById(id) : nullptr) {
        if (weapon) DropWeapon(true);
        LoadWeaponCallBack(bossWeapon, true);
    } else {
        Log::Warning("枪：ID{0} 不存在或不是有效武器", std::to_string(id));
        if (go) return;  // the weapon doesn't exist, so leave the pick-up where it is
    }
    m_WeaponIndex = static_cast<uint8_t>(id);
    if (controller->pickUpWeaponCB) controller->pickUpWeaponCB(false);
    pickUpWeaponCB(id);
}

void Fighting::LoadWeaponCallBack(Ref<SceneObject> obj, bool isBossWeapon) {
    Ref<SceneObject> newObject = Scene::CopyAndPrepare(obj, weapons, [](SceneObject& copy) {
        copy.SetActive(false);  // SetWeapon activates the copy
        copy.set_localPosition({});
        copy.set_localRotation({});
        copy.set_localScale(Vector3::one);
    });
    Ref<Weapon> newWeapon = newObject->GetComponent<Weapon>();
    if (!isBossWeapon) loadedWeaponDic[newWeapon->get_WeaponId()] = {newObject, obj};
    SetWeapon(newWeapon);
}

void Fighting::SetWeapon(Ref<Weapon> setWeapon) {
    grabHandler->EndGrab();  // because the same button throws the weapon from now on
    if (weapon) weapon->get_object()->SetActive(false);
    Scene::Destroy(std::exchange(joint1, nullptr));
    Ref<SceneObject> object = setWeapon->get_object();
    weapon = setWeapon;
    weaponBody = object->GetComponent<Rigidbody>();
    bool collides = !IsOnLayer(*get_object(), Layer::Untouchable);  // see Controller::SetCollision
    VentrelExtension::SetLayerRecursively(object, GetLayerNumber(collides ? Layer::HeldWeapons : Layer::Untouchable));
    object->set_pose(aimPosition->get_pose());
    object->SetActive(true);
    fullAuto = weapon->fullAuto || weapon->isEnergyBased;
    bulletsLeft = CSCallback::Get().CallWithoutSelf<int>("OnSetWeapon", controller->global_id, weapon);
    movementMultiplier = weapon->movementMultiplier;
    // End the last punch. While a punch lasts, each touch of the new blade would hurt an opponent, even without a
    // swing.
    sincePunch = std::numeric_limits<float>::infinity();
    // Make the new weapon ready within this time, even if the fighter has just punched. The short delay prevents a
    // player who is still punching from wasting a shot.
    //
    // A negative counter is a forced pause, for example after a blocked punch. This pause isn't shortened.
    constexpr float kSecondsUntilReady = 0.4f;
    if (counter >= 0) counter = std::max(counter, weapon->cd - kSecondsUntilReady);
    grabbing.Stop();  // the hand may still be reaching for the previous weapon
    grabbing = StartRoutine(ConnectHandToWeapon());
}

/// Pulls the right hand towards the weapon, and connects them with a joint when they are close.
Routine Fighting::ConnectHandToWeapon() {
    weapon->RemoveAttachedJoints();
    constexpr float kReach = 0.3f;
    constexpr float kStrength = 50000;  // accelerates the hand by 1000 units/s² per unit of distance
    auto toWeapon = [this] {
        return weaponBody->get_object()->get_position() - rightHand->get_object()->get_position();
    };
    while (weapon && toWeapon().get_magnitude() > kReach) {
        weapon->get_object()->set_pose(aimPosition->get_pose());
        rightHand->AddForce(toWeapon() * (kStrength * Time::get_deltaTime()), ForceMode::Acceleration);
        co_await NextFrame{};
    }
    if (!weapon) co_return;
    // Close the remaining gap by moving the weapon to the hand. Moving the hand to the weapon would pull at the arm.
    Vector3 grip = weapon->get_object()->GetChild(0)->get_position();
    weapon->get_object()->set_position(weapon->get_object()->get_position() + rightHand->get_object()->get_position() -
                                       grip);
    joint1 = AttachHand(rightHand, weaponBody);
}

/// Connects the hand with the weapon. The joint has no limits, because they would work against HoldWeaponRotation.
Ref<HingeJoint> Fighting::AttachHand(Ref<Rigidbody> startRig, Ref<Rigidbody> endRig) {
    Ref<HingeJoint> joint = startRig->get_object()->AddComponent<HingeJoint>();
    joint->anchor = {};
    joint->connectedBody = endRig;
    return joint;
}

void Fighting::Dissarm() {
    for (const Ref<Weapon>& held : GetComponentsInChildren<Weapon>()) HideOrDestroyWeapon(*held);
    movementMultiplier = 1;
    weapon = nullptr;
    fullAuto = false;
    Scene::Destroy(std::exchange(joint1, nullptr));
    m_WeaponIndex = Protocol::kNoWeapon;
    if (controller->pickUpWeaponCB) controller->pickUpWeaponCB(false);
    mRequestedThrow = false;
}

/// Hides a weapon, so that the fighter can use it again later. Weapons that aren't stored in loadedWeaponDic are
/// destroyed.
void Fighting::HideOrDestroyWeapon(Weapon& heldWeapon) {
    Ref<SceneObject> object = heldWeapon.get_object();
    object->SetActive(false);
    std::string name = object->get_name();
    std::transform(name.begin(), name.end(), name.begin(), [](unsigned char c) { return std::tolower(c); });
    if (name.find("halloween") != std::string::npos)
        std::erase_if(loadedWeaponDic, [&](const auto& entry) { return entry.second.weapon == object; });
    bool isStored = std::any_of(loadedWeaponDic.begin(), loadedWeaponDic.end(),
                                [&](const auto& entry) { return entry.second.weapon == object; });
    if (!isStored) Scene::Destroy(object);
}

// --- Attacking

void Fighting::UseWeapon(bool isRemoteAttack) {
    counter = 0;
    mJustAttacked = true;
    if (isRemoteAttack) return;  // the shots of a remote fighter arrive in separate messages
    Ref<Weapon> usedWeapon = weapon;
    if (usedWeapon->isGun) {
        Callback<Vector3, Vector3> sendShot(
            this, "AddNewProjectilePackage",
            [this](Vector3 position, Vector3 direction) { AddNewProjectilePackage(position, direction); });
        usedWeapon->Shoot(sendShot, false, {}, {});
        ++stats->bulletsShot;
    } else {
        SwingWeapon();
    }
    // The shot may have made the fighter lose or change its weapon. In that case, don't reduce the number of shots of
    // the new weapon.
    if (weapon != usedWeapon) return;
    --bulletsLeft;
    CSCallback::Get().CallWithoutSelf("OnBulletLeftNumChange", controller->global_id, weapon, bulletsLeft);
    if (bulletsLeft >= 1 || weapon != usedWeapon) return;
    if (usedWeapon->isGun)
        ThrowWeapon(true);
    else
        StartRoutine(DiscardWeaponAfterSwing(usedWeapon));
}

void Fighting::SwingWeapon() {
    if (!weapon || weapon->isGun) return;
    weapon->PlaySound();
    float force = weapon->swingForceMultiplier;
    StartPunch(weaponBody, force * 0.5f, weapon->swingTime, weapon->curve, true);
    StartPunch(torso, force * 0.2f, weapon->swingTime, weapon->curve, true);
}

/// Drops a used-up weapon after its last swing is complete, so that this swing can still hit.
Routine Fighting::DiscardWeaponAfterSwing(Ref<Weapon> usedUpWeapon) {
    counter = -usedUpWeapon->swingTime - usedUpWeapon->cd;
    co_await Seconds{usedUpWeapon->swingTime};
    if (weapon == usedUpWeapon) ThrowWeapon(true);
}

// --- Dropping and throwing weapons

/// Removes the x component, because everything moves in the plane x = 0.
static Vector3 WithoutX(Vector3 v) { return {0, v.y, v.z}; }

static void SetColliderLayer(const SceneObject& object, int layer) {
    for (const Ref<Collider>& collider : object.GetComponentsInChildren<Collider>(true))
        collider->get_object()->set_layer(layer);
}

/// Returns the angular velocity of a thrown weapon in radians/s. Swords spin, spears fly straight.
static float GetThrowSpin(const Weapon& thrown, Vector3 aim) {
    return !thrown.spinWhenThrown ? 0 : aim.z < 0 ? -50 : 50;
}

/// Creates a copy of the weapon that flies away and can be picked up. At first, the copy doesn't collide with the
/// fighter that throws it. It falls faster than new weapons, which float down.
Ref<SceneObject> Fighting::LaunchWeaponPickUp(const Ref<Weapon>& thrownWeapon, Vector3 position, Vector3 direction,
                                              Vector3 velocity, float angularVelocity) {
    Ref<SceneObject> copy = thrownWeapon->weaponDrop.CopyAt(position, Quaternion::LookRotation(direction));
    if (Ref<ConstantForce> lift = copy->GetComponent<ConstantForce>()) lift->set_enabled(false);
    SetColliderLayer(*copy, get_object()->get_layer());
    Ref<Rigidbody> body = copy->GetComponent<Rigidbody>();
    body->maxAngularVelocity = 100;
    body->drag = 0.3f;
    body->AddForce(velocity, ForceMode::VelocityChange);
    body->AddTorque(Vector3::right * angularVelocity, ForceMode::VelocityChange);
    return copy;
}

void Fighting::DropWeapon(bool networkSpawn) {
    if (!weapon) return;
    Vector3 position = WithoutX(aimPosition->get_position()) - aimPosition->get_forward() * 0.3f;
    if (!MatchmakingHandler::get_IsNetworkMatch() || !networkSpawn) {
        Vector3 direction = WithoutX(get_object()->get_forward());
        Ref<WeaponPickUp> pickUp =
            LaunchWeaponPickUp(weapon, position, direction, Vector3::up * 10, 50)->GetComponent<WeaponPickUp>();
        pickUp->wasDroppped = true;
        pickUp->sinceDropCounter = 0.3f;
    } else if (controller->get_HasControl()) {
        controller->get_NetworkPlayer()->DropWeapon(m_WeaponIndex, position, WithoutX(get_object()->get_forward()));
    }
    Dissarm();
}

bool Fighting::MustSendThrowToHost() {
    return MatchmakingHandler::get_IsNetworkMatch() && controller->get_HasControl();
}

void Fighting::ThrowWeapon(bool justDrop) {
    if (!weapon) return;
    Ref<Weapon> thrownWeapon = weapon;
    Vector3 forward = aimPosition->get_forward(), aimPoint = WithoutX(aimPosition->get_position());
    if (justDrop) {
        Vector3 angles = thrownWeapon->get_object()->get_eulerAngles();
        if (MustSendThrowToHost())
            controller->get_NetworkPlayer()->ThrowWeapon(true, m_WeaponIndex, aimPoint - forward * 0.3f, angles, {},
                                                         controller->global_id);
        DropUsedUpWeapon(thrownWeapon, aimPoint - forward * 0.3f, {0, angles.y, angles.z});
        Dissarm();
    } else if (MustSendThrowToHost()) {
        // The weapon isn't thrown until the host has answered, see NetworkThrowWeapon.
        if (!std::exchange(mRequestedThrow, true))
            controller->get_NetworkPlayer()->ThrowWeapon(false, m_WeaponIndex, aimPoint - forward * 0.5f,
                                                         WithoutX(forward), aimingVector, controller->global_id);
        return;
    } else {
        AudioManager::PlayFrom(get_object(), throws);
        Ref<WeaponPickUp> pickUp = LaunchWeaponPickUp(thrownWeapon, aimPoint - forward * 0.5f, WithoutX(forward),
                                                      aimingVector * 35, GetThrowSpin(*thrownWeapon, aimingVector))
                                       ->GetComponent<WeaponPickUp>();
        pickUp->Throw(controller);
        pickUp->cantBePickledUpFor = 0.5f;
        Dissarm();
        SwingThrowingArm();
    }
    dropWeaponCB(justDrop);
}

void Fighting::SwingThrowingArm() {
    StartPunch(rightHand, 1, punchTime, punchCurve, true);
    counter = 0;
    ScreenshakeHandler::Shake(aimPosition->get_forward() * 0.3f);
}

/// Drops a copy of a used-up weapon. The copy collides with nothing and is removed below the screen.
void Fighting::DropUsedUpWeapon(const Ref<Weapon>& usedUpWeapon, Vector3 position, Vector3 eulerAngles) {
    Ref<SceneObject> debris = Scene::CopyAndPrepare(usedUpWeapon->get_object(), nullptr, [&](SceneObject& copy) {
        Ref<Weapon> weapon = copy.GetComponent<Weapon>();
        for (const Ref<SceneObject>& part : {weapon->weaponDrop.part, weapon->projectile.part}) Scene::DestroyNow(part);
        RemoveComponents<PunchForce>(copy);
        RemoveComponents<BodyPart>(copy);
        RemoveComponents<AudioSource>(copy);
        Scene::DestroyNow(weapon);
        for (const Ref<Collider>& collider : copy.GetComponentsInChildren<Collider>(true)) collider->set_enabled(false);
        copy.set_pose({position, Quaternion::Euler(eulerAngles)});
        copy.SetActive(true);
    });
    debris->AddComponent<RemoveOnLevelChange>();
    debris->AddComponent<RemoveOffScreen>();
    Ref<Rigidbody> body = debris->GetComponent<Rigidbody>();
    body->useGravity = true;
    body->drag = body->angularDrag = 0;
    body->maxAngularVelocity = 100;
    body->AddTorque(Vector3::right * 20, ForceMode::VelocityChange);
}

// --- Synchronization of weapons with other devices

void Fighting::NetworkPickUpWeapon(uint8_t weapon_id) {
    if (weapon_id == m_WeaponIndex) return;
    if (weapon_id == Protocol::kNoWeapon)
        Dissarm();
    else
        PickUpWeapon(weapon_id);
}

void Fighting::NetworkThrowWeapon(bool justDrop, uint8_t weaponIndex, Vector3 position, Vector3 rotation,
                                  Vector3 aimVector, uint16_t spawnIndex, uint16_t syncIndex) {
    if (!loadedWeaponDic.contains(weaponIndex))
        // Load the weapon first. This device doesn't know it yet, because the fighter has held it only briefly.
        NetworkPickUpWeapon(weaponIndex);
    auto storedWeapon = loadedWeaponDic.find(weaponIndex);
    Ref<Weapon> thrownWeapon =
        storedWeapon != loadedWeaponDic.end() ? storedWeapon->second.weapon->GetComponent<Weapon>() : nullptr;
    if (justDrop) {
        if (thrownWeapon) DropUsedUpWeapon(thrownWeapon, position, rotation);
        Dissarm();
        return;
    }
    AudioManager::PlayFrom(get_object(), throws);
    if (thrownWeapon) {
        Ref<WeaponPickUp> pickUp =
            LaunchWeaponPickUp(thrownWeapon, position, rotation, aimVector * throwWeaponSpeedMultiplier,
                               GetThrowSpin(*thrownWeapon, aimVector))
                ->GetComponent<WeaponPickUp>();
        MultiplayerManager::get_Instance()->OnWeaponSpawned(pickUp, spawnIndex, syncIndex, true);
        pickUp->Throw(controller);
        pickUp->cantBePickledUpFor = 0.5f;
    }
    Dissarm();
    SwingThrowingArm();
}

void Fighting::AddNewProjectilePackage(Vector3 position, Vector3 rotation) {
    if (!controller->get_HasControl()) return;
    mProjectilePackages.push_back({ToTenThousandths(position), ToTenThousandths(rotation)});
}

std::vector<ProjectilePackageStruct> Fighting::GetProjectilePackages() {
    return std::exchange(mProjectilePackages, {});
}

void Fighting::FirePackages(const std::vector<ProjectilePackageStruct>& packages, uint8_t weaponType) {
    if (!packages.empty()) StartRoutine(Fire(packages, weaponType));
}

/// Repeats the shots of a remote fighter, one per frame. Their coordinates have already been converted to units.
Routine Fighting::Fire(std::vector<ProjectilePackageStruct> packages, uint8_t weaponToSwitchToAfter) {
    for (const ProjectilePackageStruct& shot : packages) {
        if (weapon)
            weapon->Shoot(nullptr, true, {0, shot.shootVector.x, shot.shootVector.y},
                          {0, shot.shootPosition.x, shot.shootPosition.y});
        co_await EndOfFrame{};
    }
    NetworkPickUpWeapon(weaponToSwitchToAfter);
}

}  // namespace brawl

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
#include "game/framework/util/SceneMarkers.h"
#include "game/framework/util/Strip.h"
#include "game/netplay/MatchmakingHandler.h"
#include "game/netplay/MultiplayerManager.h"
#include "game/netplay/fighters/NetworkPlayer.h"
#include "game/presentation/camera/ScreenshakeHandler.h"
#include "game/presentation/sound/AudioManager.h"

// The armed half of Fighting: what a fighter does with weapons.

namespace brawl {

using engine::ForceMode;

constexpr uint8_t kNoWeapon = 255;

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

// --- Holding

static bool SticksInGround(const SceneObject& weapon) {
    for (const Ref<Collider>& part : weapon.GetComponentsInChildren<Collider>())
        for (const engine::Hit& hit : engine::Physics::OverlapCollider(part))
            if (!hit.rigidbody) return true;
    return false;
}

/// In every frame: the weapon goes where the fighter aims. Without one, grabbing and blocking hands do.
void Fighting::Hold() {
    Vector3 position = aimPosition->get_position(), direction = aimPosition->get_forward();
    if (weapon) {
        constexpr float kTornOff = 0.1f;  // a hand so far from the grip takes hold anew
        if (joint1 && joint1->get_gap() > kTornOff) {
            Scene::Destroy(std::exchange(joint1, nullptr));
            grabbing = StartRoutine(GrabWeapon());
        }
        HoldWeaponPosition(*weaponBody, position + direction * 0.05f, weapon->positionForce);
        HoldWeaponRotation(*weaponBody, direction, weapon->rotationForce);
        SlipOffLedge();
        return;
    }
    Scene::Destroy(std::exchange(joint1, nullptr));
    if (info->get_isLying() && !grabHandler->isHoldingSomething) return;
    if (grabHandler->isGrabbing)
        PullHands(grabHandler->isHoldingSomething ? position : FindLoad(position));
    else if (blockHandler->isBlocking)
        PullHands(position - direction * 0.2f);
}

/// Hands that want to hold something reach for what lies before them, also on the ground; else they go where he aims.
Vector3 Fighting::FindLoad(Vector3 aim) {
    constexpr float kReach = 0.9f;
    constexpr int kNothingToHold =
        MaskOf({Layer::HeldWeapons, Layer::LooseWeapons, Layer::Attachment, Layer::Debris, Layer::Scraps});
    int others = ~kNothingToHold & ~(1 << get_object()->get_layer());
    for (const engine::Hit& hit : engine::Physics::OverlapCircle(aim, kReach, others))  // the nearest first
        if (hit.rigidbody && !hit.rigidbody->isKinematic) return hit.point;
    return aim;
}

void Fighting::PullHands(Vector3 to) {
    constexpr float kStrength = 50000;
    for (const Ref<Rigidbody>& hand : {leftHand, rightHand})
        if (hand) HoldWeaponPosition(*hand, to, kStrength);
}

/// Whoever pulls is pulled back. Without that, a weapon that the arm can't bring all the way drags its holder along.
void Fighting::HoldWeaponPosition(Rigidbody& rig, Vector3 position, float force) {
    Vector3 pull = (position - rig.get_worldCenterOfMass()) * (force * Time::get_deltaTime());
    rig.AddForce(pull, ForceMode::Acceleration);
    torso->AddForce(-pull * rig.mass);
}

/// Nobody hangs on an edge by what he holds: it touches nothing until he stands again.
void Fighting::SlipOffLedge() {
    constexpr float kSoon = 0.3f, kStill = 0.7f;
    Ref<SceneObject> held = weapon->get_object();
    if (IsOn(*held, Layer::Untouchable)) {
        if (info->isGrounded && !SticksInGround(*held))
            VentrelExtension::SetLayerRecursively(held, NumberOf(Layer::HeldWeapons));
        return;
    }
    bool hangs = info->sinceGrounded > kSoon && torso->get_velocity().get_magnitude() < kStill;
    hanging = hangs ? hanging + Time::get_deltaTime() : 0;
    if (hanging > kSoon) VentrelExtension::SetLayerRecursively(held, NumberOf(Layer::Untouchable));
}

void Fighting::HoldWeaponRotation(Rigidbody& rig, Vector3 direction, float force) {
    if (weapon->swingTorque != 0 && isSwingingAtAll) return;
    if (weapon->inverseDirectionDuringWindup && windingUp) direction = -direction;
    Vector3 forward = rig.get_object()->get_forward();
    float off = SignedAngle(forward, direction, Vector3::right);
    float share = std::max(Cross(forward, direction).get_magnitude(), 0.1f);  // it also leaves the opposite of the aim
    // With a stronger push it turns past the aim in one step, further each time, and rattles for good
    constexpr float kCalm = 5000;
    float push = std::min(share * force, kCalm) * Time::get_deltaTime();
    rig.AddTorque(Vector3::right * (off * push), ForceMode::Acceleration);
}

// --- Taking and putting away

void Fighting::PickUpWeapon(int id, Ref<SceneObject> go) {
    if (go) {
        Ref<WeaponPickUp> pickUp = go->GetComponent<WeaponPickUp>();
        if (pickUp) pickUp->cantBePickledUpFor = 2;
        if (!pickUp || !pickUp->unEnding) {
            if (go == lastPickedUpWeapon) return;
            lastPickedUpWeapon = go;
        }
    }
    if (auto old = loadedWeaponDic.find(id); old != loadedWeaponDic.end() && !old->second.original) {
        Ref<SceneObject> outdated = old->second.weapon;  // its file was saved since
        loadedWeaponDic.erase(old);
        if (!outdated->get_activeSelf()) Scene::Destroy(outdated);
    }
    auto known = loadedWeaponDic.find(id);
    Ref<LevelEditor::ResourcesManager> catalogue = LevelEditor::ResourcesManager::get_Instance();
    if (known != loadedWeaponDic.end() && known->second.weapon) {
        Dissarm();
        SetWeapon(known->second.weapon->GetComponent<Weapon>());
    } else if (Ref<SceneObject> usual = catalogue ? catalogue->GetObjectById(id) : nullptr) {
        Dissarm();
        LoadWeaponCallBack(usual, false);
    } else if (Ref<SceneObject> boss = catalogue ? catalogue->GetBossObjectById(id) : nullptr) {
        if (weapon) DropWeapon(true);
        LoadWeaponCallBack(boss, true);
    } else {
        Log::Warning("枪：ID{0} 不存在或不是有效武器", std::to_string(id));
        if (go) return;  // nobody has it, so it stays where it lies
    }
    m_WeaponIndex = static_cast<uint8_t>(id);
    if (controller->pickUpWeaponCB) controller->pickUpWeaponCB(false);
    pickUpWeaponCB(id);
}

void Fighting::LoadWeaponCallBack(Ref<SceneObject> obj, bool isBossWeapon) {
    Ref<SceneObject> made = Scene::CopyPrepared(obj, weapons, [](SceneObject& copy) {
        copy.SetActive(false);  // it comes to life in the hand
        copy.set_localPosition({});
        copy.set_localRotation({});
        copy.set_localScale(Vector3::one);
    });
    Ref<Weapon> fresh = made->GetComponent<Weapon>();
    if (!isBossWeapon) loadedWeaponDic[fresh->get_WeaponId()] = {made, obj};
    SetWeapon(fresh);
}

void Fighting::SetWeapon(Ref<Weapon> setWeapon) {
    grabHandler->EndGrab();  // from now on its button throws the weapon
    if (weapon) weapon->get_object()->SetActive(false);
    Scene::Destroy(std::exchange(joint1, nullptr));
    Ref<SceneObject> object = setWeapon->get_object();
    weapon = setWeapon;
    weaponBody = object->GetComponent<Rigidbody>();
    VentrelExtension::SetLayerRecursively(object, NumberOf(Layer::HeldWeapons));
    object->set_pose(aimPosition->get_pose());
    object->SetActive(true);
    fullAuto = weapon->fullAuto || weapon->isEnergyBased;
    bulletsLeft = CSCallback::Get().CallPlain<int>("OnSetWeapon", controller->global_id, weapon);
    movementMultiplier = weapon->movementMultiplier;
    // "counter" may still run from the last punch. The new weapon is ready after this short time, during which a player
    // who keeps punching doesn't waste a shot. Values below 0 are a forced pause, after a parried blow for example.
    constexpr float kSecondsUntilReady = 0.4f;
    if (counter >= 0) counter = std::max(counter, weapon->cd - kSecondsUntilReady);
    grabbing.Stop();  // of the weapon before
    grabbing = StartRoutine(GrabWeapon());
}

/// The hand reaches for the weapon, which waits in front of the fighter.
Routine Fighting::GrabWeapon() {
    weapon->BreakFree();
    constexpr float kReach = 0.3f, kStrength = 50000;
    auto way = [this] { return weaponBody->get_object()->get_position() - rightHand->get_object()->get_position(); };
    while (weapon && way().get_magnitude() > kReach) {
        weapon->get_object()->set_pose(aimPosition->get_pose());
        rightHand->AddForce(way() * (kStrength * Time::get_deltaTime()), ForceMode::Acceleration);
        co_await NextFrame{};
    }
    if (!weapon) co_return;
    // The weapon comes the rest of the way: a hand put onto its grip would tear at the arm.
    Vector3 grip = weapon->get_object()->GetChild(0)->get_position();
    weapon->get_object()->set_position(weapon->get_object()->get_position() + rightHand->get_object()->get_position() -
                                       grip);
    joint1 = AttachHand(rightHand, weaponBody);
}

/// The wrist turns freely: the aim alone turns the weapon, and limits would press against it.
Ref<HingeJoint> Fighting::AttachHand(Ref<Rigidbody> startRig, Ref<Rigidbody> endRig) {
    Ref<HingeJoint> joint = startRig->get_object()->AddComponent<HingeJoint>();
    joint->anchor = {};
    joint->connectedBody = endRig;
    return joint;
}

void Fighting::Dissarm() {
    for (const Ref<Weapon>& held : GetComponentsInChildren<Weapon>()) PutAway(*held);
    movementMultiplier = 1;
    weapon = nullptr;
    fullAuto = false;
    Scene::Destroy(std::exchange(joint1, nullptr));
    m_WeaponIndex = kNoWeapon;
    if (controller->pickUpWeaponCB) controller->pickUpWeaponCB(false);
    mRequestedThrow = false;
}

/// Kept for the next time, except those that are made anew each time.
void Fighting::PutAway(Weapon& held) {
    Ref<SceneObject> object = held.get_object();
    object->SetActive(false);
    std::string name = object->get_name();
    std::transform(name.begin(), name.end(), name.begin(), [](unsigned char c) { return std::tolower(c); });
    if (name.find("halloween") != std::string::npos)
        std::erase_if(loadedWeaponDic, [&](const auto& known) { return known.second.weapon == object; });
    bool isKnown = std::any_of(loadedWeaponDic.begin(), loadedWeaponDic.end(),
                               [&](const auto& known) { return known.second.weapon == object; });
    if (!isKnown) Scene::Destroy(object);
}

// --- Attacking

void Fighting::UseWeapon(bool fromNet) {
    counter = 0;
    mJustAttacked = true;
    if (fromNet) return;  // the shots come by themselves
    Ref<Weapon> used = weapon;
    if (used->isGun) {
        Callback<Vector3, Vector3> record(this, "AddNewProjectilePackage", [this](Vector3 position, Vector3 direction) {
            AddNewProjectilePackage(position, direction);
        });
        used->Shoot(record, false, {}, {});
        ++stats->bulletsShot;
    } else {
        Swing();
    }
    if (weapon != used) return;  // a shot may end a weapon's use, and this one didn't count for the next
    --bulletsLeft;
    CSCallback::Get().CallPlain("OnBulletLeftNumChange", controller->global_id, weapon, bulletsLeft);
    if (bulletsLeft >= 1 || weapon != used) return;
    if (used->isGun)
        ThrowWeapon(true);
    else
        StartRoutine(LetGoAfterSwing(used));
}

void Fighting::Swing() {
    if (!weapon || weapon->isGun) return;
    weapon->PlaySound();
    float force = weapon->swingForceMultiplier;
    StartPunch(weaponBody, force * 0.5f, weapon->swingTime, weapon->curve, true);
    StartPunch(torso, force * 0.2f, weapon->swingTime, weapon->curve, true);
}

/// The last swing hits, too.
Routine Fighting::LetGoAfterSwing(Ref<Weapon> used) {
    counter = -used->swingTime - used->cd;
    co_await Seconds{used->swingTime};
    if (weapon == used) ThrowWeapon(true);
}

// --- Letting go

/// In the plane, in front of the fighter.
static Vector3 InPlane(Vector3 v) { return {0, v.y, v.z}; }

static void SetColliderLayer(const SceneObject& object, int layer) {
    for (const Ref<Collider>& collider : object.GetComponentsInChildren<Collider>(true))
        collider->get_object()->set_layer(layer);
}

/// Of a thrown one: a sword turns over, a spear flies straight.
static float SpinOf(const Weapon& thrown, Vector3 aim) { return !thrown.spinWhenThrown ? 0 : aim.z < 0 ? -50 : 50; }

/// A pick-up of this weapon that no longer floats down. It doesn't touch who lets it go.
Ref<SceneObject> Fighting::Hurl(const Ref<Weapon>& thrown, Vector3 position, Vector3 direction, Vector3 velocity,
                                float spin) {
    Ref<SceneObject> copy = thrown->weaponDrop.CopyAt(position, Quaternion::LookRotation(direction));
    if (Ref<ConstantForce> lift = copy->GetComponent<ConstantForce>()) lift->set_enabled(false);
    SetColliderLayer(*copy, get_object()->get_layer());
    Ref<Rigidbody> body = copy->GetComponent<Rigidbody>();
    body->maxAngularVelocity = 100;
    body->drag = 0.3f;
    body->AddForce(velocity, ForceMode::VelocityChange);
    body->AddTorque(Vector3::right * spin, ForceMode::VelocityChange);
    return copy;
}

void Fighting::DropWeapon(bool networkSpawn) {
    if (!weapon) return;
    Vector3 position = InPlane(aimPosition->get_position()) - aimPosition->get_forward() * 0.3f;
    if (!MatchmakingHandler::get_IsNetworkMatch() || !networkSpawn) {
        Vector3 direction = InPlane(get_object()->get_forward());
        Ref<WeaponPickUp> pickUp =
            Hurl(weapon, position, direction, Vector3::up * 10, 50)->GetComponent<WeaponPickUp>();
        pickUp->wasDroppped = true;
        pickUp->sinceDropCounter = 0.3f;
    } else if (controller->get_HasControl()) {
        controller->get_NetworkPlayer()->DropWeapon(m_WeaponIndex, position, InPlane(get_object()->get_forward()));
    }
    Dissarm();
}

bool Fighting::TellsOthers() { return MatchmakingHandler::get_IsNetworkMatch() && controller->get_HasControl(); }

void Fighting::ThrowWeapon(bool justDrop) {
    if (!weapon) return;
    Ref<Weapon> thrown = weapon;
    Vector3 forward = aimPosition->get_forward(), from = InPlane(aimPosition->get_position());
    if (justDrop) {
        Vector3 angles = thrown->get_object()->get_eulerAngles();
        if (TellsOthers())
            controller->get_NetworkPlayer()->ThrowWeapon(true, m_WeaponIndex, from - forward * 0.3f, angles, {},
                                                         controller->global_id);
        DropDebris(thrown, from - forward * 0.3f, {0, angles.y, angles.z});
        Dissarm();
    } else if (TellsOthers()) {
        // It flies when the host has answered.
        if (!std::exchange(mRequestedThrow, true))
            controller->get_NetworkPlayer()->ThrowWeapon(false, m_WeaponIndex, from - forward * 0.5f, InPlane(forward),
                                                         aimingVector, controller->global_id);
        return;
    } else {
        AudioManager::PlayFrom(get_object(), throws);
        Ref<WeaponPickUp> pickUp =
            Hurl(thrown, from - forward * 0.5f, InPlane(forward), aimingVector * 35, SpinOf(*thrown, aimingVector))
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

/// What is left of a weapon that is used up falls through everything, out of the picture.
void Fighting::DropDebris(const Ref<Weapon>& used, Vector3 position, Vector3 angles) {
    Ref<SceneObject> debris = Scene::CopyPrepared(used->get_object(), nullptr, [&](SceneObject& copy) {
        Ref<Weapon> weapon = copy.GetComponent<Weapon>();
        for (const Ref<SceneObject>& part : {weapon->weaponDrop.part, weapon->projectile.part}) Scene::DestroyNow(part);
        Strip<PunchForce>(copy);
        Strip<BodyPart>(copy);
        Strip<AudioSource>(copy);
        Scene::DestroyNow(weapon);
        for (const Ref<Collider>& collider : copy.GetComponentsInChildren<Collider>(true)) collider->set_enabled(false);
        copy.set_pose({position, Quaternion::Euler(angles)});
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

// --- What other devices tell, and hear

void Fighting::NetworkPickUpWeapon(uint8_t weapon_id) {
    if (weapon_id == m_WeaponIndex) return;
    if (weapon_id == kNoWeapon)
        Dissarm();
    else
        PickUpWeapon(weapon_id);
}

void Fighting::NetworkThrowWeapon(bool justDrop, uint8_t weaponIndex, Vector3 position, Vector3 rotation,
                                  Vector3 aimVector, uint16_t spawnIndex, uint16_t syncIndex) {
    if (!loadedWeaponDic.contains(weaponIndex))
        NetworkPickUpWeapon(weaponIndex);  // it was in the hand for a moment only
    auto known = loadedWeaponDic.find(weaponIndex);
    Ref<Weapon> thrown = known != loadedWeaponDic.end() ? known->second.weapon->GetComponent<Weapon>() : nullptr;
    if (justDrop) {
        if (thrown) DropDebris(thrown, position, rotation);
        Dissarm();
        return;
    }
    AudioManager::PlayFrom(get_object(), throws);
    if (thrown) {
        Ref<WeaponPickUp> pickUp =
            Hurl(thrown, position, rotation, aimVector * throwWeaponSpeedMultiplier, SpinOf(*thrown, aimVector))
                ->GetComponent<WeaponPickUp>();
        MultiplayerManager::get_Instance()->OnWeaponSpawned(pickUp, spawnIndex, syncIndex, true);
        pickUp->Throw(controller);
        pickUp->cantBePickledUpFor = 0.5f;
    }
    Dissarm();
    SwingThrowingArm();
}

constexpr float kPackageScale = 10000;

void Fighting::AddNewProjectilePackage(Vector3 position, Vector3 rotation) {
    if (!controller->get_HasControl()) return;
    mProjectilePackages.push_back(
        {Vector2(position.y, position.z) * kPackageScale, Vector2(rotation.y, rotation.z) * kPackageScale});
}

std::vector<ProjectilePackageStruct> Fighting::GetProjectilePackages() {
    return std::exchange(mProjectilePackages, {});
}

void Fighting::FirePackages(const std::vector<ProjectilePackageStruct>& packages, uint8_t weaponType) {
    if (!packages.empty()) StartRoutine(Fire(packages, weaponType));
}

/// One in a frame, in units of the world.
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

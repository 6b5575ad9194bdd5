/*
 * Runs a weapon outside a fighter's hand: it hovers over the ground, is pulled back to its place
 * if it is unending, and hurts a fighter it is thrown at. Update counts the timers and ends the
 * dropped and thrown states when time runs out or the weapon gets slow, while ContactBegin ends a
 * throw at an impact. Both then put the colliders back on the layer for loose weapons. Smaller
 * components set the material and the upward force of a pick-up.
 */
#include "game/arena/weapons/WeaponPickUp.h"

#include "engine/console/Log.h"
#include "engine/physics/ConstantForce.h"
#include "engine/physics/Physics.h"
#include "engine/render/Visual.h"
#include "game/arena/Damage.h"
#include "game/arena/movers/Mover.h"
#include "game/arena/shots/BlackHole.h"
#include "game/arena/shots/ShotDirection.h"
#include "game/arena/shots/ThrownWeapon.h"
#include "game/arena/weapons/Weapon.h"
#include "game/fighter/body/BodyMarkers.h"
#include "game/fighter/body/BodyPart.h"
#include "game/fighter/core/Controller.h"
#include "game/framework/util/Layer.h"
#include "game/framework/util/SceneMarkers.h"
#include "game/match/flow/GameManager.h"
#include "game/netplay/MatchmakingHandler.h"
#include "game/netplay/MultiplayerManager.h"
#include "game/presentation/camera/ScreenshakeHandler.h"
#include "game/presentation/sound/AudioManager.h"
#include "game/presentation/sound/MusicHandler.h"

namespace brawl {

using engine::ForceMode;

void WeaponPickUp::Created() { InitGroundWeapon(); }

void WeaponPickUp::InitGroundWeapon() {
    startPos = get_object()->get_localPosition();
    Vector3 position = get_object()->get_position();
    if (get_IsGroundWeapon()) {
        // Only y and z are kept, so the x of this vector is the height and its y is the position
        // along z.
        m_StartPos = {position.y, position.z};
        if (MatchmakingHandler::get_IsNetworkMatch()) {
            engine::Log::Info("{}是场景里提前放置的武器", get_object()->get_name());
            MultiplayerManager::get_Instance()->AddPreSpawnedWeapon(m_StartPos, this);
        }
    }
    if (!unEnding) return;
    // A weapon that can be used any number of times must not vanish after a while, so its timed
    // removal is switched off.
    if (Ref<RemoveAfterSeconds> removal = GetComponent<RemoveAfterSeconds>()) removal->set_enabled(false);
}

void WeaponPickUp::Start() {
    rig = GetComponent<Rigidbody>();
    // Destroyed compares this map with the current one to find out whether the weapon disappeared
    // during play or together with its map.
    if (Ref<GameManager> match = GameManager::get_Instance()) currentMapInfo = match->currentMapInfo;
    InsertIntoBlackHole();
}

void WeaponPickUp::InsertIntoBlackHole() {
    for (const Ref<BlackHole>& hole : Scene::FindAll<BlackHole>()) hole->AddRunTimeWeapon(rig);
}

void WeaponPickUp::Update() {
    if (!rig) return;
    float dt = Time::get_deltaTime();
    // Works like a spring: the pull grows with the distance from the start. At 60 frames per
    // second, a weapon 1 unit away is accelerated by 5000 / 60, about 83.
    if (unEnding) rig->AddForce((startPos - get_object()->get_localPosition()) * (dt * 5000), ForceMode::Acceleration);
    // The wait for the pick-up stands still while the weapon is thrown or still passes through the
    // fighter who dropped it.
    if (!wasDroppped && !canDealDamage && !isThrown) cantBePickledUpFor -= dt;
    sinceDropCounter -= dt;
    sinceThrow += dt;
    if (sinceDropCounter < 0 && wasDroppped) {
        EnableCollidersForThrower();
        wasDroppped = false;
    }
    // A thrown weapon that has slowed down below 10 does no more damage, even if it has not
    // touched anything.
    if (canDealDamage && rig->get_velocity().get_magnitude() < 10) {
        EnableCollidersForThrower();
        canDealDamage = false;
    }
    if (counter > 0.3f && !activeColliders) {
        for (const Ref<Collider>& collider : GetComponentsInChildren<Collider>(true)) collider->set_enabled(true);
        activeColliders = true;
    }
    counter += dt;
    flyUpAfter -= dt;
    ApplyHoverForce();
}

void WeaponPickUp::ApplyHoverForce() {
    // The ray is longer than the range of the lift, so a bouncing weapon between 1 and 1.5 units
    // above a platform is still carried along by it.
    constexpr float kMaxDistance = 1, kMinDistance = 0.05f;
    constexpr float kMaxBounceHeight = 1.5f;  // weapons bounce up to 1.3 units above the ground
    constexpr int kGround = AllLayersExcept(
        {Layer::Player1, Layer::Player2, Layer::Player3, Layer::Player4, Layer::Horde, Layer::Attachment});
    engine::Hit ground;
    Vector3 position = get_object()->get_position();
    if (!engine::Physics::Raycast(position, Vector3::down, ground, kMaxBounceHeight, kGround) ||
        ground.rigidbody == rig)
        return;
    Ref<Mover> platform = ground.rigidbody ? ground.rigidbody->GetComponent<Mover>() : nullptr;
    if (platform && !canDealDamage) platform->AddRider(rig, ground.point);  // thrown weapons only fly past it
    if (ground.distance > kMaxDistance) return;
    // The lift is inversely proportional to the distance. At 60 frames per second and with an
    // upForce of 10, it is 10 at 1 unit and 20 at 0.5 units. The minimum distance limits it to 200
    // and prevents a division by 0.
    float lift = Time::get_deltaTime() * 60 * upForce / std::max(ground.distance, kMinDistance);
    rig->AddForce(Vector3::up * lift, ForceMode::Acceleration);
}

void WeaponPickUp::Throw(Ref<Controller> thrower) {
    isThrown = canDealDamage = true;
    damager = thrower;
    sinceThrow += Time::get_deltaTime();
    Ref<ThrownWeapon> thrownWeapon = GetComponent<ThrownWeapon>();
    if (!thrownWeapon) return;
    thrownWeapon->SetOwner(thrower, thrower->fighting->weapon);
    thrownWeapon->mask = GetHittableLayers(*thrower->get_object());
    // Enabled last, so that the component already has its owner and its mask when it starts to
    // work.
    thrownWeapon->set_enabled(true);
}

void WeaponPickUp::EnableCollidersForThrower() {
    for (const Ref<Collider>& collider : GetComponentsInChildren<Collider>(true))
        collider->get_object()->set_layer(GetLayerNumber(Layer::LooseWeapons));
}

void WeaponPickUp::ContactBegin(const Contact& contact) {
    constexpr float kMinSpeed = 20;
    bool isGround = !contact.rigidbody;
    // The ground ends a throw at any speed, but a body only above 20. After a slower touch the
    // weapon can still do damage until Update finds it slower than 10.
    if (canDealDamage && (isGround || contact.relativeVelocity.get_magnitude() > kMinSpeed)) {
        bool isThrower = !isGround && damager && contact.rigidbody->get_object()->get_root() == damager->get_object();
        // Without this exception, the weapon could hit the thrower's own hand or arm on its way
        // out. Returning here also leaves isThrown set, so the throw simply continues.
        if (isThrower && sinceThrow < 0.2f) return;
        if (!isGround) DamageHitFighter(contact);
        canDealDamage = false;
        EnableCollidersForThrower();
    }
    if (isThrown) {
        EnableCollidersForThrower();
        // The last argument grows with the speed of the impact: 10 gives 0.5, and everything from
        // 20 upwards gives 1.
        AudioManager::PlayFrom(get_object(), hitClips, Clamp01(contact.relativeVelocity.get_magnitude() / kMinSpeed));
    }
    isThrown = false;
    ScreenshakeHandler::Shake(contact.relativeVelocity * (-0.1f / 20));
}

void WeaponPickUp::DamageHitFighter(const Contact& contact) {
    Ref<BodyPart> part = contact.rigidbody->GetComponent<BodyPart>();
    if (!part || !damager) return;
    Vector3 velocity = -contact.relativeVelocity;
    DamageInfo damageInfo{.damage = damage,
                          .damager = damager,
                          .cause = RecordAttack::throwWeapon,
                          .position = get_object()->get_position(),
                          .direction = velocity,
                          .type = DamageType::Thrown};
    Ref<SceneObject> victim = contact.rigidbody->get_object()->get_root();
    DealDamage(part, damageInfo);
    if (part->isGun)  // a hit on the weapon in the victim's hand also hits the victim
        if (Ref<BodyPart> torso = FindOn<BodyPart, Torso>(victim)) DealDamage(torso, damageInfo);
    // Use impulses, because small changes of speed are rounded to 0 in network messages.
    auto pushBody = [&](const Ref<Rigidbody>& body, float speed) {
        // Multiplying by the mass makes the change of speed the same for light and heavy bodies:
        // with a mass of 2 and a speed of 50, the impulse is 100, which again gives 50.
        if (body) PushOnAllDevices(body, velocity.get_normalized() * (speed * body->mass), ForceMode::Impulse, damager);
    };
    pushBody(contact.rigidbody, 50);
    pushBody(FindOn<Rigidbody, Torso>(victim), 80);
}

void WeaponPickUp::Destroyed() {
    Ref<GameManager> match = GameManager::get_Instance();
    if (!match || currentMapInfo != match->currentMapInfo) return;  // destroyed together with its map
    if (soundEffect) AudioManager::PlayFrom(get_object(), {soundEffect}, 0.6f);
    Ref<MusicHandler> music = MusicHandler::get_Instance();
    if (music && sendTheMovementAbility != -1 && specialMusic) music->PlaySpecialSong(specialMusic, 0, 1);
}

// Update subtracts time from flyUpAfter in each frame, but infinity stays infinity, so the mark of
// a map weapon is not lost.
bool WeaponPickUp::get_IsGroundWeapon() { return std::isinf(flyUpAfter); }
Vector2 WeaponPickUp::get_StartPos() { return m_StartPos; }
uint16_t WeaponPickUp::get_NetworkSpawnIndex() { return mNetworkSpawnIndex; }
void WeaponPickUp::InitNetwork(uint16_t index) { mNetworkSpawnIndex = index; }
double WeaponPickUp::get_CurrentDeadTime() { return mCurrentDeadTime; }
// Stores a point in time and not a duration: a call with 5 at game time 100 gives 105. A later
// call replaces the earlier one, even if it ends sooner.
void WeaponPickUp::DelayBy(float seconds) { mCurrentDeadTime = Time::get_time() + seconds; }

// --- Other components of weapon pick-ups

void GhostGun::Start() {
    // The normal materials must be collected before Update replaces them, otherwise there would be
    // nothing to go back to.
    for (const Ref<engine::Visual>& rend : GetComponentsInChildren<engine::Visual>())
        rends.emplace_back(rend, on ? on : rend->sharedMaterial);
    pickup = GetComponent<WeaponPickUp>();
}

void GhostGun::Update() {
    bool isAvailable = pickup && pickup->cantBePickledUpFor <= 0;
    // Materials are set only when the state changes. Because isOn starts as true, a pick-up that
    // still has to wait gets the other material in the first Update.
    if (isAvailable == isOn) return;
    isOn = isAvailable;
    for (const auto& [rend, normalMaterial] : rends)
        if (rend) rend->set_material(isAvailable ? normalMaterial : off);
}

void HelpUp::Start() {
    rig = GetComponent<Rigidbody>();
    force = GetComponent<ConstantForce>();
    // Update overwrites the force, so the original value is kept here. Otherwise the factor of
    // 0.75 would be applied again and again.
    if (force) forceAmount = force->force.y;
}

void HelpUp::Update() {
    if (rig && force) force->force = {0, rig->get_velocity().y > 0 ? forceAmount : forceAmount * 0.75f, 0};
}

void InitWeaponPickUpOnAwake::Created() {
    if (Ref<WeaponPickUp> pickUp = GetComponentInChildren<WeaponPickUp>(true)) pickUp->InitGroundWeapon();
}

}  // namespace brawl

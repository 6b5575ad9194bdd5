/*
 * Handles weapons that leave a fighter's hand, and items that can be collected. ThrownWeapon
 * searches its path with rays until Stick handles a hit: the weapon is caught, breaks, or remains
 * on an anchor that LateUpdate then follows. If it sticks in ground, its colliders and its pickup
 * are switched on again. IsBeingThrown instead waits for a physical contact and ends with the
 * first one that counts. ItemPickUp reports its contacts with fighters to a callback, and can
 * float to a target by itself.
 */
#include "game/arena/shots/ThrownWeapon.h"

#include "engine/physics/Joint.h"
#include "engine/physics/Physics.h"
#include "game/arena/Damage.h"
#include "game/arena/movers/Mover.h"
#include "game/arena/props/DestructiblePiece.h"
#include "game/arena/shots/BlackHole.h"
#include "game/arena/weapons/Blink.h"
#include "game/arena/weapons/Weapon.h"
#include "game/arena/weapons/WeaponPickUp.h"
#include "game/fighter/body/BodyPart.h"
#include "game/fighter/combat/BlockHandler.h"
#include "game/fighter/combat/Fighting.h"
#include "game/fighter/core/CharacterInformation.h"
#include "game/fighter/core/CharacterStats.h"
#include "game/fighter/core/Controller.h"
#include "game/framework/util/Layer.h"
#include "game/framework/util/SceneMarkers.h"
#include "game/netplay/props/NetworkSyncableObject.h"
#include "game/presentation/camera/ScreenshakeHandler.h"
#include "game/presentation/sound/AudioManager.h"

namespace brawl {

using engine::ForceMode;
using engine::Hit;

// --- ThrownWeapon

void ThrownWeapon::Enabled() {
    // During the flight, only the ray in LateUpdate finds hits, and nobody can pick up the weapon.
    // StickInGround reverses both.
    for (const Ref<Collider>& collider : GetComponentsInChildren<Collider>(true)) collider->set_enabled(false);
    if (Ref<WeaponPickUp> pickUp = GetComponent<WeaponPickUp>()) pickUp->set_enabled(false);
}

void ThrownWeapon::Start() {
    rig = GetComponent<Rigidbody>();
    blink = GetComponent<Blink>();
    // The weapon appears in front of the thrower. Begin the search for hits at the torso, because a wall may be between
    // the torso and the weapon.
    Ref<SceneObject> torso = damager ? damager->get_Torso() : nullptr;
    lastPos = (torso ? torso : get_object())->get_position();
    if (speed != 0) rig->set_velocity(get_object()->get_forward() * speed);
}

void ThrownWeapon::LateUpdate() {
    SceneObject& self = *get_object();
    Vector3 position = self.get_position();
    if (!done) {
        if (position.x != 0) self.set_position({0, position.y, position.z});
        // The ray begins at the previous position and is twice as long as the path. After a move
        // of 1 unit, it also covers the next unit ahead, so the weapon reacts before it is inside
        // of a wall.
        Vector3 path = position - std::exchange(lastPos, position);
        Hit hit;
        if (path != Vector3::zero &&
            engine::Physics::Raycast(position - path, path, hit, 2 * path.get_magnitude(), mask))
            Stick(hit);
    } else {
        FollowHitObject();
    }
}

void ThrownWeapon::FollowHitObject() {
    // The ground can disappear, for example if it is a ghost platform.
    bool isGroundGone = hasCollision && (!ground || !ground->get_isActiveAndEnabled());
    // The anchor is a child of what was hit, so the weapon disappears together with that object,
    // or when it is switched off.
    if (!stickObject || !stickObject->get_activeInHierarchy() || isGroundGone) return Scene::Destroy(get_object());
    // Ground without a body doesn't move, so the pose from StickInGround remains valid.
    if (hasCollision && !ground->get_rigidbody()) return;
    // A weapon in a fighter or a crate is shifted by 1 along the x axis. One in the ground must
    // stay in the plane, where fighters can reach it.
    Vector3 depth = hasCollision ? Vector3() : Vector3::right;
    get_object()->set_pose({stickObject->get_position() + depth, stickObject->get_rotation()});
}

/// Returns whether the weapon has hit ground, from which it can be pulled out. This includes moving platforms, and
/// objects that turn on a joint, such as a seesaw. On some devices of an online match, synchronized objects such as
/// crates have a Mover, too.
static bool IsGround(const Hit& hit) {
    const Ref<Rigidbody>& body = hit.rigidbody;
    // Something without a body is fixed scenery, and this comes before the check for dangerous
    // objects.
    if (!body) return true;
    bool isDangerous = hit.collider->get_object()->get_tag() != "Untagged";  // for example lava or a saw
    if (isDangerous || body->GetComponent<BodyPart>() || body->GetComponent<DestructiblePiece>()) return false;
    return body->GetComponent<engine::Joint>() ||
           (body->GetComponent<Mover>() && !body->GetComponent<NetworkSyncableObject>());
}

void ThrownWeapon::Stick(const Hit& hit) {
    // Read once at the beginning, because the anchor, the damage, the push and the screen shake
    // all depend on the speed at the moment of the hit.
    Vector3 velocity = rig->get_velocity();
    if (blink && damager) {
        get_object()->set_position(hit.point - velocity.get_normalized() * 0.1f);  // not inside of what was hit
        blink->Go(damager);
        Scene::Destroy(get_object());
    }
    if (pierce) {
        stickObject = Scene::New("anchor");
        // Tilts the weapon randomly, so that several weapons don't stick at exactly the same
        // angle. The next line drops the x part again.
        Vector3 direction = velocity.get_normalized() + Random::GetPointInUnitSphere() * 0.3f;
        stickObject->set_rotation(Quaternion::LookRotation({0, direction.y, direction.z}));
        // Moves the anchor back along the weapon: with a length of 1, it is 1.2 units before the
        // hit point, so most of the weapon remains visible.
        stickObject->set_position(hit.point - stickObject->get_forward() * (length + 0.2f));
        stickObject->set_parent(hit.collider->get_object());
    }
    // A caught weapon is already being destroyed, so it must not get stuck, make a sound or leave
    // debris. Destroyed then removes the anchor that was created above.
    if (hit.rigidbody && DamageBodyOrGetCaught(hit, velocity)) return;
    if (IsGround(hit)) {
        // Must be set before the call, because StickInGround checks whether the ground has a body.
        ground = hit.collider;
        StickInGround();
    }
    if (Ref<WeaponPickUp> pickUp = GetComponent<WeaponPickUp>()) AudioManager::PlayFrom(get_object(), pickUp->hitClips);
    ScreenshakeHandler::Shake(velocity.get_normalized() * 0.3f);
    // Physics must not move the weapon any more. From now on, "done" makes LateUpdate follow the
    // anchor instead of searching for hits.
    rig->isKinematic = true;
    done = true;
    // Only weapons that pierce stay in the scene. The others are replaced by their debris, if they
    // have any.
    if (pierce) return;
    if (debris) debris.CopyAt(hit.point, Quaternion::Euler({0, 90, 0}));
    Scene::Destroy(get_object());
}

/// Lets fighters pick up the weapon after it got stuck in the ground or a wall. If the ground can't move, fighters can
/// also stand on the weapon.
void ThrownWeapon::StickInGround() {
    // Tells FollowHitObject to watch the ground, and to keep the weapon in the plane.
    hasCollision = true;
    if (stickObject) get_object()->set_pose(stickObject->get_pose());
    for (const Ref<Collider>& collider : GetComponentsInChildren<Collider>(true)) {
        collider->get_object()->set_layer(GetLayerNumber(Layer::StuckBlades));
        collider->set_enabled(true);
        collider->solid = !ground->get_rigidbody();  // a solid weapon would hold a seesaw in its place
    }
    if (Ref<WeaponPickUp> pickUp = GetComponent<WeaponPickUp>()) {
        // Cleared before the pickup is switched on, so that the weapon begins its rest as a
        // harmless item.
        pickUp->isThrown = pickUp->canDealDamage = false;
        pickUp->set_enabled(true);
    }
}

/// Damages and pushes the body that was hit. Returns true if the fighter has caught the weapon instead.
bool ThrownWeapon::DamageBodyOrGetCaught(const Hit& hit, Vector3 velocity) {
    constexpr float kForce = 55;
    if (Ref<DestructiblePiece> piece = hit.rigidbody->GetComponent<DestructiblePiece>()) {
        piece->damager = damager;
        piece->Collide(get_object()->get_forward() * kForce, 1, false);
    }
    if (Ref<BodyPart> bodyPart = hit.rigidbody->GetComponent<BodyPart>()) {
        // Comes before the damage, so a catch costs no health and causes no push.
        if (TryLetFighterCatch(*bodyPart->get_object()->get_root(), velocity)) return true;
        get_object()->AddComponent<RemoveOnLevelChange>();
        DealDamage(bodyPart, {.damage = damage,
                              .damager = damager,
                              .cause = RecordAttack::throwWeapon,
                              .position = hit.point,
                              .direction = velocity,
                              .type = DamageType::Thrown});
        if (damager) ++damager->GetComponent<CharacterStats>()->weaponsThrown;
    }
    // Pushes every body, not only fighters, and depends on the speed: 30 units/s give an impulse
    // of 3000.
    PushOnAllDevices(hit.rigidbody, velocity * 100, ForceMode::Impulse, damager);
    return false;
}

bool ThrownWeapon::TryLetFighterCatch(const SceneObject& fighter, Vector3 velocity) {
    Ref<BlockHandler> block = fighter.GetComponent<BlockHandler>();
    // Unlike the reflection of a projectile, a catch doesn't depend on how long the fighter has
    // been blocking.
    if (!block || !block->BlocksHit(velocity)) return false;
    block->EndBlock();
    fighter.GetComponent<Fighting>()->PickUpWeapon(weaponID);
    Scene::Destroy(get_object());
    return true;
}

// The anchor belongs to the object that was hit, so it would otherwise remain there after the
// weapon is gone.
void ThrownWeapon::Destroyed() { Scene::Destroy(stickObject); }

// --- IsBeingThrown

void IsBeingThrown::ContactBegin(const Contact& contact) {
    Ref<SceneObject> other = contact.collider->get_object(), fighter = other->get_root();
    // Weapons that hover in the way don't end the throw.
    bool isWeapon = contact.rigidbody && contact.rigidbody->GetComponent<WeaponPickUp>();
    // The thrower is compared with the root of what was touched, so none of the thrower's body
    // parts ends the throw.
    if (done || isWeapon || IsDebris(*other) || (owner && fighter == owner->get_object())) return;
    done = true;
    Vector3 velocity = -contact.relativeVelocity;
    Ref<BodyPart> bodyPart = contact.rigidbody ? contact.rigidbody->GetComponent<BodyPart>() : nullptr;
    if (bodyPart) {
        DealDamage(bodyPart, {.damage = 36,
                              .damager = owner,
                              .cause = RecordAttack::throwWeapon,
                              .position = get_object()->get_position(),
                              .direction = velocity,
                              .type = DamageType::Thrown});
        // Only the direction of the impact matters here, so a slow throw pushes as hard as a fast
        // one.
        PushOnAllDevices(contact.rigidbody, velocity.get_normalized() * 3000, ForceMode::Impulse, owner);
        if (Ref<CharacterInformation> info = fighter->GetComponent<CharacterInformation>()) info->sinceFallen = -0.5f;
    }
    ScreenshakeHandler::Shake(velocity.get_normalized() * 0.4f);
    // Removes only this component. The weapon itself remains in the scene.
    Scene::Destroy(this);
}

// --- ItemPickUp

void ItemPickUp::Created() { rig = GetComponent<Rigidbody>(); }
void ItemPickUp::Start() { InsertIntoBlackHole(); }

void ItemPickUp::InsertIntoBlackHole() {
    // Reaches only the black holes that exist at this moment, so a later one needs another call.
    for (const Ref<BlackHole>& hole : Scene::FindAll<BlackHole>()) hole->AddRunTimeWeapon(rig);
}

// As an acceleration, the push has the same effect on light and heavy items.
void ItemPickUp::AddForce(Vector3 push) { engine::AddForce(rig, push, ForceMode::Acceleration); }

void ItemPickUp::Update() {
    if (!rig) return;
    float dt = Time::get_deltaTime();
    // This one counts down to the next permitted contact, while "sinceDrop" counts up from the
    // drop.
    sinceCollided -= dt;
    sinceDrop += dt;
    // An item with a target first falls freely for "maxDrop" seconds, then rises for "maxPickup"
    // seconds, and then flies to the target.
    if (autoPickupTarget && sinceDrop >= maxDrop) {
        if (sincePickup < maxPickup) {
            sincePickup += dt;
            AddForce(Vector3::up * (dt * upForce));
        } else {
            // The distance isn't normalized, so the pull is twice as strong at twice the distance
            // and weakens as the item arrives.
            AddForce((autoPickupTarget->get_position() - get_object()->get_position()) * (dt * force));
        }
    }
    onUpdate();
}

void ItemPickUp::ContactBegin(const Contact& contact) {
    if (sinceCollided > 0 || !contact.rigidbody || !contact.rigidbody->GetComponent<BodyPart>()) return;
    Ref<Controller> fighter = contact.rigidbody->get_object()->get_root()->GetComponent<Controller>();
    if (fighter && collisionEnterCB) collisionEnterCB(fighter);
    // For the next 0.3 seconds, contacts with any fighter are ignored, so that several body parts
    // touching the item don't each trigger the callback.
    sinceCollided = 0.3f;
}

}  // namespace brawl

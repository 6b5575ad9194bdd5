#include "game/fighter/core/CheckForGroundCollision.h"

#include <algorithm>

#include "engine/physics/Collider.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/render/ParticleSystem.h"
#include "game/fighter/body/BodyMarkers.h"
#include "game/fighter/body/HealthHandler.h"
#include "game/fighter/core/CharacterInformation.h"
#include "game/fighter/core/CharacterStats.h"
#include "game/fighter/core/Controller.h"
#include "game/framework/lua/ISceneManager.h"
#include "game/framework/util/Layer.h"
#include "game/netplay/MatchmakingHandler.h"
#include "game/netplay/fighters/NetworkPlayer.h"
#include "game/presentation/camera/ScreenshakeHandler.h"

namespace brawl {

// Maximum slope in degrees: for fixed ground, for ground that can move (such as a crate), and for walls.
constexpr float kMaxGroundAngle = 75, kMaxLooseGroundAngle = 45, kMaxWallAngle = 95;

namespace {

/// Returns whether this is ground that fighters can't lift. Joints hold most objects in their place, for example
/// bridges, but not the body of a snake. "body" is empty for static ground.
bool IsFirm(const Ref<Rigidbody>& body) {
    return !body || body->isKinematic || (body->GetComponent<engine::Joint>() && !body->GetComponent<Walkable>());
}

/// Returns whether an object is firm ground, or lies on firm ground, directly or on top of other objects. Fighters and
/// their weapons don't count. The parts of snakes don't support each other. Instead, the search reaches deeper below
/// them, so that it finds the ground under several snakes.
bool IsSupported(const Ref<Rigidbody>& body) {
    if (IsFirm(body)) return true;
    constexpr int kFighters = GetLayerMask({Layer::Player1, Layer::Player2, Layer::Player3, Layer::Player4,
                                            Layer::Horde, Layer::Attachment, Layer::HeldWeapons});
    std::vector<Ref<Rigidbody>> pile{body};
    for (size_t i = 0; i < pile.size(); ++i) {
        const bool isSnake = bool(pile[i]->GetComponent<Walkable>());
        const float searchDepth = isSnake ? 0.6f : 0.3f;
        for (const Ref<Collider>& collider : pile[i]->GetComponentsInChildren<Collider>()) {
            engine::Bounds bounds = collider->get_bounds();
            Vector3 center = bounds.center + Vector3::down * (searchDepth / 2);
            Vector3 halfSize = bounds.size * 0.5f + Vector3::up * (searchDepth / 2);
            for (const engine::Hit& hit : engine::Physics::OverlapBox(center, halfSize, 0, ~kFighters)) {
                if (IsFirm(hit.rigidbody)) return true;
                const bool isKnown = std::ranges::find(pile, hit.rigidbody) != pile.end();
                if (!isKnown && !(isSnake && hit.rigidbody->GetComponent<Walkable>())) pile.push_back(hit.rigidbody);
            }
        }
    }
    return false;
}

}  // namespace

void CheckForGroundCollision::Start() {
    Ref<SceneObject> root = get_object()->get_root();
    health = root->GetComponent<HealthHandler>();
    controller = root->GetComponent<Controller>();
    info = root->GetComponent<CharacterInformation>();
    part = FindOn<ParticleSystem, FallOutPart>(root);
    isVitalPart = GetComponent<Torso>() || GetComponent<Head>() || GetComponent<LeftLeg>() || GetComponent<RightLeg>();
}

void CheckForGroundCollision::Update() {
    if (!Time::get_frameHasFixedStep()) return;  // frames without a fixed step, as in slow motion, report no contacts
    if (!JustSwitched) isGrounded = false;
    JustSwitched = false;
}

void CheckForGroundCollision::ContactBegin(const Contact& contact) { Collide(contact); }
void CheckForGroundCollision::ContactStay(const Contact& contact) { Collide(contact); }

void CheckForGroundCollision::Collide(const Contact& contact) {
    if (!contact.hasPoint || !contact.collider || !info) return;
    if (controller->IsLocalFighter()) ApplyHazardDamage(contact);
    if (!CanStandOn(*contact.collider->get_object())) return;
    float slope = Angle(Vector3::up, contact.normal);
    if (slope <= kMaxGroundAngle) {
        if (!IsStableGround(contact)) return;
        collisionPosition = contact.point;
        JustSwitched = isGrounded = true;
    } else if (slope <= kMaxWallAngle && IsSupported(contact.rigidbody)) {
        info->sinceWall = 0;
        info->wallNormal = contact.normal;
    }
}

bool CheckForGroundCollision::CanStandOn(const SceneObject& touchedObject) {
    Ref<SceneObject> root = touchedObject.get_root();
    if (root == get_object()->get_root()) return false;
    if (root->GetComponent<Controller>() && !touchedObject.GetComponent<Walkable>()) return false;
    return !IsDebris(touchedObject);
}

/// Returns whether a fighter can stand on the object that it touches. If the object can move, it must be below the
/// fighter's torso and lie on firm ground. Otherwise, two fighters with a crate between them could both push themselves
/// up from the crate and rise into the air.
bool CheckForGroundCollision::IsStableGround(const Contact& contact) {
    const Ref<Rigidbody>& body = contact.rigidbody;
    if (IsFirm(body)) return true;
    bool isBelow = !info->mainRig || contact.point.y < info->mainRig->get_object()->get_position().y;
    return isBelow && Angle(Vector3::up, contact.normal) <= kMaxLooseGroundAngle && IsSupported(body);
}

void CheckForGroundCollision::ApplyHazardDamage(const Contact& contact) {
    const SceneObject& hazard = *contact.collider->get_object();
    const std::string& tag = hazard.get_tag();
    auto recordAttack = [&](const char* cause, bool isFixedAttack) {
        Corvale::ISceneManager::Get().RecordAttack(CommonDefinition::NoneWeaponId, cause, isFixedAttack, get_name());
    };
    if (tag == "Lava" || tag == "Spike") {
        recordAttack(tag == "Lava" ? RecordAttack::lava : RecordAttack::spike, false);
        health->DealLavaDamage(contact.normal);
        return;
    }
    if ((tag != "Kill" && tag != "DropKill") || info->isDead) return;
    bool isEdge = hazard.get_name() == "Death";
    float healthBefore = health->health;
    if (isVitalPart || isEdge) {
        recordAttack(tag == "Kill" ? RecordAttack::kill : RecordAttack::dropKill, true);
        health->TakeDamage(500, nullptr, DamageType::Other, false);
    }
    if (healthBefore <= 0 || health->health > 0) return;
    ScreenshakeHandler::Shake((-get_object()->get_position()).get_normalized());
    if (isEdge) FallOut(contact);
}

void CheckForGroundCollision::FallOut(const Contact& contact) {
    if (part) {
        part->get_object()->set_pose({contact.point, Quaternion::LookRotation(contact.normal)});
        part->Play();
    }
    if (MatchmakingHandler::get_IsNetworkMatch())
        controller->get_NetworkPlayer()->FallOut(Quaternion::LookRotation(contact.normal), contact.point);
    controller->OnFallOut();
    health->FallOut();
    ++get_object()->get_root()->GetComponent<CharacterStats>()->falls;
}

}  // namespace brawl

/*
 * Applies hits to fighters and pushes to bodies. Both damage functions report the attack to the
 * scene manager before they pass the damage on. A push is separate from damage, and its path
 * depends on whether the body belongs to a fighter, a prop or neither.
 */
#include "game/arena/Damage.h"

#include "game/fighter/body/BodyPart.h"
#include "game/fighter/core/Controller.h"
#include "game/netplay/MatchmakingHandler.h"
#include "game/netplay/MultiplayerManager.h"
#include "game/netplay/fighters/NetworkPlayer.h"
#include "game/netplay/props/NetworkShot.h"
#include "game/netplay/props/NetworkSyncableObject.h"
#include "game/netplay/props/RigidBodyIndexHolder.h"

namespace brawl {

void DealDamage(const Ref<BodyPart>& bodyPart, const DamageInfo& hit) {
    // Without a direction, the scripts get an empty name for the body part, and the position and
    // type of the hit aren't used.
    bool hasDirection = hit.direction != Vector3::zero;
    Corvale::ISceneManager::Get().RecordAttack(hit.weapon, hit.cause, hit.isFixed,
                                               hasDirection ? bodyPart->get_object()->get_name() : "");
    if (hasDirection)
        bodyPart->TakeDamageWithParticle(hit.damage, hit.position, hit.direction, hit.damager, hit.type);
    else
        bodyPart->TakeDamage(hit.damage, hit.damager);
}

void DealDamage(const Ref<HealthHandler>& fighter, const DamageInfo& hit) {
    // Comes first, so that a hit that isn't applied on this device isn't recorded either.
    if (!fighter->ShouldApplyDamageLocally(hit.damager, hit.type)) return;
    Corvale::ISceneManager::Get().RecordAttack(hit.weapon, hit.cause, hit.isFixed, "");
    fighter->TakeDamage(hit.damage, hit.damager, hit.type, false);
}

void PushOnAllDevices(const Ref<Rigidbody>& body, Vector3 force, engine::ForceMode mode,
                      const Ref<Controller>& attacker) {
    if (!body || (attacker && !attacker->IsLocalFighter())) return;
    // Stands outside the check for a network match, so it also happens in local ones.
    if (Ref<NetworkShot> shot = body->GetComponent<NetworkShot>()) shot->TakeControl();
    Ref<RigidBodyIndexHolder> bodyIndex = body->GetComponent<RigidBodyIndexHolder>();
    if (MatchmakingHandler::get_IsNetworkMatch() && bodyIndex) {
        Ref<SceneObject> root = body->get_object()->get_root();
        // A fighter is recognized at the root of the hierarchy, because the pushed body can be one
        // of its limbs.
        if (Ref<NetworkPlayer> fighter = root->GetComponent<NetworkPlayer>()) {
            fighter->SendAddedForce(bodyIndex->get_Index(), force, static_cast<int>(mode));
            // AddForce below still runs for a fighter that another device controls.
            if (!fighter->get_HasLocalControl()) fighter->DelaySyncingBy(1);
        } else if (auto prop = body->GetComponentInParent<NetworkSyncableObject>();
                   prop && !MultiplayerManager::get_IsServer()) {
            // Returns without AddForce, so the prop isn't pushed here. On the host, the condition
            // is false, and the prop is pushed directly.
            return prop->ForceAdded(bodyIndex->get_Index(), force, static_cast<int>(mode));
        }
    }
    body->AddForce(force, mode);
}

}  // namespace brawl

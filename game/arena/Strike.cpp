/*
 * Applies blows to fighters and pushes to bodies. Each blow is reported to the scene manager
 * before its damage is passed on. In an online match, a push is first sent or handed over if the
 * body has an index, and then usually applied on this device, too.
 */
#include "game/arena/Strike.h"

#include "game/fighter/body/BodyPart.h"
#include "game/fighter/core/Controller.h"
#include "game/netplay/MatchmakingHandler.h"
#include "game/netplay/MultiplayerManager.h"
#include "game/netplay/fighters/NetworkPlayer.h"
#include "game/netplay/props/NetworkSyncableObject.h"
#include "game/netplay/props/RigidBodyIndexHolder.h"

namespace brawl {

void Strike(const Ref<BodyPart>& limb, const Blow& blow) {
    // The direction decides more than the particles: if it is zero, the limb's name isn't
    // reported, and `TakeDamage` gets neither position nor type.
    bool bleeds = blow.direction != Vector3::zero;
    Corvale::ISceneManager::Get().RecordAttack(blow.weapon, blow.cause, blow.isFixed,
                                               bleeds ? limb->get_object()->get_name() : "");
    if (bleeds)
        limb->TakeDamageWithParticle(blow.damage, blow.position, blow.direction, blow.damager, blow.type);
    else
        limb->TakeDamage(blow.damage, blow.damager);
}

void Strike(const Ref<HealthHandler>& fighter, const Blow& blow) {
    // Must stay before `RecordAttack`, or the scripts would be told of blows that do no damage
    // here.
    if (!fighter->ShouldApplyDamageLocally(blow.damager, blow.type)) return;
    Corvale::ISceneManager::Get().RecordAttack(blow.weapon, blow.cause, blow.isFixed, "");
    fighter->TakeDamage(blow.damage, blow.damager, blow.type, false);
}

void Push(const Ref<Rigidbody>& body, Vector3 push, engine::ForceMode mode, const Ref<Controller>& by) {
    // An empty `by` passes, so pushes from the arena work on the device that calls this.
    if (!body || (by && !by->IsLocalFighter())) return;
    Ref<RigidBodyIndexHolder> number = body->GetComponent<RigidBodyIndexHolder>();
    // A body without an index can't be named to other devices, so it is only pushed locally.
    if (MatchmakingHandler::get_IsNetworkMatch() && number) {
        Ref<SceneObject> root = body->get_object()->get_root();
        if (Ref<NetworkPlayer> fighter = root->GetComponent<NetworkPlayer>()) {
            fighter->SendAddedForce(number->get_Index(), push, static_cast<int>(mode));
            // The fighter is pushed below in either case. Only syncing differs for one that is
            // controlled elsewhere.
            if (!fighter->get_HasLocalControl()) fighter->DelaySyncingBy(1);
        } else if (auto prop = body->GetComponentInParent<NetworkSyncableObject>();
                   prop && !MultiplayerManager::get_IsServer()) {
            // Skips the local push: on a device that isn't the server, the prop only gets the
            // force through `ForceAdded`.
            return prop->ForceAdded(number->get_Index(), push, static_cast<int>(mode));
        }
    }
    body->AddForce(push, mode);
}

}  // namespace brawl

#include "game/arena/props/DestructiblePiece.h"

#include "engine/console/Log.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Rigidbody.h"
#include "engine/render/MeshRenderer.h"
#include "game/arena/props/Breakables.h"
#include "game/fighter/core/Controller.h"
#include "game/netplay/MatchmakingHandler.h"
#include "game/netplay/MultiplayerManager.h"
#include "game/presentation/camera/ScreenshakeHandler.h"

namespace brawl {
namespace {

Vector3 GetCenter(const SceneObject& object) {
    Ref<engine::MeshRenderer> renderer = object.GetComponent<engine::MeshRenderer>();
    return renderer ? renderer->get_bounds().center : object.get_position();
}

/// Returns a factor for the impact of a colliding body. It is higher for heavy bodies, so that they break a piece at a
/// lower speed.
float GetImpactFactor(const Ref<Rigidbody>& body) {
    if (!body || body->mass <= 300) return 1;
    return body->mass > 1000 ? 50 : 10;
}

/// Returns whether the body belongs to a remote fighter and has a mass below 300. The device that controls the fighter
/// reports its collisions with this piece.
bool IsRemoteFighter(const Ref<Rigidbody>& body) {
    if (!body || body->mass >= 300) return false;
    Ref<Controller> fighter = body->get_object()->get_root()->GetComponent<Controller>();
    return fighter && !fighter->IsLocalFighter();
}

}  // namespace

void DestructiblePiece::Created() {
    rig = GetComponent<Rigidbody>();
    if (!MatchmakingHandler::get_IsNetworkMatch() || GetComponent<Prop>()) return;
    mNetworkManager = MultiplayerManager::get_Instance();
    mStartPos = GetIdentifyingPosition();
    mAssigned = true;
}

Vector2 DestructiblePiece::GetIdentifyingPosition() {
    Vector3 center = GetCenter(*get_object());
    return {center.y, center.z};
}

void DestructiblePiece::Init(bool runtimeObject, uint16_t spawnIndex) {
    if (!MatchmakingHandler::get_IsNetworkMatch() || !mAssigned || mInited) return;
    mInited = true;
    if (runtimeObject) {
        mType = ObjectDestructionType::Runtime;
        mSpawnIndex = spawnIndex;
        mNetworkManager->AddDestructiblePiece(mSpawnIndex, this);
    } else {
        mNetworkManager->AddDestructiblePiece(mStartPos, this);
    }
}

void DestructiblePiece::ContactBegin(const Contact& contact) {
    if (IsRemoteFighter(contact.rigidbody)) return;
    Collide(contact.relativeVelocity * 0.1f, GetImpactFactor(contact.rigidbody), false);
}

void DestructiblePiece::Collide(Vector3 force, float multiplier, bool networkForce) {
    if (MatchmakingHandler::get_IsNetworkMatch() && !networkForce) return SendHitToAllDevices(force, multiplier);
    if (!DoesImpactBreakPiece(force.get_magnitude() * multiplier)) return;
    if (simpleDestruction)
        NetworkForceSimpleDestruction();
    else if (eventDestruction) {
        // Invoke the event only once per frame. Objects that the event destroys exist until the end of the frame, and
        // may collide with their own debris.
        if (std::exchange(lastEventFrame, Time::get_frameCount()) != Time::get_frameCount()) NetworkForceEvent();
    } else
        BreakOffWithNeighbors(force, multiplier);
}

/// Returns whether an impact is strong enough. Movable pieces withstand stronger impacts than fixed ones.
bool DestructiblePiece::DoesImpactBreakPiece(float impact) {
    bool isMovable = !simpleDestruction && !eventDestruction && rig && !rig->isKinematic;
    return impact * (isMovable ? 0.8f : 1) > forceThreshold;
}

/// Sends a hit to all devices of an online match if it is strong enough to break the piece. A piece sends only one hit.
void DestructiblePiece::SendHitToAllDevices(Vector3 force, float impactFactor) {
    if (mSentDestructionForThisPiece || !mInited) return;
    if (!simpleDestruction && !eventDestruction && rig && !rig->isKinematic) impactFactor *= 2;
    if (!DoesImpactBreakPiece(force.get_magnitude() * impactFactor)) return;
    mSentDestructionForThisPiece = true;
    bool isRuntime = mType == ObjectDestructionType::Runtime;
    engine::Log::Warning("mNetworkManager.DestructivePieceCollide type = {}", isRuntime ? "Runtime" : "Spawned");
    if (isRuntime)
        mNetworkManager->DestructivePieceCollide(mSpawnIndex, force, impactFactor);
    else
        mNetworkManager->DestructivePieceCollide(mStartPos, force, impactFactor);
}

void DestructiblePiece::NetworkForceDestruction(Vector3 force, float multiplier) { Collide(force, multiplier, true); }

void DestructiblePiece::NetworkForceSimpleDestruction() {
    for (const Ref<engine::Joint>& joint : GetComponentsInChildren<engine::Joint>(true)) Scene::Destroy(joint);
    for (const Ref<Collider>& collider : GetComponentsInChildren<Collider>(true)) Scene::Destroy(collider);
}

void DestructiblePiece::NetworkForceEvent() { destructionEvent.Invoke(); }

void DestructiblePiece::BreakOffWithNeighbors(Vector3 force, float impactFactor) {
    bool wasFixed = rig && rig->isKinematic;
    if (wasFixed && iceDestructionAudio) iceDestructionAudio->PlayDestruction();
    float strength = force.get_magnitude();
    float maxDistance = (wasFixed ? 1 : 0.8f) * strength / forceThreshold * impactFactor;
    Vector3 center = GetCenter(*get_object());

    Ref<SceneObject> parent = get_object()->get_parent();
    if (parent) {
        for (const Ref<Rigidbody>& other : parent->GetComponentsInChildren<Rigidbody>()) {
            float distance = Distance(center, GetCenter(*other->get_object()));
            if (other == rig || distance >= maxDistance) continue;
            other->isKinematic = false;
            other->AddForce(force * ((1 - distance / maxDistance) * 300), engine::ForceMode::Impulse);
            ScreenshakeHandler::Shake(force * (impactFactor * 0.001f));
        }
        for (const Ref<Prop>& prop : parent->GetComponentsInChildren<Prop>())
            if (Distance(center, prop->get_object()->get_position()) < maxDistance + 2) prop->Destroy();
    }
    if (rig) rig->isKinematic = false;
}

}  // namespace brawl

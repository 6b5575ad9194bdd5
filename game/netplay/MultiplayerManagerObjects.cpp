// Creates, breaks and moves objects in an online match. To create or break an object, one device sends a message. All
// devices, including the sender, apply the change when the relay forwards this message. Movements are sent only to the
// other devices.
#include <cmath>

#include "engine/physics/Rigidbody.h"
#include "game/arena/props/DestructiblePiece.h"
#include "game/arena/shots/DamageSource.h"
#include "game/arena/weapons/WeaponPickUp.h"
#include "game/editor/level/ResourcesManager.h"
#include "game/fighter/core/Controller.h"
#include "game/fighter/opponents/HoardHandler.h"
#include "game/framework/boot/Log.h"
#include "game/framework/util/ObjectExtensions.h"
#include "game/framework/util/Util.h"
#include "game/netplay/MatchmakingHandler.h"
#include "game/netplay/MultiplayerManager.h"
#include "game/netplay/fighters/NetworkPlayer.h"
#include "game/netplay/props/MapInfoSyncableBase.h"
#include "game/netplay/props/NetworkSyncableObject.h"
#include "game/netplay/wire/Cly2SvoRpc.h"
#include "game/netplay/wire/Protocol.h"

namespace brawl {

using LevelEditor::ResourcesManager;
using Network::Protocol;

/// Flags that say what a new object needs.
namespace SpawnableObjectType {
enum { Default = 0, Weapon = 1, Destructible = 2, ShallSyncPosition = 4 };
}

// --- Creating objects

Ref<SceneObject> MultiplayerManager::CreateOnAllDevices(Ref<SceneObject> original, Vector3 position,
                                                        Quaternion rotation, bool syncPosition, Ref<Controller> owner) {
    if (MatchmakingHandler::get_IsNetworkMatch()) {
        if (owner ? owner->IsLocalFighter() : IsHostOrOffline())
            instance->SpawnObject(original, position, rotation.get_eulerAngles(), syncPosition, owner);
        return nullptr;
    }
    Ref<SceneObject> copy = engine::Original{original, nullptr}.CopyAt(position, rotation);
    Ref<Controller> opponent = copy->GetComponent<Controller>();
    if (opponent && instance) instance->AssignOpponentId(opponent);
    return copy;
}

void MultiplayerManager::SpawnObject(Ref<SceneObject> objectToSpawn, Vector3 position, float rotation,
                                     bool syncPosition) {
    SpawnObject(objectToSpawn, position, Vector3(rotation, 0, 0), syncPosition);
}

void MultiplayerManager::SpawnObject(Ref<SceneObject> objectToSpawn, Vector3 position, Vector3 eulerAngles,
                                     bool syncPosition, Ref<Controller> owner) {
    const auto& spawnableObjects = ResourcesManager::get_Instance()->m_NetworkSpawnableObjects;
    auto entry = std::find_if(spawnableObjects.begin(), spawnableObjects.end(), [&](const engine::Original& original) {
        Ref<SceneObject> root = original.get_root();
        return root && root->get_name() == objectToSpawn->get_name();
    });
    if (entry == spawnableObjects.end())
        throw std::invalid_argument("Could not spawn Object: " + objectToSpawn->get_name() +
                                    " On the network, was not found in the list");
    int index = static_cast<int>(entry - spawnableObjects.begin());
    int type = syncPosition ? SpawnableObjectType::ShallSyncPosition : SpawnableObjectType::Default;
    int syncIndex = syncPosition ? GetNextSyncableObjectSpawnID(false) : owner ? owner->global_id : 0;
    int weaponId = 0, pieceIndex = 0;
    if (objectToSpawn->GetComponent<WeaponPickUp>()) {
        weaponId = GetNextWeaponSpawnID();
        type |= SpawnableObjectType::Weapon;
    }
    if (objectToSpawn->GetComponent<DestructiblePiece>()) {
        pieceIndex = GetNextRuntimeDestructiblePieceSpawnID();
        type |= SpawnableObjectType::Destructible;
    }
    SendToMatch([&](auto& rpc, int connection) {
        rpc.ObjectSpawned(connection, index, position.y, position.z, eulerAngles.x, eulerAngles.y, eulerAngles.z, type,
                          syncIndex, weaponId, pieceIndex, get_CurBattleCount());
    });
}

/// Creates an object that a device, possibly this one, has announced. Throws if there are too many, because a malicious
/// player could otherwise create objects until the game hangs.
Ref<SceneObject> MultiplayerManager::CreateReceivedObject(const engine::Original& objectTemplate, Vector3 position,
                                                          Quaternion rotation) {
    constexpr size_t kMaxObjects = 60;  // enough for the largest horde, and for all weapons in an arena
    std::erase_if(mReceivedObjects, [](const Ref<SceneObject>& object) { return !object; });
    if (mReceivedObjects.size() >= kMaxObjects)
        throw std::length_error("ignored a new object from another player: there are already " +
                                std::to_string(kMaxObjects) + " objects from other players");
    return mReceivedObjects.emplace_back(objectTemplate.CopyAt(position, rotation));
}

void MultiplayerManager::OnObjectSpawned(int index, float posy, float posz, float eax, float eay, float eaz,
                                         int objtype, int syncindex, int weaponspawnindex, int destructiblepieceindex) {
    const auto& spawnableObjects = ResourcesManager::get_Instance()->m_NetworkSpawnableObjects;
    if (index < 0 || index >= static_cast<int>(spawnableObjects.size()))
        throw std::out_of_range("Object Index is Too High! " + std::to_string(index) +
                                " Only: " + std::to_string(spawnableObjects.size()) + " Objects in list!");
    Ref<SceneObject> object = CreateReceivedObject(spawnableObjects[index], Vector3(0, posy, posz),
                                                   Quaternion::Euler(Vector3(eax, eay, eaz)));
    if (objtype & SpawnableObjectType::ShallSyncPosition) {
        auto prop = ObjectExtensions::FetchComponent<NetworkSyncableObject>(object);
        prop->InitNetworkIndex(syncindex, !(objtype & SpawnableObjectType::Weapon), 0);
        AddSyncableObject(syncindex, prop);
    } else if (Ref<DamagerHolder> damagerHolder = object->GetComponent<DamagerHolder>()) {
        // Objects without a synchronized position send the id of their owner instead of a number.
        damagerHolder->damager = GetPlayerController(syncindex);
    }
    if (objtype & SpawnableObjectType::Weapon)
        OnWeaponSpawned(object->GetComponent<WeaponPickUp>(), weaponspawnindex, syncindex, false);
    if (objtype & SpawnableObjectType::Destructible) {
        Log::Warning("---------DestructiblePiece.init={0}", std::to_string(destructiblepieceindex));
        object->GetComponent<DestructiblePiece>()->Init(true, static_cast<uint16_t>(destructiblepieceindex));
    }
    if (Ref<Controller> opponent = object->GetComponent<Controller>()) SetUpOpponent(opponent, syncindex);
}

/// Gives a global id to a fighter without a player slot. Only needed offline: the scripts identify fighters by this id.
void MultiplayerManager::AssignOpponentId(Ref<Controller> opponent) {
    // Only map changes in online matches clear this list, so it would grow forever in offline games.
    mSpawnedSyncableObjects.RemoveDestroyedObjects();
    int syncIndex = GetNextSyncableObjectSpawnID(false);
    AddSyncableObject(syncIndex, ObjectExtensions::FetchComponent<NetworkSyncableObject>(opponent->get_object()));
    opponent->global_id = Protocol::kFirstOpponentId + syncIndex;
}

/// Sets up a fighter that doesn't use a player slot, such as a boss, a snake or a member of the horde.
void MultiplayerManager::SetUpOpponent(Ref<Controller> opponent, int syncIndex) {
    opponent->global_id = Protocol::kFirstOpponentId + syncIndex;
    opponent->get_NetworkPlayer()->InitNetworkSpawnID(Protocol::kNobody);
    if (opponent->inactive) return;  // snakes have their own AI
    if (opponent->isAI)
        opponent->HandOverToAI();
    else if (Ref<HoardHandler> horde = Scene::FindFirst<HoardHandler>())
        horde->AddToHorde(opponent);
}

// --- Breaking objects

void MultiplayerManager::InitDestructibles() {
    for (const Ref<DestructiblePiece>& piece : Scene::FindAll<DestructiblePiece>()) piece->Init(false, 0xffff);
}

void MultiplayerManager::AddDestructiblePiece(Vector2 pos, Ref<DestructiblePiece> piece) {
    Ref<DestructiblePiece>& registered = mDestructiblePieces[pos];
    if (registered && registered != piece) {
        Log::Warning("Des Pice Already In List! Removing: Pos: ({0}, {1})", std::to_string(pos.x),
                     std::to_string(pos.y));
        Scene::Destroy(registered->get_object());
    }
    registered = piece;
}
void MultiplayerManager::AddDestructiblePiece(int index, Ref<DestructiblePiece> piece) {
    Ref<DestructiblePiece> previous = mDestructiblePiecesRuntime.Find(index);
    if (previous && previous != piece) Scene::Destroy(previous->get_object());
    mDestructiblePiecesRuntime.Add(index, piece);
}

int MultiplayerManager::GetNextRuntimeDestructiblePieceSpawnID() {
    for (int index = 0; index < 0xffff; ++index) {
        if (mDestructiblePiecesRuntime.Has(index)) continue;
        mDestructiblePiecesRuntime.ReserveNumber(index);
        return index;
    }
    throw std::length_error("Could not find a valid SpawnINdex For Next Runtime Destructible Piece!");
}

// Pieces that aren't registered any more belong to the previous map, so the other devices don't need to know that they
// break.

void MultiplayerManager::DestructivePieceCollide(Vector2 pos, Vector3 force, float multiplier) {
    if (!mDestructiblePieces.contains(pos)) return;
    SendToMatch([&](auto& rpc, int connection) {
        rpc.ObjectDestructionCollision(connection, static_cast<int>(ObjectDestructionType::Spawned), pos.x, pos.y,
                                       force.x, force.y, force.z, multiplier, get_CurBattleCount());
    });
}
void MultiplayerManager::DestructivePieceCollide(int index, Vector3 force, float multiplier) {
    if (!mDestructiblePiecesRuntime.Find(index)) return;
    SendToMatch([&](auto& rpc, int connection) {
        rpc.ObjectDestructionCollision(connection, static_cast<int>(ObjectDestructionType::Runtime),
                                       static_cast<float>(index), 0, force.x, force.y, force.z, multiplier,
                                       get_CurBattleCount());
    });
}

void MultiplayerManager::OnDestructionCollision(int objtype, float posx, float posy, float fx, float fy, float fz,
                                                float multiplier, bool) {
    bool isRuntime = objtype == static_cast<int>(ObjectDestructionType::Runtime);
    if (!isRuntime && objtype != static_cast<int>(ObjectDestructionType::Spawned))
        throw std::invalid_argument("Object Type Is Invalid: " + std::to_string(objtype));
    Ref<DestructiblePiece> piece;
    if (isRuntime) {
        piece = mDestructiblePiecesRuntime.Find(static_cast<int>(posx));
        // A piece with a number, but without an object, is already broken or not created yet.
        if (!piece && mDestructiblePiecesRuntime.Has(static_cast<int>(posx))) return;
    } else if (auto found = mDestructiblePieces.find(Vector2(posx, posy)); found != mDestructiblePieces.end()) {
        piece = found->second;
        if (!piece) return;  // already broken, because two devices have reported the same collision
    }
    std::string type = isRuntime ? "Runtime" : "Spawned";
    std::string position = isRuntime ? "(0, 0)" : "(" + std::to_string(posx) + ", " + std::to_string(posy) + ")";
    if (!piece) return Log::Error("OnDestructionCollision not find object type={0}, pos={1}", type, position);
    piece->NetworkForceDestruction(Vector3(fx, fy, fz), multiplier);
    Log::Debug("OnDestructionCollision NetworkForceDestruction object type={0}, pos={1}", type, position);
}

// --- Moving objects

void MultiplayerManager::SyncObjectUpdate(int index, float posy, float posz, float ry, float rz) {
    if (Ref<NetworkSyncableObject> prop = GetSyncableObject(index)) prop->SyncObjectUpdate(posy, posz, ry, rz);
}
void MultiplayerManager::SyncSnakeUpdate(int index, int target) {
    if (Ref<NetworkSyncableObject> prop = GetSyncableObject(index)) prop->SyncSnakeUpdate(target);
}
void MultiplayerManager::SyncalbeOjbAddedForce(int index, int bodyIndex, float fx, float fy, int mode) {
    if (Ref<NetworkSyncableObject> prop = GetSyncableObject(index)) prop->SyncObjectForce(bodyIndex, fx, fy, mode);
}

void MultiplayerManager::SyncMapData(Ref<MapInfoSyncableBase> objectToSync) {
    Vector2 startPosition = objectToSync->GetStartPos();
    SendToMatch([&](auto& rpc, int connection) {
        rpc.MapInfoSync(connection, startPosition.x, startPosition.y, Util::Bytes2String(objectToSync->GetData()),
                        get_CurBattleCount());
    });
}
void MultiplayerManager::OnMapDataRecieved(float px, float py, const std::string& data) {
    auto found = mMapDataObjectToSync.find(Vector2(px, py));
    if (found != mMapDataObjectToSync.end() && found->second) found->second->SetData(Util::String2Bytes(data));
}

}  // namespace brawl

/*
 * Tracks the fighters, weapons and props of a match under numbers short enough for network
 * messages, and looks them up again when a message arrives. Numbers are reserved when they are
 * chosen, because the object itself may appear only after the relay has forwarded the message. A
 * round change has two halves: ChangeMap on the host only sends the message, and OnMapChanged then
 * empties the registries of the arena and hands the new map to GameManager. The tables of the
 * player slots aren't touched by this.
 */
#include "game/netplay/MultiplayerManager.h"

#include <stdexcept>

#include "engine/console/Log.h"
#include "engine/physics/Rigidbody.h"
#include "game/arena/movers/Mover.h"
#include "game/arena/weapons/WeaponPickUp.h"
#include "game/fighter/combat/BlockHandler.h"
#include "game/fighter/core/CharacterStats.h"
#include "game/fighter/core/Controller.h"
#include "game/framework/boot/Log.h"
#include "game/framework/lua/MapTables.h"
#include "game/framework/util/ObjectExtensions.h"
#include "game/match/flow/GameManager.h"
#include "game/match/maps/MapWrapper.h"
#include "game/match/menus/OnlinePlayerUI.h"
#include "game/netplay/MatchmakingHandler.h"
#include "game/netplay/Traffic.h"
#include "game/netplay/props/MapInfoSyncableBase.h"
#include "game/netplay/props/NetworkSyncableObject.h"
#include "game/netplay/wire/Cly2SvoRpc.h"
#include "game/netplay/wire/Protocol.h"

namespace brawl {

using Network::Protocol;

Ref<MultiplayerManager> MultiplayerManager::instance;
bool MultiplayerManager::isserver_ = false;
int MultiplayerManager::cur_battle_count_ = 0;

Ref<MultiplayerManager> MultiplayerManager::get_Instance() { return instance; }
bool MultiplayerManager::get_IsServer() { return isserver_; }
void MultiplayerManager::set_IsServer(bool to) { isserver_ = to; }
int MultiplayerManager::get_CurBattleCount() { return cur_battle_count_; }
void MultiplayerManager::set_CurBattleCount(int to) { cur_battle_count_ = to; }
// get_LobbyType returns Private in all cases, so at present the result depends only on isserver_.
bool MultiplayerManager::get_IsAllowedToChangeOptions() {
    return isserver_ && MatchmakingHandler::get_LobbyType() != ELobbyType::Public;
}
// Offline, isserver_ may be false although this device decides everything, so the network flag has
// to be part of the test.
bool MultiplayerManager::IsHostOrOffline() { return !MatchmakingHandler::get_IsNetworkMatch() || get_IsServer(); }

void MultiplayerManager::Created() {
    // This also runs for a duplicate that is about to be destroyed, so creating a second manager
    // switches the match back to offline.
    MatchmakingHandler::SetNetworkMatch(false);
    if (instance)
        Scene::Destroy(get_object());
    else
        instance = this;
    // Passes the surviving manager and not "this", which may be the duplicate that was just
    // destroyed.
    PingHandler::Init(instance);
}
void MultiplayerManager::SetNetWorkMatch(bool b) { MatchmakingHandler::SetNetworkMatch(b); }

void MultiplayerManager::UpdateClient() {
    if (Ref<OnlinePlayerUI> names = OnlinePlayerUI::get_instance()) names->Init();
}
void MultiplayerManager::UpdateUI() {
    if (Ref<OnlinePlayerUI> names = OnlinePlayerUI::get_instance()) names->OnUpdated();
}

// --- Player slots

void MultiplayerManager::AddPlayer(Ref<Controller> player) {
    // If playerID is out of range, at() throws before the id table changes, so no id can point to
    // a slot that doesn't exist.
    m_Players.at(player->playerID) = player;
    gid_2_player_index_[player->global_id] = player->playerID;
    engine::Log::Info("---AddPlayer globalid = {} index = {}", player->global_id, player->playerID);
}

engine::LuaTable MultiplayerManager::get_gid_2_player_index_() { return ToLuaTable(gid_2_player_index_); }
void MultiplayerManager::set_gid_2_player_index_(engine::LuaTable to) { CopyTableToMap(to, gid_2_player_index_); }

void MultiplayerManager::RemovePlayer(Ref<Controller> player) {
    // Without this check, removing a fighter whose slot was given to someone else would empty the
    // slot of the new fighter.
    if (m_Players.at(player->playerID) != player)
        throw std::invalid_argument("[MultiplayerManager] remove player not the same player.");
    m_Players[player->playerID] = nullptr;
    gid_2_player_index_.erase(player->global_id);
    engine::Log::Info("---RemovePlayer globalid = {} index = {}", player->global_id, player->playerID);
}

// Ids below kFirstOpponentId belong to player slots. Higher ones encode the number of a
// synchronized object: kFirstOpponentId + 7 finds the fighter on object 7. Returns null for an
// unknown id or an empty slot.
Ref<Controller> MultiplayerManager::GetPlayerController(int globalid) {
    if (globalid >= Protocol::kFirstOpponentId) {
        Ref<NetworkSyncableObject> opponent = GetSyncableObject(globalid - Protocol::kFirstOpponentId);
        return opponent ? opponent->GetComponent<Controller>() : nullptr;
    }
    auto slot = gid_2_player_index_.find(globalid);
    // Scripts can change the table through set_gid_2_player_index_, so the slot is checked against
    // the size of m_Players before it is used as an index.
    bool isValidSlot =
        slot != gid_2_player_index_.end() && slot->second >= 0 && slot->second < static_cast<int>(m_Players.size());
    return isValidSlot ? m_Players[slot->second] : nullptr;
}

std::vector<Ref<Controller>> MultiplayerManager::get_PlayerControllers() { return m_Players; }

void MultiplayerManager::DoBlockForPlayer(int playerIndex) {
    if (playerIndex < 0 || playerIndex >= static_cast<int>(m_Players.size()) || !m_Players[playerIndex]) return;
    m_Players[playerIndex]->get_object()->GetComponentInChildren<BlockHandler>()->DoBlock();
    ++m_Players[playerIndex]->GetComponent<CharacterStats>()->blocks;
}

// --- Objects of the arena

void MultiplayerManager::AddSyncableObject(int index, Ref<NetworkSyncableObject> syncObject) {
    // Registering the same object again under its number is allowed, which is why the objects are
    // compared. A different object that still holds the number is destroyed, so that a number
    // never stands for two objects.
    Ref<NetworkSyncableObject> previous = mSpawnedSyncableObjects.Find(index);
    if (previous && previous->get_object() != syncObject->get_object()) {
        Log::Warning("Destroying Syncable object: {0} : {1}", std::to_string(index), previous->get_name());
        Scene::Destroy(previous->get_object());
    }
    mSpawnedSyncableObjects.Add(index, syncObject);
}
Ref<NetworkSyncableObject> MultiplayerManager::GetSyncableObject(int index) {
    return mSpawnedSyncableObjects.Find(index);
}

void MultiplayerManager::AddPreSpawnedWeapon(Vector2 pos, Ref<WeaponPickUp> weapon) {
    mTempPreSpawnedWeapons.emplace(pos, weapon);  // does nothing if there is already a weapon at this position
}

void MultiplayerManager::AddMapDataObject(Vector2 pos, Ref<MapInfoSyncableBase> objectToSync) {
    // OnMapDataRecieved finds the object by its start position alone, so only one object can own a
    // position, and the first one keeps it.
    if (!mMapDataObjectToSync.emplace(pos, objectToSync).second)
        Log::Warning(
            "Two objects of the map have the same position, so this one isn't synchronized in online matches: {0}",
            objectToSync->get_name());
}

// Doesn't count the weapons in mTempPreSpawnedWeapons, whereas get_SpawnedWeapons returns the
// bodies from both lists.
int MultiplayerManager::SpawnedWeaponCount() {
    mSpawnedWeapons.RemoveDestroyedObjects();
    return mSpawnedWeapons.get_count();
}

std::vector<Ref<Rigidbody>> MultiplayerManager::get_SpawnedWeapons() {
    std::vector<Ref<Rigidbody>> bodies;
    auto add = [&](const Ref<WeaponPickUp>& weapon) {
        // An entry can be null, for example because the weapon was destroyed. Such entries are
        // skipped, and so are weapons without a body.
        if (Ref<Rigidbody> body = weapon ? weapon->GetComponent<Rigidbody>() : nullptr) bodies.push_back(body);
    };
    for (const auto& [position, weapon] : mTempPreSpawnedWeapons) add(weapon);
    for (const auto& [number, weapon] : mSpawnedWeapons.get_objects()) add(weapon);
    return bodies;
}

// --- Choosing free numbers

/// Returns a free number from 1 to 65534, or 0 if there is none. Continues after the last number, so that a number is
/// reused as late as possible.
int MultiplayerManager::GetNextWeaponSpawnID() {
    constexpr int kHighestId = 0xfffe;
    mSpawnedWeapons.RemoveDestroyedObjects();
    auto following = [](int id) { return id >= kHighestId ? 1 : id + 1; };
    // After a map change the last number is 0, which becomes 1 here, so the first weapon gets 2,
    // and 1 follows only after 65534. Starting from 0 would be wrong: following() never returns 0,
    // so the loop would never end if all numbers were taken.
    int start = std::clamp(mSpawnedWeaponsLastIdx, 1, kHighestId);
    for (int id = following(start); id != start; id = following(id)) {
        if (mSpawnedWeapons.Has(id)) continue;
        mSpawnedWeapons.ReserveNumber(id);
        return mSpawnedWeaponsLastIdx = id;
    }
    return 0;
}

/// Returns a free number for a synchronized object. Weapons that are already in the arena count down from the highest
/// number, all other objects count up from the number of existing objects.
int MultiplayerManager::GetNextSyncableObjectSpawnID(bool beginFromEnd) {
    constexpr int kIndexCount = 0x10000;
    // Counting up starts at the number of registered objects, which is often the first free one:
    // if 0 to 11 are taken, the search begins at 12.
    int index = beginFromEnd ? 0xfffe : mSpawnedSyncableObjects.get_count() % kIndexCount;
    for (int attempts = 0; attempts < kIndexCount; ++attempts) {
        if (index != NetworkSyncableObject::kNoIndex && !mSpawnedSyncableObjects.Has(index)) {
            // Without the reservation, a second call before the object is registered would find
            // the same number free and return it again.
            mSpawnedSyncableObjects.ReserveNumber(index);
            return index;
        }
        // Adding 65535 modulo 65536 is a step down that never gets negative: 65534 becomes 65533,
        // and 0 becomes 65535.
        index = (index + (beginFromEnd ? kIndexCount - 1 : 1)) % kIndexCount;
    }
    throw std::length_error("can't create another object for all players: all numbers are used");
}

// --- Changing the map

/// Gives a number to all bodies except platforms, which move identically on all devices, and weapons, which the host
/// numbers later.
void MultiplayerManager::AssignObjectNumbers(Ref<SceneObject> map) {
    int number = 0;
    for (const Ref<Rigidbody>& body : map->GetComponentsInChildren<Rigidbody>()) {
        // Skipped bodies use up no number: a crate, a platform and another crate give the crates 0
        // and 1. All devices must skip the same bodies, or the numbers after them would differ.
        if (body->GetComponent<Mover>() || body->GetComponent<WeaponPickUp>()) continue;
        auto object = ObjectExtensions::FetchComponent<NetworkSyncableObject>(body->get_object());
        object->m_Index = number++;
        AddSyncableObject(object->m_Index, object);
    }
}

void MultiplayerManager::InitSyncedObjects() {
    // Searches the whole scene, not just one map, and leaves out weapons as AssignObjectNumbers
    // does.
    for (const Ref<NetworkSyncableObject>& prop : Scene::FindAll<NetworkSyncableObject>())
        if (!prop->GetComponent<WeaponPickUp>()) prop->Init();
}

/// Does nothing, because these objects register themselves when they are created.
void MultiplayerManager::InitMapDataObjects() {}

void MultiplayerManager::ReadyUp() {
    SendToMatch([](auto& rpc, int connection) { rpc.SendReadyUp(connection, cur_battle_count_); });
}

void MultiplayerManager::ChangeMap(std::shared_ptr<MapWrapper> nextLevel, int indexOfWinner) {
    // A client only gets a log entry, even if nextLevel is null. On the host, null throws.
    if (!isserver_) return Log::Error("Client Is Trying To Call Server Function, Intended?");
    if (!nextLevel) engine::NullReference::Throw(typeid(MapWrapper));
    Log::Info("===========================================ChangeMap   mapindex =  {0}",
              std::to_string(nextLevel->mapId));
    Log::Info("===========================================changemap   mapPath = {0}    mapName = {1}", nextLevel->path,
              nextLevel->mapName);
    // Nothing changes on the host yet. It switches maps in OnMapChanged, like the other devices.
    SendToMatch([&](auto& rpc, int connection) {
        rpc.MapChange(connection, indexOfWinner, nextLevel->MapType, nextLevel->mapId, nextLevel->path,
                      nextLevel->mapName, nextLevel->charId);
    });
}

void MultiplayerManager::OnMapChanged(int winner, int maptype, int mapid, const std::string& mappath, bool isMatchOver,
                                      int battle_count, const std::string& mapname, int map_own_id) {
    // Only the registrations are removed here. The objects are destroyed together with the old map.
    mSpawnedWeaponsLastIdx = 0;
    mSpawnedWeapons.Clear();
    mTempPreSpawnedWeapons.clear();
    mDestructiblePieces.clear();
    mDestructiblePiecesRuntime.Clear();
    // The numbers of the next map start at 0 again. If old entries were still here,
    // AddSyncableObject would take them for conflicts and destroy their objects.
    mSpawnedSyncableObjects.Clear();
    mMapDataObjectToSync.clear();

    auto map = std::make_shared<MapWrapper>();
    map->MapType = static_cast<uint8_t>(maptype);
    map->mapId = mapid;
    map->mapName = mapname;
    map->path = mappath;
    map->charId = map_own_id;
    // Must be set before GameManager is called, so that messages sent during that call carry the
    // new round number.
    cur_battle_count_ = battle_count;
    GameManager::get_Instance()->NetworkAllPlayersDiedButOne(map, winner, isMatchOver, battle_count);
}

void MultiplayerManager::OnMatchStart(float downtime, const std::string& tip) {
    GameManager::get_Instance()->StartCountDown(downtime, tip);
}
void MultiplayerManager::OnDisconnected() { GameManager::get_Instance()->SaveDevicesForNextGame(m_Players); }

void MultiplayerManager::FlushChannel(int) {}

Ref<MultiplayerManagerAssets> MultiplayerManagerAssets::Instance;
// The component created last replaces the earlier one, unlike in MultiplayerManager, where the
// first one stays.
void MultiplayerManagerAssets::Created() { Instance = this; }
std::vector<Ref<Material>> MultiplayerManagerAssets::get_Colors() { return m_Colors; }

}  // namespace brawl

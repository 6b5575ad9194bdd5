#pragma once
#include "engine/scene/Original.h"
#include "engine/script/LuaValue.h"
#include "game/netplay/NumberedThings.h"

namespace brawl {

class Controller;
class DestructiblePiece;
class MapInfoSyncableBase;
class MapWrapper;
class NetworkSyncableObject;
class WeaponPickUp;

/// Which fighter sits in which of the four player slots, online and offline; and in an online match the numbers by
/// which devices name weapons, props and pieces to each other. The host decides, everybody applies what the relay hands
/// on: see content/scripts/online/match.lua.
class SCRIPT MultiplayerManager : public Component {
public:
    SCRIPT static constexpr float k_MAX_SECONDS_UNTIL_AUTO_START = 3;
    /// From here on, global ids are those of bosses, snakes and the horde, whom the host drives.
    static constexpr int kFirstOpponent = 0x4000;

    std::map<int, int> gid_2_player_index_;  ///< global id to slot
    SCRIPT static bool isserver_;            ///< this device is the host
    SCRIPT static int cur_battle_count_;     ///< the number of the round
    /// Of the last package that came from another device past the relay. None does.
    SCRIPT static constexpr uint32_t LastTimeStamp = 0;

    SCRIPT engine::LuaTable get_gid_2_player_index_();
    SCRIPT void set_gid_2_player_index_(engine::LuaTable to);

    SCRIPT static Ref<MultiplayerManager> get_Instance();
    SCRIPT static bool get_IsServer();
    SCRIPT static void set_IsServer(bool to);
    SCRIPT static int get_CurBattleCount();
    SCRIPT static void set_CurBattleCount(int to);
    SCRIPT static bool get_IsAllowedToChangeOptions();

    void Created() override;

    // --- Players
    /// Throws when its playerID is no slot.
    SCRIPT void AddPlayer(Ref<Controller> player);
    SCRIPT void RemovePlayer(Ref<Controller> player);
    SCRIPT Ref<Controller> GetPlayerController(int globalid);
    SCRIPT std::vector<Ref<Controller>> get_PlayerControllers();
    SCRIPT void DoBlockForPlayer(int playerIndex);
    /// For who is in no player's slot, when one device plays alone: the scripts' rules know fighters by number.
    void NumberOpponent(Ref<Controller> opponent);
    SCRIPT void SetNetWorkMatch(bool b);
    /// Names over the heads: of whoever fights now, and what changed about them.
    SCRIPT void UpdateClient();
    SCRIPT void UpdateUI();

    // --- Things that are known by a number or by their first place
    SCRIPT void AddSyncableObject(int index, Ref<NetworkSyncableObject> syncObject);
    SCRIPT Ref<NetworkSyncableObject> GetSyncableObject(int index);
    SCRIPT void AddPreSpawnedWeapon(Vector2 pos, Ref<WeaponPickUp> weapon);
    SCRIPT void AddDestructiblePiece(Vector2 pos, Ref<DestructiblePiece> piece);
    SCRIPT void AddDestructiblePiece(int index, Ref<DestructiblePiece> piece);
    /// Refuses a second one at the same place.
    SCRIPT void AddMapDataObject(Vector2 pos, Ref<MapInfoSyncableBase> objectToSync);
    SCRIPT int SpawnedWeaponCount();
    SCRIPT std::vector<Ref<Rigidbody>> get_SpawnedWeapons();

    // --- A new map
    /// Gives every body on it a number, before anything moves: all devices find them in the same order.
    SCRIPT void NumberThings(Ref<SceneObject> map);
    SCRIPT void InitDestructibles();
    SCRIPT void InitSyncedObjects();
    SCRIPT void InitMapDataObjects();
    SCRIPT void ReadyUp();
    /// The host wants one.
    SCRIPT void ChangeMap(std::shared_ptr<MapWrapper> nextLevel, int indexOfWinner);
    SCRIPT void OnMapChanged(int winner, int maptype, int mapid, const std::string& mappath, bool isend,
                             int battle_count, const std::string& mapname, int map_own_id);
    SCRIPT void OnMatchStart(float downtime, const std::string& tip);
    SCRIPT void OnDisconnected();

    // --- Weapons, by their catalogue number and by the number of the one that lies there
    SCRIPT void SpawnWeapon(int weaponId, Vector3 spawnPoint);
    SCRIPT void OnWeaponSpawned(int weaponIndex, float py, float pz, int spawnIndex, int syncIndex);
    SCRIPT void OnWeaponSpawned(Ref<WeaponPickUp> weaponThatWasSpawned, int weaponSpawnID, int syncIndex,
                                bool initSyncableObject);
    SCRIPT void CheckForGroundWeapons();
    SCRIPT void OnGroundWeaponsInit(float posx, float posy, int spawnindex, int syncindex);
    SCRIPT void RequestWeaponPickUp(int weaponSpawnID, int Index, int player_global_id);
    SCRIPT void OnPlayerRequestingWeaponPickUp(int playerIndex, int weaponIndex);
    SCRIPT void OnWeaponWasPickedUp(int playerIndex, int weaponSpawnIndex);
    SCRIPT void OnPlayerThrowWeapon(int justdrop, int index, float posx, float posy, float rotx, float roty, float amix,
                                    float amiy, int player_global_id);
    SCRIPT void OnPlayerRequestingWeaponDrop(int index, float posx, float posy, float rotx, float roty);
    SCRIPT void OnWeaponDropped(int weaponIndex, float posy, float posz, float roty, float rotz, int weaponid,
                                int syncindex);

    // --- Things that are made during the match, and those that break
    /// What does harm may have an owner.
    SCRIPT void SpawnObject(Ref<SceneObject> objectToSpawn, Vector3 position, Vector3 eulerAngles, bool syncPosition,
                            Ref<Controller> owner = nullptr);
    SCRIPT void SpawnObject(Ref<SceneObject> objectToSpawn, Vector3 position, float rotation, bool syncPosition);
    SCRIPT void OnObjectSpawned(int index, float posy, float posz, float eax, float eay, float eaz, int objtype,
                                int syncindex, int weaponspawnindex, int destructiblepieceindex);
    SCRIPT void DestructivePieceCollide(Vector2 pos, Vector3 force, float multiplier);
    SCRIPT void DestructivePieceCollide(int index, Vector3 force, float multiplier);
    SCRIPT void OnDestructionCollision(int objtype, float posx, float posy, float fx, float fy, float fz,
                                       float tmultiplier, bool sendCallBack);

    // --- What others tell of props
    SCRIPT void SyncObjectUpdate(int index, float posy, float posz, float ry, float rz);
    SCRIPT void SyncSnakeUpdate(int index, int target);
    SCRIPT void SyncalbeOjbAddedForce(int index, int rigindex, float fx, float fy, int mode);
    SCRIPT void SyncMapData(Ref<MapInfoSyncableBase> objectToSync);
    SCRIPT void OnMapDataRecieved(float px, float py, const std::string& data);

    /// Nothing waits on a channel here.
    SCRIPT static void FlushChannel(int Channel);

private:
    Ref<SceneObject> MakeAnnounced(const engine::Original& original, Vector3 place, Quaternion rotation = {});
    void AddOpponent(Ref<Controller> opponent, int syncIndex);
    int GetNextWeaponSpawnID();
    int GetNextSyncableObjectSpawnID(bool beginFromEnd);
    int GetNextRuntimeDestructiblePieceSpawnID();
    Routine WaitToGetWeapon(Vector2 place, int spawnindex, int syncindex);

    std::vector<Ref<Controller>> m_Players = std::vector<Ref<Controller>>(4);
    NumberedThings<WeaponPickUp> mSpawnedWeapons;
    int mSpawnedWeaponsLastIdx = 0;
    std::map<StartPlace, Ref<WeaponPickUp>> mTempPreSpawnedWeapons;  // came with the arena
    NumberedThings<NetworkSyncableObject> mSpawnedSyncableObjects;
    std::vector<Ref<SceneObject>> mAnnouncedObjects;
    std::map<StartPlace, Ref<DestructiblePiece>> mDestructiblePieces;
    NumberedThings<DestructiblePiece> mDestructiblePiecesRuntime;
    std::map<StartPlace, Ref<MapInfoSyncableBase>> mMapDataObjectToSync;
};

}  // namespace brawl

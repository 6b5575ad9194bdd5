#pragma once
#include "engine/scene/Original.h"
#include "engine/script/LuaValue.h"
#include "game/netplay/NumberedObjects.h"

namespace brawl {

class Controller;
class DestructiblePiece;
class MapInfoSyncableBase;
class MapWrapper;
class NetworkSyncableObject;
class WeaponPickUp;

/// Assigns fighters to the four player slots, online and offline. For online matches, it also stores the numbers that
/// identify weapons, props and breakable pieces in network messages. The host makes the decisions. All devices apply
/// them when the relay forwards the message: see content/scripts/online/match.lua.
class SCRIPT MultiplayerManager : public Component {
public:
    SCRIPT static constexpr float k_MAX_SECONDS_UNTIL_AUTO_START = 3;

    std::map<int, int> gid_2_player_index_;  ///< the player slot of each fighter, by global id
    SCRIPT static bool isserver_;            ///< whether this device is the host
    SCRIPT static int cur_battle_count_;     ///< the number of the current round
    /// Time stamp of the last message that another player sent directly. It is always 0, because all messages go
    /// through the relay.
    SCRIPT static constexpr uint32_t LastTimeStamp = 0;

    SCRIPT static Ref<MultiplayerManager> get_Instance();
    SCRIPT static bool get_IsServer();
    SCRIPT static void set_IsServer(bool to);
    SCRIPT static int get_CurBattleCount();
    SCRIPT static void set_CurBattleCount(int to);
    SCRIPT static bool get_IsAllowedToChangeOptions();
    /// Returns whether this device decides about everything that belongs to no player, such as new weapons and moving
    /// objects. In an online match, only the host's device does. For a fighter, call Controller::IsLocalFighter.
    static bool IsHostOrOffline();

    void Created() override;

    // --- Player slots
    /// Throws if the playerID of the fighter isn't a valid slot.
    SCRIPT void AddPlayer(Ref<Controller> player);
    SCRIPT void RemovePlayer(Ref<Controller> player);
    SCRIPT Ref<Controller> GetPlayerController(int globalid);
    SCRIPT std::vector<Ref<Controller>> get_PlayerControllers();
    SCRIPT void DoBlockForPlayer(int playerIndex);
    SCRIPT void SetNetWorkMatch(bool b);
    /// Creates the names above the fighters again, after the list of fighters has changed.
    SCRIPT void UpdateClient();

    // --- Objects of the arena, identified by a number or by their start position
    SCRIPT void AddSyncableObject(int index, Ref<NetworkSyncableObject> syncObject);
    SCRIPT Ref<NetworkSyncableObject> GetSyncableObject(int index);
    SCRIPT void AddPreSpawnedWeapon(Vector2 pos, Ref<WeaponPickUp> weapon);
    SCRIPT void AddDestructiblePiece(Vector2 pos, Ref<DestructiblePiece> piece);
    SCRIPT void AddDestructiblePiece(int index, Ref<DestructiblePiece> piece);
    /// If two objects have the same start position, ignores the second one and logs a warning.
    SCRIPT void AddMapDataObject(Vector2 pos, Ref<MapInfoSyncableBase> objectToSync);
    SCRIPT int SpawnedWeaponCount();
    SCRIPT std::vector<Ref<Rigidbody>> get_SpawnedWeapons();

    // --- Changing the map
    /// Gives numbers to the physics bodies of the map. This must happen before anything moves: then all devices find
    /// the bodies in the same order and choose the same numbers.
    SCRIPT void AssignObjectNumbers(Ref<SceneObject> map);
    SCRIPT void InitDestructibles();
    SCRIPT void InitSyncedObjects();
    SCRIPT void InitMapDataObjects();
    SCRIPT void ReadyUp();
    /// Tells all devices to load another map. Only the host may call this.
    SCRIPT void ChangeMap(std::shared_ptr<MapWrapper> nextLevel, int indexOfWinner);
    SCRIPT void OnMapChanged(int winner, int maptype, int mapid, const std::string& mappath, bool isMatchOver,
                             int battle_count, const std::string& mapname, int map_own_id);
    SCRIPT void OnMatchStart(float downtime, const std::string& tip);

    // --- Weapons. Messages contain the type of the weapon, and a number that identifies one pick-up in the arena
    SCRIPT void SpawnWeapon(int weaponId, Vector3 spawnPoint);
    SCRIPT void OnWeaponSpawned(int weaponIndex, float py, float pz, int spawnIndex, int syncIndex);
    SCRIPT void OnWeaponSpawned(Ref<WeaponPickUp> weaponThatWasSpawned, int weaponSpawnID, int syncIndex,
                                bool initSyncableObject);
    SCRIPT void CheckForGroundWeapons();
    SCRIPT void OnGroundWeaponsInit(float posx, float posy, int spawnindex, int syncindex);
    SCRIPT void RequestWeaponPickUp(int weaponSpawnID, int playerIndex, int player_global_id);
    SCRIPT void OnPlayerRequestingWeaponPickUp(int playerIndex, int weaponIndex);
    SCRIPT void OnWeaponWasPickedUp(int playerIndex, int weaponSpawnIndex);
    SCRIPT void OnPlayerThrowWeapon(int justDrop, int index, float posx, float posy, float rotx, float roty, float aimx,
                                    float aimy, int player_global_id);
    SCRIPT void OnPlayerRequestingWeaponDrop(int index, float posx, float posy, float rotx, float roty);
    SCRIPT void OnWeaponDropped(int weaponIndex, float posy, float posz, float roty, float rotz, int weaponid,
                                int syncindex);

    // --- Creating and breaking objects during the match
    /// Creates a copy of the object. In an online match, this happens on all devices when the relay has forwarded the
    /// message, so the function returns null. Every device can call it, but only the one that controls "owner" sends
    /// the message, or the host's device if there is no owner. Online, the object must be in the list
    /// `m_NetworkSpawnableObjects` of the ResourcesManager.
    static Ref<SceneObject> CreateOnAllDevices(Ref<SceneObject> original, Vector3 position, Quaternion rotation,
                                               bool syncPosition, Ref<Controller> owner = nullptr);
    /// Creates a copy of the object on all devices. If the object causes damage, "owner" is the fighter who is
    /// responsible for it. "owner" is ignored if "syncPosition" is true. Throws if the object isn't in the list
    /// `m_NetworkSpawnableObjects` of the ResourcesManager.
    SCRIPT void SpawnObject(Ref<SceneObject> objectToSpawn, Vector3 position, Vector3 eulerAngles, bool syncPosition,
                            Ref<Controller> owner = nullptr);
    SCRIPT void SpawnObject(Ref<SceneObject> objectToSpawn, Vector3 position, float rotation, bool syncPosition);
    SCRIPT void OnObjectSpawned(int index, float posy, float posz, float eax, float eay, float eaz, int objtype,
                                int syncindex, int weaponspawnindex, int destructiblepieceindex);
    SCRIPT void DestructivePieceCollide(Vector2 pos, Vector3 force, float multiplier);
    SCRIPT void DestructivePieceCollide(int index, Vector3 force, float multiplier);
    SCRIPT void OnDestructionCollision(int objtype, float posx, float posy, float fx, float fy, float fz,
                                       float multiplier, bool sendCallBack);

    // --- Applying received states of objects
    SCRIPT void SyncObjectUpdate(int index, float posy, float posz, float ry, float rz);
    SCRIPT void SyncSnakeUpdate(int index, int target);
    SCRIPT void SyncalbeOjbAddedForce(int index, int bodyIndex, float fx, float fy, int mode);
    SCRIPT void SyncMapData(Ref<MapInfoSyncableBase> objectToSync);
    SCRIPT void OnMapDataRecieved(float px, float py, const std::string& data);

    // --- Only for external scripts and patches
    SCRIPT engine::LuaTable get_gid_2_player_index_();
    SCRIPT void set_gid_2_player_index_(engine::LuaTable to);
    /// Updates the names above the fighters.
    SCRIPT void UpdateUI();
    SCRIPT void OnDisconnected();
    /// Does nothing, because messages aren't queued in channels.
    SCRIPT static void FlushChannel(int Channel);

private:
    Ref<SceneObject> CreateReceivedObject(const engine::Original& objectTemplate, Vector3 position,
                                          Quaternion rotation = {});
    void AssignOpponentId(Ref<Controller> opponent);
    void SetUpOpponent(Ref<Controller> opponent, int syncIndex);
    int GetNextWeaponSpawnID();
    int GetNextSyncableObjectSpawnID(bool beginFromEnd);
    int GetNextRuntimeDestructiblePieceSpawnID();
    Routine WaitToGetWeapon(Vector2 position, int spawnindex, int syncindex);

    static Ref<MultiplayerManager> instance;
    std::vector<Ref<Controller>> m_Players = std::vector<Ref<Controller>>(4);
    NumberedObjects<WeaponPickUp> mSpawnedWeapons;
    int mSpawnedWeaponsLastIdx = 0;
    // Weapons that were already in the arena when it was loaded.
    std::map<StartPosition, Ref<WeaponPickUp>> mTempPreSpawnedWeapons;
    NumberedObjects<NetworkSyncableObject> mSpawnedSyncableObjects;
    std::vector<Ref<SceneObject>> mReceivedObjects;
    std::map<StartPosition, Ref<DestructiblePiece>> mDestructiblePieces;
    NumberedObjects<DestructiblePiece> mDestructiblePiecesRuntime;
    std::map<StartPosition, Ref<MapInfoSyncableBase>> mMapDataObjectToSync;
};

/// Stores the colors of the players. Only for external scripts and patches. The game uses ControllerHandler::colors.
class MultiplayerManagerAssets : public Component {
public:
    static Ref<MultiplayerManagerAssets> Instance;
    std::vector<Ref<Material>> m_Colors;

    void Created() override;
    std::vector<Ref<Material>> get_Colors();
};

}  // namespace brawl

#pragma once
#include "engine/script/LuaValue.h"
#include "game/Engine.h"

namespace brawl {

/// Gives access to the Lua table "cly2svo", through which the C++ code sends its messages in an online match.
class Cly2SvoRpc {
public:
    /// Contains one function for each message. Fighters are identified by global id or player slot. "conn_id" is the
    /// global id of the fighter who acts, or 0 for this player's fighter. Most positions and directions are
    /// two-dimensional, because all fights take place in one plane. "cur_battle_cnt" is the number of the round.
    /// "mindex" is the number of an object in the arena. "amix" and "amiy" are the direction of the throw.
    class LuaRpc : public engine::LuaTable {
    public:
        using engine::LuaTable::LuaTable;

        // Messages about fighters
        void SendPlayerFightingState(int conn_id, double px, double py, double rx, double ry, int yval, int movetype,
                                     int fightstate, int weapontype) const;
        void SendProjectilePackage(int conn_id, double px, double py, double vx, double vy, int weapontype) const;
        void ShotMoved(int conn_id, int shooter, double startY, double startZ, double y, double z, double velocityY,
                       double velocityZ) const;
        void SendAddedForce(int conn_id, int global_id, int index, double forcex, double forcey, int mode) const;
        void SendAddedLavaForce(int conn_id, int global_id, int index, double forcex, double forcey, int mode) const;
        void SendAddedForceAndPlayBlock(int conn_id, int global_id, int index, double forcex, double forcey,
                                        double forcez, int mode, int player_index) const;
        void WonWithRicochet(int conn_id, int attacker) const;
        void UnitWasDamaged(int conn_id, int from, int to, double damage, int bplayerpaticles, double dirx, double diry,
                            uint8_t dmgtype, int cur_battle_cnt) const;
        void FallOut(int conn_id, double rotx, double roty, double rotz, double rotw, double ptx, double pty,
                     double ptz, int cur_battle_cnt) const;

        // Messages about the match
        void EnterReadyRoom(int conn_id) const;
        void CancelEnterReadyRoom(int conn_id) const;
        void SendReadyUp(int conn_id, int battle_count) const;
        void MapChange(int conn_id, int winnerindex, int maptype, int mapid, const std::string& mappath,
                       const std::string& mapname, int map_owner_id) const;
        void MapInfoSync(int conn_id, float px, float py, const std::string& data, int cur_battle_cnt) const;
        void OnPaySuccess(int conn_id) const;

        // Messages about weapons
        void WeaponPickUp(int conn_id, int playindex, int weaponspawnid, int cur_battle_cnt) const;
        void ClientRequestingWeaponPickUp(int conn_id, int playindex, int weaponspawnid, int cur_battle_cnt) const;
        void RequestingWeaponThrow(int conn_id, int bjustdrop, int index, double posx, double posy, double rotx,
                                   double roty, double amix, double amiy, int cur_battle_cnt) const;
        void ThrowWeapon(int conn_id, int bjustdrop, int index, double posx, double posy, double rotx, double roty,
                         double amix, double amiy, int newWeaponIndex, int syncIndex, int cur_battle_cnt) const;
        void WeaponSpawned(int conn_id, int weaponid, float posy, float posz, int spawnid, int syncindex,
                           int cur_battle_cnt) const;
        void WeaponDropped(int conn_id, int index, double posx, double posy, double rotx, double roty, int weaponid,
                           int syncindex, int cur_battle_cnt) const;
        void GroundWeapoinInit(int conn_id, double posx, double posy, int weaponSpawnIndex, int syncIndex,
                               int cur_battle_cnt) const;

        // Messages about other objects in the arena
        void ObjectDestructionCollision(int conn_id, int type, float posx, float posy, float fx, float fy, float fz,
                                        float multiplayer, int cur_battle_cnt) const;
        void ObjectSpawned(int conn_id, int objindex, float posy, float posz, float ex, float ey, float ez, int objtype,
                           int syncindex, int weaponSpawnindex, int pieceindex, int cur_battle_cnt) const;
        void ObjectUpdate(int conn_id, int index, double posy, double posz, double ry, double rz) const;
        void SnakeUpdate(int conn_id, int index, int target) const;
        void SyncalbeOjbAddedForce(int conn_id, int mindex, int index, float fx, float fy, int mode,
                                   int cur_battle_cnt) const;
        void ObjectHello(int conn_id, int mindex, int currentTravelIndex) const;
    };

    static Cly2SvoRpc& get_Instance();
    /// Reads the Lua table again. Scripts call this after they have added all functions to the table.
    void Init();
    const LuaRpc& get_lua_rpc();
    int get_conn_id();
    void TestRpc();

private:
    Cly2SvoRpc();

    LuaRpc lua_rpc_;
    int conn_id_ = 0;  // always 0, which stands for this player's fighter
};

/// Sends a message of the online match: `SendToMatch([&](auto& rpc, int connection) { rpc.WonWithRicochet(…); })`.
/// Does nothing until the scripts have created their table.
template <class Function>
void SendToMatch(const Function& send) {
    Cly2SvoRpc& rpc = Cly2SvoRpc::get_Instance();
    if (rpc.get_lua_rpc()) send(rpc.get_lua_rpc(), rpc.get_conn_id());
}

}  // namespace brawl

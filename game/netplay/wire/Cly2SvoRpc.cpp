/*
 * Forwards match messages from C++ to functions of a Lua table. One shared instance holds the
 * table; Init fills it, and SendToMatch tests it before each send, so messages sent before that
 * are dropped. Every LuaRpc method then hands its own name and its arguments, in unchanged order,
 * to Call. The connection id comes first in each message, and the round number, where there is
 * one, comes last.
 */
#include "game/netplay/wire/Cly2SvoRpc.h"

#include "game/framework/lua/LuaBehaviour.h"

namespace brawl {

Cly2SvoRpc::Cly2SvoRpc() = default;

// The instance is built on the first call and lives until the program ends, so references to it
// stay valid. The private constructor keeps other code from making a second one, whose table Init
// would not fill.
Cly2SvoRpc& Cly2SvoRpc::get_Instance() {
    static Cly2SvoRpc instance;
    return instance;
}

// Replaces the stored table object. Callers get the table by reference through get_lua_rpc, so
// they use the new one from their next send without fetching anything again.
void Cly2SvoRpc::Init() { lua_rpc_ = LuaBehaviour::GetLuaEnv()->GetGlobalTable<LuaRpc>("cly2svo"); }
const Cly2SvoRpc::LuaRpc& Cly2SvoRpc::get_lua_rpc() { return lua_rpc_; }
int Cly2SvoRpc::get_conn_id() { return conn_id_; }
void Cly2SvoRpc::TestRpc() {}

// The string given to Call is the name on the Lua side, so renaming only the C++ method leaves the
// message unchanged, while changing the string or the argument order also requires a change in the
// scripts.
void Cly2SvoRpc::LuaRpc::SendPlayerFightingState(int conn_id, double px, double py, double rx, double ry, int yval,
                                                 int movetype, int fightstate, int weapontype) const {
    Call("SendPlayerFightingState", conn_id, px, py, rx, ry, yval, movetype, fightstate, weapontype);
}
void Cly2SvoRpc::LuaRpc::SendProjectilePackage(int conn_id, double px, double py, double vx, double vy,
                                               int weapontype) const {
    Call("SendProjectilePackage", conn_id, px, py, vx, vy, weapontype);
}
// The start position comes before the current one, and the velocity last. All six are doubles, so
// the compiler will not notice if two pairs are swapped.
void Cly2SvoRpc::LuaRpc::ShotMoved(int conn_id, int shooter, double startY, double startZ, double y, double z,
                                   double velocityY, double velocityZ) const {
    Call("ShotMoved", conn_id, shooter, startY, startZ, y, z, velocityY, velocityZ);
}
void Cly2SvoRpc::LuaRpc::SendAddedForce(int conn_id, int global_id, int index, double forcex, double forcey,
                                        int mode) const {
    Call("SendAddedForce", conn_id, global_id, index, forcex, forcey, mode);
}
// Takes the same arguments as SendAddedForce; only the function name tells the receiver which kind
// of force it is.
void Cly2SvoRpc::LuaRpc::SendAddedLavaForce(int conn_id, int global_id, int index, double forcex, double forcey,
                                            int mode) const {
    Call("SendAddedLavaForce", conn_id, global_id, index, forcex, forcey, mode);
}
// Unlike SendAddedForce, this has a third force component before the mode and a player index at
// the end.
void Cly2SvoRpc::LuaRpc::SendAddedForceAndPlayBlock(int conn_id, int global_id, int index, double forcex, double forcey,
                                                    double forcez, int mode, int player_index) const {
    Call("SendAddedForceAndPlayBlock", conn_id, global_id, index, forcex, forcey, forcez, mode, player_index);
}
void Cly2SvoRpc::LuaRpc::WonWithRicochet(int conn_id, int attacker) const {
    Call("WonWithRicochet", conn_id, attacker);
}
// The damage is a double, but Protocol::kKillingBlow is a float. Passed here it becomes
// 666.666015625, so comparing it with the double 666.666 would fail; compare as float or with a
// tolerance.
void Cly2SvoRpc::LuaRpc::UnitWasDamaged(int conn_id, int from, int to, double damage, int bplayerpaticles, double dirx,
                                        double diry, uint8_t dmgtype, int cur_battle_cnt) const {
    Call("UnitWasDamaged", conn_id, from, to, damage, bplayerpaticles, dirx, diry, dmgtype, cur_battle_cnt);
}
// Four rotation components come first, then the three of the point, unlike the messages that put
// the position before the rotation.
void Cly2SvoRpc::LuaRpc::FallOut(int conn_id, double rotx, double roty, double rotz, double rotw, double ptx,
                                 double pty, double ptz, int cur_battle_cnt) const {
    Call("FallOut", conn_id, rotx, roty, rotz, rotw, ptx, pty, ptz, cur_battle_cnt);
}
void Cly2SvoRpc::LuaRpc::EnterReadyRoom(int conn_id) const { Call("EnterReadyRoom", conn_id); }
void Cly2SvoRpc::LuaRpc::CancelEnterReadyRoom(int conn_id) const { Call("CancelEnterReadyRoom", conn_id); }
void Cly2SvoRpc::LuaRpc::SendReadyUp(int conn_id, int battle_count) const {
    Call("SendReadyUp", conn_id, battle_count);
}
void Cly2SvoRpc::LuaRpc::MapChange(int conn_id, int winnerindex, int maptype, int mapid, const std::string& mappath,
                                   const std::string& mapname, int map_owner_id) const {
    Call("MapChange", conn_id, winnerindex, maptype, mapid, mappath, mapname, map_owner_id);
}
void Cly2SvoRpc::LuaRpc::MapInfoSync(int conn_id, float px, float py, const std::string& data,
                                     int cur_battle_cnt) const {
    Call("MapInfoSync", conn_id, px, py, data, cur_battle_cnt);
}
void Cly2SvoRpc::LuaRpc::OnPaySuccess(int conn_id) const { Call("OnPaySuccess", conn_id); }
void Cly2SvoRpc::LuaRpc::WeaponPickUp(int conn_id, int playindex, int weaponspawnid, int cur_battle_cnt) const {
    Call("WeaponPickUp", conn_id, playindex, weaponspawnid, cur_battle_cnt);
}
// Has the same arguments as WeaponPickUp, so the two messages differ by name alone.
void Cly2SvoRpc::LuaRpc::ClientRequestingWeaponPickUp(int conn_id, int playindex, int weaponspawnid,
                                                      int cur_battle_cnt) const {
    Call("ClientRequestingWeaponPickUp", conn_id, playindex, weaponspawnid, cur_battle_cnt);
}
void Cly2SvoRpc::LuaRpc::RequestingWeaponThrow(int conn_id, int bjustdrop, int index, double posx, double posy,
                                               double rotx, double roty, double amix, double amiy,
                                               int cur_battle_cnt) const {
    Call("RequestingWeaponThrow", conn_id, bjustdrop, index, posx, posy, rotx, roty, amix, amiy, cur_battle_cnt);
}
// Repeats the first nine arguments of RequestingWeaponThrow, then inserts newWeaponIndex and
// syncIndex before the round number. A change to the shared part belongs in both methods.
void Cly2SvoRpc::LuaRpc::ThrowWeapon(int conn_id, int bjustdrop, int index, double posx, double posy, double rotx,
                                     double roty, double amix, double amiy, int newWeaponIndex, int syncIndex,
                                     int cur_battle_cnt) const {
    Call("ThrowWeapon", conn_id, bjustdrop, index, posx, posy, rotx, roty, amix, amiy, newWeaponIndex, syncIndex,
         cur_battle_cnt);
}
void Cly2SvoRpc::LuaRpc::WeaponSpawned(int conn_id, int weaponid, float posy, float posz, int spawnid, int syncindex,
                                       int cur_battle_cnt) const {
    Call("WeaponSpawned", conn_id, weaponid, posy, posz, spawnid, syncindex, cur_battle_cnt);
}
// Here the weapon id follows the rotation, whereas in WeaponSpawned it comes directly after the
// connection id.
void Cly2SvoRpc::LuaRpc::WeaponDropped(int conn_id, int index, double posx, double posy, double rotx, double roty,
                                       int weaponid, int syncindex, int cur_battle_cnt) const {
    Call("WeaponDropped", conn_id, index, posx, posy, rotx, roty, weaponid, syncindex, cur_battle_cnt);
}
// The spelling of this name is part of the message, as in SyncalbeOjbAddedForce. Correcting it
// here alone would make Call ask for a different function.
void Cly2SvoRpc::LuaRpc::GroundWeapoinInit(int conn_id, double posx, double posy, int weaponSpawnIndex, int syncIndex,
                                           int cur_battle_cnt) const {
    Call("GroundWeapoinInit", conn_id, posx, posy, weaponSpawnIndex, syncIndex, cur_battle_cnt);
}
void Cly2SvoRpc::LuaRpc::ObjectDestructionCollision(int conn_id, int type, float posx, float posy, float fx, float fy,
                                                    float fz, float multiplayer, int cur_battle_cnt) const {
    Call("ObjectDestructionCollision", conn_id, type, posx, posy, fx, fy, fz, multiplayer, cur_battle_cnt);
}
void Cly2SvoRpc::LuaRpc::ObjectSpawned(int conn_id, int objindex, float posy, float posz, float ex, float ey, float ez,
                                       int objtype, int syncindex, int weaponSpawnindex, int pieceindex,
                                       int cur_battle_cnt) const {
    Call("ObjectSpawned", conn_id, objindex, posy, posz, ex, ey, ez, objtype, syncindex, weaponSpawnindex, pieceindex,
         cur_battle_cnt);
}
// Carries no round number, like SnakeUpdate and ObjectHello, so the message itself does not tell
// which round it belongs to.
void Cly2SvoRpc::LuaRpc::ObjectUpdate(int conn_id, int index, double posy, double posz, double ry, double rz) const {
    Call("ObjectUpdate", conn_id, index, posy, posz, ry, rz);
}
void Cly2SvoRpc::LuaRpc::SnakeUpdate(int conn_id, int index, int target) const {
    Call("SnakeUpdate", conn_id, index, target);
}
void Cly2SvoRpc::LuaRpc::SyncalbeOjbAddedForce(int conn_id, int mindex, int index, float fx, float fy, int mode,
                                               int cur_battle_cnt) const {
    Call("SyncalbeOjbAddedForce", conn_id, mindex, index, fx, fy, mode, cur_battle_cnt);
}
void Cly2SvoRpc::LuaRpc::ObjectHello(int conn_id, int mindex, int currentTravelIndex) const {
    Call("ObjectHello", conn_id, mindex, currentTravelIndex);
}

}  // namespace brawl

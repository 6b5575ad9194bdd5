/*
 * Passes script calls on to the single connection manager and its message dispatcher, and keeps no
 * state of its own. InitCSharpLuaRpc instead refreshes the table in Cly2SvoRpc, which C++ code
 * needs before its messages go out.
 */
#include "game/netplay/wire/ClyExport.h"

#include <sodium.h>

#include "engine/assets/ContentSource.h"
#include "game/netplay/wire/CCly2SvoConnMgr.h"
#include "game/netplay/wire/Cly2SvoRpc.h"

namespace brawl::Lua {

using Network::CCly2SvoConnMgr;

static CLuaRpcDispatcher& GetDispatcher() { return CCly2SvoConnMgr::GetInstance().GetLuaRpcDispatcher(); }

// Returns the result of ConnectSvo directly, whereas StartConnecting goes to the client connection
// and returns nothing.
bool ClyExport::Connnet(const std::string& ip, int port) {
    return CCly2SvoConnMgr::GetInstance().ConnectSvo(ip, port, 0);
}
void ClyExport::StartConnecting(const std::string& ip, int port) {
    CCly2SvoConnMgr::GetInstance().GetClientConn().StartConnecting(ip, port);
}
void ClyExport::ShutDown() { CCly2SvoConnMgr::GetInstance().ShutDownSvo(); }

void ClyExport::SetSendRpcTable(const std::string& name) { GetDispatcher().SetSendRpcTable(name); }
void ClyExport::AddSendRpcLuaFunc(const std::string& func_name, const std::string& param_info) {
    GetDispatcher().AddSendRpcLuaFunc(func_name, param_info);
}
void ClyExport::SetRecvRpcTable(const std::string& name) { GetDispatcher().SetRecvRpcTable(name); }
void ClyExport::AddRecvRpcLuaFunc(const std::string& func_name, const std::string& param_info) {
    GetDispatcher().AddRecvRpcLuaFunc(func_name, param_info);
}
void ClyExport::InitCSharpLuaRpc() { Cly2SvoRpc::get_Instance().Init(); }

// Hashes the file's bytes exactly as read, without a key. Trimming the text or changing the hash
// length would give every computer a new id.
std::string ClyExport::GetDeviceID() {
    std::string machine = engine::ReadFile("/etc/machine-id");
    unsigned char hash[16];
    // Each of the 16 bytes becomes two hex digits, plus one terminating zero: 33 characters.
    char text[sizeof(hash) * 2 + 1];
    crypto_generichash(hash, sizeof(hash), reinterpret_cast<const unsigned char*>(machine.data()), machine.size(),
                       nullptr, 0);
    return sodium_bin2hex(text, sizeof(text), hash, sizeof(hash));
}
bool ClyExport::IsAndroid() { return true; }
bool ClyExport::IsIOS() { return false; }

}  // namespace brawl::Lua

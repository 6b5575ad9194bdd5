#pragma once
#include "game/netplay/wire/CLuaRpcDispatcher.h"
#include "game/netplay/wire/CNetClient.h"

namespace brawl::Network {

/// Manages the game's connection to the relay of online matches. Scripts send and receive function calls through it.
/// Each call is the body of a frame. Its length is stored before it, in one, two or four bytes (frame types 0, 1 and
/// 2).
class CCly2SvoConnMgr {
public:
    static CCly2SvoConnMgr& GetInstance();

    Lua::CLuaRpcDispatcher& GetLuaRpcDispatcher();
    const Lua::LuaRpcHandler& GetLuaRpcHandler();
    CNetClient& GetClientConn();

    /// Connects the current scripts. Must be called again after the scripts were restarted.
    void Init();
    void Update();
    bool ConnectSvo(const std::string& ip, int port, uint64_t session_id);
    void ShutDownSvo();

    static void SendRpcData(uint64_t conn_id, const Bytes& data);
    static int OnSmallMessage(Reader& reader);
    static int OnMiddleMessage(Reader& reader);
    static int OnBiglMessage(Reader& reader);
    static int OnSvo2ClyPing(Reader& reader);

private:
    CCly2SvoConnMgr();

    CNetClient client_conn_;
    Lua::CLuaRpcDispatcher luarpc_dispatcher_;
    Lua::LuaRpcHandler luarpc_handler_;
};

}  // namespace brawl::Network

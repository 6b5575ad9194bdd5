#pragma once
#include "game/netplay/wire/CLuaRpcDispatcher.h"
#include "game/netplay/wire/CNetClient.h"

namespace brawl::Network {

/// The game's one connection to the server of online matches, and the scripts' way through it. A call of the scripts
/// travels as the body of a frame, with its length before it: in one byte, two or four, as frame 0, 1 or 2.
class CCly2SvoConnMgr {
public:
    static CCly2SvoConnMgr& GetInstance();

    Lua::CLuaRpcDispatcher& GetLuaRpcDispatcher();
    const Lua::LuaRpcHandler& GetLuaRpcHandler();
    CNetClient& GetClientConn();

    /// Binds the scripts as they are now; once more when they begin anew.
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

#pragma once
#include <functional>
#include <string>
#include <vector>

#include "engine/script/Lua.h"
#include "game/Engine.h"
#include "game/netplay/wire/Bytes.h"

namespace brawl::Lua {

using Network::Bytes;

/// Takes the encoded body of one call.
using LuaRpcHandler = std::function<void(uint64_t ConnID, const Bytes& Data)>;

/// Turns calls of the scripts into bytes, and received bytes into calls of the scripts. Both sides register the same
/// functions in the same order, each with one letter per argument:
///
///     b boolean · C H I whole numbers of 1, 2, 4 bytes without sign · h i with sign, 2 and 4 bytes · d number
///     c one character's code · s text up to 255 bytes · S text up to 65,535 bytes
///
/// A body is the function's number in two bytes, then the arguments. The connection id that scripts pass first stays
/// here.
class CLuaRpcDispatcher {
public:
    CLuaRpcDispatcher();

    /// New scripts register all their functions anew.
    void SetLuaState(Ref<engine::Lua> luastate);
    void SetLuaRpcHandler(LuaRpcHandler handler);

    /// Makes an empty global table, which `AddSendRpcLuaFunc` fills with functions to call.
    void SetSendRpcTable(const std::string& name);
    void AddSendRpcLuaFunc(const std::string& func_name, const std::string& param_info);
    /// Makes an empty global table, in which the scripts put the functions that received calls go to.
    void SetRecvRpcTable(const std::string& name);
    void AddRecvRpcLuaFunc(const std::string& func_name, const std::string& param_info);
    /// Looks the receiving functions up anew from now on.
    void ClearRpcLuaFunc();

    /// Calls the scripts with one received body, of which `read_size` bytes of length have been read. Returns the
    /// bytes used, -10 when some are still to come, or another negative number when it fits no function.
    int DispatcherMessage(uint64_t conn_id, Network::Reader& reader, uint32_t data_size, int read_size);

private:
    struct CRpcSendInfo {
        std::string rpctable_name_, func_name_, param_info_;
    };
    struct CRpcFunction {
        engine::LuaFunction luafunc_;  // none until the first call
        std::string func_name_, param_info_;
    };

    static int SendLuaRpc(lua_State* state);
    void Send(lua_State* state, size_t index);
    int FindFunction(CRpcFunction& rpc);

    int dispatcher_id_;
    Ref<engine::Lua> luastate_;
    std::string send_rpc_table_, recb_rpc_table_;
    LuaRpcHandler luarpc_handler_;
    std::vector<CRpcSendInfo> send_rpcfunc_list_;
    std::vector<CRpcFunction> recv_rpcfunc_list_;
};

}  // namespace brawl::Lua

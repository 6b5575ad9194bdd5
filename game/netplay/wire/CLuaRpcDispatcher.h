#pragma once
#include <functional>
#include <string>
#include <vector>

#include "engine/script/Lua.h"
#include "game/Engine.h"
#include "game/netplay/wire/Bytes.h"

namespace brawl::Lua {

using Network::Bytes;

/// Sends the encoded body of one call.
using LuaRpcHandler = std::function<void(uint64_t ConnID, const Bytes& Data)>;

/// Converts calls of Lua functions to bytes, and received bytes to calls of Lua functions. Both sides must register the
/// same functions in the same order. Each argument has a letter for its type:
///
///     b boolean · C H I unsigned integers with 1, 2, 4 bytes · h i signed integers with 2, 4 bytes · d number
///     c the code of one character · s text up to 255 bytes · S text up to 65,535 bytes
///
/// A body contains the number of the function in two bytes, then the arguments. The first argument of a call is the
/// connection id, which isn't sent.
class CLuaRpcDispatcher {
public:
    CLuaRpcDispatcher();

    /// Sets the Lua state. A new state removes all registered functions, so the scripts must register them again.
    void SetLuaState(Ref<engine::Lua> luastate);
    void SetLuaRpcHandler(LuaRpcHandler handler);

    /// Creates an empty global table. `AddSendRpcLuaFunc` adds functions to this table that scripts call to send a
    /// message.
    void SetSendRpcTable(const std::string& name);
    void AddSendRpcLuaFunc(const std::string& func_name, const std::string& param_info);
    /// Creates an empty global table. Scripts must store the functions in this table that handle received messages.
    void SetRecvRpcTable(const std::string& name);
    void AddRecvRpcLuaFunc(const std::string& func_name, const std::string& param_info);
    /// Removes the cached functions that handle received messages, so that replaced functions are found.
    void ClearRpcLuaFunc();

    /// Calls the Lua function for one received body. "read_size" is the size of the length field before the body: one,
    /// two or four bytes. Returns the number of bytes that were read, including the length field. Returns -10 if the
    /// body isn't complete yet, or another negative number if the function couldn't be called.
    int DispatcherMessage(uint64_t conn_id, Network::Reader& reader, uint32_t data_size, int read_size);

private:
    struct CRpcSendInfo {
        std::string rpctable_name_, func_name_, param_info_;
    };
    struct CRpcFunction {
        engine::LuaFunction luafunc_;  // empty until the first call
        std::string func_name_, param_info_;
    };

    static int SendLuaRpc(lua_State* state);
    void Send(lua_State* state, size_t index);
    int FindReceivingFunction(CRpcFunction& rpc);

    int dispatcher_id_;
    Ref<engine::Lua> luastate_;
    std::string send_rpc_table_, recb_rpc_table_;
    LuaRpcHandler luarpc_handler_;
    std::vector<CRpcSendInfo> send_rpcfunc_list_;
    std::vector<CRpcFunction> recv_rpcfunc_list_;
};

}  // namespace brawl::Lua

#pragma once
#include <string>

#include "game/Engine.h"

namespace brawl::Lua {

/// Functions that scripts use to connect to the relay of online matches: register the message functions, bind the table
/// "cly2svo", then connect.
class SCRIPT ClyExport {
public:
    /// Connects without blocking the game. The functions in the Lua table "Cly2SvoConnection" receive the result.
    SCRIPT static void StartConnecting(const std::string& ip, int port);
    SCRIPT static void ShutDown();

    SCRIPT static void SetSendRpcTable(const std::string& name);
    SCRIPT static void AddSendRpcLuaFunc(const std::string& func_name, const std::string& param_info);
    SCRIPT static void SetRecvRpcTable(const std::string& name);
    SCRIPT static void AddRecvRpcLuaFunc(const std::string& func_name, const std::string& param_info);
    /// Makes the game send its messages through the current Lua table "cly2svo".
    SCRIPT static void InitCSharpLuaRpc();

    // --- Only for external scripts and patches
    SCRIPT static bool Connnet(const std::string& ip, int port);
    /// Returns an id that never changes on this computer. It is a hash, so it reveals nothing else about the computer.
    SCRIPT static std::string GetDeviceID();
    /// Always returns true, although the game runs on Linux.
    SCRIPT static bool IsAndroid();
    SCRIPT static bool IsIOS();
};

}  // namespace brawl::Lua

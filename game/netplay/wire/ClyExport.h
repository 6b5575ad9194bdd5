#pragma once
#include <string>

#include "game/Engine.h"

namespace brawl::Lua {

/// The scripts' door to the server of online matches: register the functions, bind "cly2svo", connect.
class SCRIPT ClyExport {
public:
    SCRIPT static bool Connnet(const std::string& ip, int port);
    /// The same, while the game goes on: "Cly2SvoConnection" hears what came of it.
    SCRIPT static void ConnectMeanwhile(const std::string& ip, int port);
    SCRIPT static void ShutDown();

    SCRIPT static void SetSendRpcTable(const std::string& name);
    SCRIPT static void AddSendRpcLuaFunc(const std::string& func_name, const std::string& param_info);
    SCRIPT static void SetRecvRpcTable(const std::string& name);
    SCRIPT static void AddRecvRpcLuaFunc(const std::string& func_name, const std::string& param_info);
    /// The program sends its messages through the table "cly2svo" as it is now.
    SCRIPT static void InitCSharpLuaRpc();

    /// Always the same on one machine, and tells nothing else of it.
    SCRIPT static std::string GetDeviceID();
    SCRIPT static bool IsAndroid();
    SCRIPT static bool IsIOS();
};

}  // namespace brawl::Lua

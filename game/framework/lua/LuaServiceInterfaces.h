#pragma once
#include <cstdint>

#include "engine/script/LuaValue.h"
#include "game/Engine.h"

namespace brawl {

// Lua tables with functions that the running game calls. Don't store the result of `Get`, because scripts may replace
// the tables.

/// The Lua table "ModuleManager", which updates the modules of the scripts in every frame. It is called after the game
/// has started.
class ILuaModuleUpdate : public engine::LuaTable {
public:
    using engine::LuaTable::LuaTable;
    static ILuaModuleUpdate Get();

    void Update(float elapse_second, float real_elapse_second) const;
};

/// The Lua table "TickSystem", which calls the Lua function with the number `func_id`.
class ILuaTickManager : public engine::LuaTable {
public:
    using engine::LuaTable::LuaTable;
    static ILuaTickManager Get();

    void OnTick(uint32_t func_id) const;
};

/// The Lua table "EventManager", which forwards events of the game to the scripts that have subscribed to them.
class ILuaEventManager : public engine::LuaTable {
public:
    using engine::LuaTable::LuaTable;
    static ILuaEventManager Get();

    void FireFromCSharp(int event_id) const;
};

/// The Lua table "GMConsole", which executes the commands that developers type in the debugger.
class IGMConsole : public engine::LuaTable {
public:
    using engine::LuaTable::LuaTable;
    static IGMConsole Get();

    void OnReceiveMsg(const std::string& msg) const;
};

/// The Lua table "PathLoading", which is notified by the animation of the splash screen.
class IPathLoading : public engine::LuaTable {
public:
    using engine::LuaTable::LuaTable;
    static IPathLoading Get();

    void SplashAnimTrigger(const std::string& msg) const;
};

/// The Lua table "SDKCallbackManager", which receives the results of the platform's SDK, for example after a login.
class ISDKManager : public engine::LuaTable {
public:
    using engine::LuaTable::LuaTable;
    static ISDKManager Get();

    void SDKCallback_FinishInit(int code, const std::string& msg) const;
    void SDKCallback_LoginDone(int code, const std::string& msg) const;
    void SDKCallback_LoginOutDone(int code, const std::string& msg) const;
    void SDKCallback_GetAutoLoginValue() const;
};

namespace Corvale {

/// The Lua table "Language", which translates texts.
class ILanguage : public engine::LuaTable {
public:
    using engine::LuaTable::LuaTable;
    static ILanguage Get();

    /// Returns the name of the font for a type of text.
    std::string GetLanguageResName(int text_type) const;
    std::string GetLanguageContent(const std::string& origal_conent) const;
};

/// The Lua table "Cly2SvoConnection", which is notified when the connection to the game server is opened or closed.
class ICly2SvoConnMgr : public engine::LuaTable {
public:
    using engine::LuaTable::LuaTable;
    static ICly2SvoConnMgr Get();

    void OnConnectFailed(int err_code) const;
    void OnConnected() const;
    void OnDisConnected() const;
};

}  // namespace Corvale
}  // namespace brawl

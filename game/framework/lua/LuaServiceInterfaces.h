#pragma once
#include <cstdint>

#include "engine/script/LuaValue.h"
#include "game/Engine.h"

namespace brawl {

// Services that the scripts do for the running game. Each class is the face of one table of the scripts; `Get` finds
// the table as it is now.

/// "ModuleManager" runs the scripts' modules: every frame, once the game has started.
class ILuaModuleUpdate : public engine::LuaTable {
public:
    using engine::LuaTable::LuaTable;
    static ILuaModuleUpdate Get();

    void Update(float elapse_second, float real_elapse_second) const;
};

/// "TickSystem" calls the function that the scripts gave this number.
class ILuaTickManager : public engine::LuaTable {
public:
    using engine::LuaTable::LuaTable;
    static ILuaTickManager Get();

    void OnTick(uint32_t func_id) const;
};

/// "EventManager" hands the game's events on to the scripts that asked for them.
class ILuaEventManager : public engine::LuaTable {
public:
    using engine::LuaTable::LuaTable;
    static ILuaEventManager Get();

    void FireFromCSharp(int event_id) const;
};

/// "GMConsole" carries out what a developer typed.
class IGMConsole : public engine::LuaTable {
public:
    using engine::LuaTable::LuaTable;
    static IGMConsole Get();

    void OnReceiveMsg(const std::string& msg) const;
};

/// "PathLoading" hears the splash screen's animation.
class IPathLoading : public engine::LuaTable {
public:
    using engine::LuaTable::LuaTable;
    static IPathLoading Get();

    void SplashAnimTrigger(const std::string& msg) const;
};

/// "SDKCallbackManager" hears the publisher's platform.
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

/// "Language" translates.
class ILanguage : public engine::LuaTable {
public:
    using engine::LuaTable::LuaTable;
    static ILanguage Get();

    /// The font for a kind of text.
    std::string GetLanguageResName(int text_type) const;
    std::string GetLanguageContent(const std::string& origal_conent) const;
};

/// "Cly2SvoConnection" hears how the connection to the game server fares.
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

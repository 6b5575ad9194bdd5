#pragma once
#include "engine/script/LuaValue.h"
#include "game/Engine.h"

namespace brawl::Corvale {

/// The description of a user interface, which is an entry in the Lua table "UIPathData".
class SCRIPT IUIPathData : public engine::LuaTable {
public:
    /// Value of `destroy_type` for user interfaces that stay in the cache when only a part of it is released.
    static constexpr int kKeepOnPartialRelease = 2;

    IUIPathData();
    explicit IUIPathData(const engine::LuaTable& entry);

    std::string get_name() const;
    void set_name(const std::string& to);
    /// Returns the bundle that contains the interface, as a path in the folder of bundles.
    std::string get_path() const;
    void set_path(const std::string& to);
    int get_ui_type() const;
    void set_ui_type(int to);
    int get_close_type() const;
    void set_close_type(int to);
    int get_destroy_type() const;
    void set_destroy_type(int to);
};

/// The description of a user interface as a C++ object that is independent of Lua. Only for external scripts and
/// patches.
class SCRIPT UIPathData {
public:
    UIPathData();
    UIPathData(std::string name, std::string path, int ui_type, int close_type, int destroy_type);

    SCRIPT std::string get_name() const;
    SCRIPT void set_name(std::string to);
    SCRIPT std::string get_path() const;
    SCRIPT void set_path(std::string to);
    SCRIPT int get_ui_type() const;
    SCRIPT void set_ui_type(int to);
    SCRIPT int get_close_type() const;
    SCRIPT void set_close_type(int to);
    SCRIPT int get_destroy_type() const;
    SCRIPT void set_destroy_type(int to);

private:
    std::string mName;
    std::string mPath;
    int mUIType = 0;
    int mCloseType = 0;
    int mDestroyType = 0;
};

/// Functions that give scripts information about the system.
class SCRIPT LuaDataMgr {
public:
    /// Returns the Lua function `setfenv`, which changes the environment of a function. Returns nil if Lua has no such
    /// function.
    SCRIPT static engine::LuaFunction get_setfenv();
    /// Returns the type of the network connection: 0 = none, 1 = local network, 2 = mobile network.
    SCRIPT static int GetNetWorkState();
    SCRIPT static double GetRealTimeSinceStartup();

private:
    static engine::LuaFunction mSetfenv;
};

}  // namespace brawl::Corvale

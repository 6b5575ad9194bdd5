#pragma once
#include "engine/script/LuaValue.h"
#include "game/Engine.h"

namespace brawl::Corvale {

/// How the scripts describe an interface: an entry of their table "UIPathData".
class SCRIPT IUIPathData : public engine::LuaTable {
public:
    static constexpr int kKeepOnPartialRelease = 2;  ///< a destroy_type

    IUIPathData();
    explicit IUIPathData(const engine::LuaTable& entry);

    std::string get_name() const;
    void set_name(const std::string& to);
    /// The bundle's file below the folder of bundles.
    std::string get_path() const;
    void set_path(const std::string& to);
    int get_ui_type() const;
    void set_ui_type(int to);
    int get_close_type() const;
    void set_close_type(int to);
    int get_destroy_type() const;
    void set_destroy_type(int to);
};

/// The same as a record of its own.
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

/// What the scripts need of the machine.
class SCRIPT LuaDataMgr {
public:
    /// The scripts' function of that name, which gives a function another environment; nil while there is none.
    SCRIPT static engine::LuaFunction get_setfenv();
    /// 0 without a network, 2 over a carrier's data network, otherwise 1.
    SCRIPT static int GetNetWorkState();
    SCRIPT static float GetRealTimeSinceStartup();

private:
    static engine::LuaFunction mSetfenv;
};

}  // namespace brawl::Corvale

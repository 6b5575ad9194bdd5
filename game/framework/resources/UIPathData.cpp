/*
 * Keeps the five properties of a user interface entry in two forms: `IUIPathData` looks each one
 * up in a Lua table by its key, while `UIPathData` holds them in its own members. A change made
 * through one form doesn't reach the other. The static functions of `LuaDataMgr` work without
 * either and give scripts a Lua function, the network state and the running time.
 */
#include "game/framework/resources/UIPathData.h"

#include <ifaddrs.h>
#include <net/if.h>

#include <string_view>

#include "game/framework/lua/LuaBehaviour.h"

namespace brawl::Corvale {

IUIPathData::IUIPathData() = default;
IUIPathData::IUIPathData(const engine::LuaTable& entry) : LuaTable(entry) {}

std::string IUIPathData::get_name() const { return Get<std::string>("name"); }
void IUIPathData::set_name(const std::string& to) { Set("name", to); }
std::string IUIPathData::get_path() const { return Get<std::string>("path"); }
void IUIPathData::set_path(const std::string& to) { Set("path", to); }
int IUIPathData::get_ui_type() const { return Get<int>("ui_type"); }
void IUIPathData::set_ui_type(int to) { Set("ui_type", to); }
int IUIPathData::get_close_type() const { return Get<int>("close_type"); }
void IUIPathData::set_close_type(int to) { Set("close_type", to); }
int IUIPathData::get_destroy_type() const { return Get<int>("destroy_type"); }
void IUIPathData::set_destroy_type(int to) { Set("destroy_type", to); }

UIPathData::UIPathData() = default;
UIPathData::UIPathData(std::string name, std::string path, int ui_type, int close_type, int destroy_type) {
    set_name(std::move(name));
    set_path(std::move(path));
    set_ui_type(ui_type);
    set_close_type(close_type);
    set_destroy_type(destroy_type);
}

std::string UIPathData::get_name() const { return mName; }
void UIPathData::set_name(std::string to) { mName = std::move(to); }
std::string UIPathData::get_path() const { return mPath; }
void UIPathData::set_path(std::string to) { mPath = std::move(to); }
int UIPathData::get_ui_type() const { return mUIType; }
void UIPathData::set_ui_type(int to) { mUIType = to; }
int UIPathData::get_close_type() const { return mCloseType; }
void UIPathData::set_close_type(int to) { mCloseType = to; }
int UIPathData::get_destroy_type() const { return mDestroyType; }
void UIPathData::set_destroy_type(int to) { mDestroyType = to; }

engine::LuaFunction LuaDataMgr::mSetfenv;

// The function is looked up among the Lua globals and then kept. While the lookup finds nothing,
// `mSetfenv` stays empty and the next call tries again. A Lua environment must exist until the
// lookup has succeeded.
engine::LuaFunction LuaDataMgr::get_setfenv() {
    if (!mSetfenv) mSetfenv = LuaBehaviour::GetLuaEnv()->get_globals().Get<engine::LuaFunction>("setfenv");
    return mSetfenv;
}

int LuaDataMgr::GetNetWorkState() {
    constexpr int kNone = 0, kLocal = 1, kCarrier = 2;
    ifaddrs* all = nullptr;
    if (getifaddrs(&all) != 0) return kNone;
    int state = kNone;
    for (const ifaddrs* interface = all; interface; interface = interface->ifa_next) {
        constexpr unsigned kUp = IFF_UP | IFF_RUNNING;
        // An entry can have a null address, so the pointer is tested before the family is read.
        bool hasAddress = interface->ifa_addr &&
                          (interface->ifa_addr->sa_family == AF_INET || interface->ifa_addr->sa_family == AF_INET6);
        if (!hasAddress || (interface->ifa_flags & kUp) != kUp || interface->ifa_flags & IFF_LOOPBACK) continue;
        std::string_view name = interface->ifa_name;
        bool modem = name.starts_with("ww") || name.starts_with("ppp");
        // A local connection outranks a modem whatever their order in the list: with `ppp0` before
        // `eth0`, the state goes from 2 to 1, and in the reverse order it stays 1.
        if (!modem) state = kLocal;
        if (modem && state == kNone) state = kCarrier;
    }
    // `name` points into this list, so it can't be used after this.
    freeifaddrs(all);
    return state;
}

double LuaDataMgr::GetRealTimeSinceStartup() { return Time::get_realtimeSinceStartup(); }

}  // namespace brawl::Corvale

#include "game/hotpatch/binding/HotfixFieldObject.h"

#include "engine/script/Bridge.h"
#include "game/hotpatch/module/DLog.h"
#include "game/hotpatch/module/HotfixRunner.h"

namespace brawl::HotPatch {

using engine::Replacements;

HotfixFieldObject::HotfixFieldObject(const engine::Type& type, const engine::Method& method, engine::Replacement bridge,
                                     engine::LuaMachine& machine)
    : type(type), method(method), bridge(std::move(bridge)), machine(machine) {}

void HotfixFieldObject::Release() { Replacements::Set(method, nullptr); }

template <class Call>
LuaValue HotfixFieldObject::Unpatched(const Call& call) {
    const PatchModule* module = HotfixRunner::get_appdomain();
    Replacements::Set(method, nullptr);
    LuaValue result;
    try {
        result = call();
    } catch (const std::exception& error) {
        DLog::LogException(error);
    }
    if (HotfixRunner::get_appdomain() == module) Replacements::Set(method, bridge);  // else the module was taken back
    return result;
}

LuaValue HotfixFieldObject::Run(engine::LuaFunction callback) {
    return Unpatched([&] { return callback.Call<LuaValue>(); });
}

LuaValue HotfixFieldObject::Invoke(LuaValue obj, LuaValue p1, LuaValue p2, LuaValue p3, LuaValue p4, LuaValue p5,
                                   LuaValue p6, LuaValue p7, LuaValue p8, LuaValue p9, LuaValue p10) {
    const LuaValue parameters[] = {p1, p2, p3, p4, p5, p6, p7, p8, p9, p10};
    return Unpatched([&] { return engine::CallMethod(machine, type, method, obj, parameters); });
}

}  // namespace brawl::HotPatch

#include "game/hotpatch/binding/HotfixFieldObject.h"

#include "engine/script/PatchAccess.h"
#include "game/hotpatch/binding/TypeBuffer.h"
#include "game/hotpatch/module/DLog.h"
#include "game/hotpatch/module/HotfixRunner.h"

namespace brawl::HotPatch {

using engine::Replacements;

HotfixFieldObject::HotfixFieldObject(const engine::Type& type, const engine::Method& method,
                                     engine::Replacement replacement, engine::LuaMachine& machine)
    : type(type), method(method), replacement(std::move(replacement)), machine(machine) {}

std::shared_ptr<HotfixFieldObject> HotfixFieldObject::ReplaceMethod(const std::string& typeName,
                                                                    const std::string& slot,
                                                                    const std::string& functionName,
                                                                    engine::LuaFunction function) {
    const engine::Type* found = TypeBuffer::GetTypeByFullName(typeName);
    if (!found) return nullptr;
    const engine::Method* method = found->FindMethodByPatchName(slot);
    if (!method) {
        DLog::LogErrorFormat("type field:{0}.{1} not find!", {typeName, slot});
        TypeBuffer::LogPossibleSlots(*found, slot);
        return nullptr;
    }
    const std::vector<std::string> names{typeName, std::string(method->name), functionName};
    if (!function) {
        DLog::LogErrorFormat("{0}.{1} Replace {2}", names);
        return nullptr;
    }
    engine::Replacement replacement = engine::CreateScriptReplacement(*found, *method, function);
    Replacements::Set(*method, replacement);
    DLog::LogFormat("{0}.{1} Replace {2}", names);
    return std::make_shared<HotfixFieldObject>(*found, *method, replacement, *function.get_machine());
}

void HotfixFieldObject::Release() { Replacements::Set(method, nullptr); }

template <class Call>
LuaValue HotfixFieldObject::CallWithOriginalMethod(const Call& call) {
    const PatchModule* module = HotfixRunner::get_appdomain();
    Replacements::Set(method, nullptr);
    LuaValue result;
    std::exception_ptr originalError;
    try {
        result = call();
    } catch (const std::exception& error) {
        DLog::LogException(error);
        originalError = std::current_exception();
    }
    engine::SetOriginalError(originalError);
    // Replace the method again, unless the patch was removed meanwhile.
    if (module && HotfixRunner::get_appdomain() == module) Replacements::Set(method, replacement);
    return result;
}

LuaValue HotfixFieldObject::Run(engine::LuaFunction callback) {
    return CallWithOriginalMethod([&] { return callback.Call<LuaValue>(); });
}

LuaValue HotfixFieldObject::Invoke(LuaValue obj, LuaValue p1, LuaValue p2, LuaValue p3, LuaValue p4, LuaValue p5,
                                   LuaValue p6, LuaValue p7, LuaValue p8, LuaValue p9, LuaValue p10, LuaValue p11,
                                   LuaValue p12) {
    const LuaValue parameters[] = {p1, p2, p3, p4, p5, p6, p7, p8, p9, p10, p11, p12};
    return CallWithOriginalMethod([&] { return engine::CallMethod(machine, type, method, obj, parameters, true); });
}

}  // namespace brawl::HotPatch

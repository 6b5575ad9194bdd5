#include "game/hotpatch/module/HotfixRunner.h"

#include <utility>
#include <vector>

#include "engine/script/PatchAccess.h"
#include "game/framework/util/TemplateReplacement.h"
#include "game/hotpatch/binding/HotfixTypeMethodBinding.h"
#include "game/hotpatch/binding/RefType.h"
#include "game/hotpatch/module/DLog.h"
#include "game/lobby/messages/MessageTypes.h"

namespace brawl::HotPatch {

constexpr const char* kEntryClass = "HotfixDll.HotMain";

std::shared_ptr<PatchModule> HotfixRunner::appdomain;
engine::LuaTable HotfixRunner::_hotfixDllRefType;

PatchModule* HotfixRunner::get_appdomain() { return appdomain.get(); }

void HotfixRunner::Init(IHotfixLoad* resLoad) {
    if (appdomain) return;
    // Keeps the module until this function ends, because the module's own code may call `ReleaseAll`.
    const auto module = appdomain = std::make_shared<PatchModule>();
    RuntimeLoad emptyLoader;
    std::string bytes = (resLoad ? resLoad : &emptyLoader)->GetStream(Util::HotfixDllFileName);
    if (bytes.empty()) return DLog::LogError("加载失败!HotfixDll.dll");
    try {
        MessageTypes::RegisterMessageTypes();
        module->Load(bytes);
    } catch (const std::exception& error) {
        return DLog::LogException(error);
    }
    if (appdomain != module) return;  // the module has removed itself
    if (const PatchClass* entry = module->FindClass(kEntryClass)) {
        _hotfixDllRefType = entry->table;
        CallMainClassFunction("Init");
    }
    if (appdomain == module) HotfixTypeMethodBinding::Init(*module);
}

/// Calls a function of the module's main class. Does nothing if the function doesn't exist.
void HotfixRunner::CallMainClassFunction(const char* functionName) {
    if (!_hotfixDllRefType || !_hotfixDllRefType.HasFunction(functionName)) return;
    try {
        _hotfixDllRefType.Call(functionName);
    } catch (const std::exception& error) {
        DLog::LogErrorFormat("TryInvokeMethodReturn type:{0} name:{1}", {kEntryClass, functionName});
        DLog::LogException(error);
    }
}

void HotfixRunner::ReleaseAll() {
    const auto module = std::exchange(appdomain, nullptr);  // the module's own code may call this function again
    if (!module) return;
    CallMainClassFunction("Release");
    _hotfixDllRefType = {};
    HotfixTypeMethodBinding::Release(*module);
    TemplateReplacement::ReleaseAll();
}

bool HotfixRunner::ReplaceField(const engine::Type& type, const std::string& fieldName, engine::LuaFunction info) {
    const std::string name(type.name);
    if (const engine::Method* method = type.FindMethodByPatchName(fieldName)) {
        engine::Replacements::Set(*method,
                                  info ? engine::CreateScriptReplacement(type, *method, info) : engine::Replacement());
    } else if (!TemplateReplacement::TrySetReplacement(name, fieldName, info)) {
        DLog::LogErrorFormat("ReplaceField type:{0}, fieldName:{1} not found!", {name, fieldName});
        return false;
    }
    DLog::LogFormat(info ? "ReplaceField type:{0}, fieldName:{1}" : "ReplaceField type:{0}, fieldName:{1} as null!",
                    {name, fieldName});
    return true;
}

}  // namespace brawl::HotPatch

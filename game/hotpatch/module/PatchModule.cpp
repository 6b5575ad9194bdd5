/*
 * Turns the bytes of a patch into classes that C++ code can look up. Load checks the bytes, hands
 * the prelude a table of C++ functions, runs the patch, and then copies the declarations from the
 * table that the prelude returned. Those copies hold tables and functions of the module's own Lua
 * environment. The helpers before Load are what Lua code calls back into: they write the log, run
 * coroutines and find the names of types.
 */
#include "game/hotpatch/module/PatchModule.h"

#include <algorithm>
#include <map>

#include "engine/assets/Signature.h"
#include "engine/console/Log.h"
#include "engine/scene/Application.h"
#include "engine/script/PatchAccess.h"
#include "game/Engine.h"
#include "game/framework/boot/GameException.h"
#include "game/hotpatch/binding/HotfixFieldObject.h"
#include "game/hotpatch/binding/RefType.h"
#include "game/hotpatch/binding/TypeBuffer.h"
#include "game/hotpatch/module/DLog.h"
#include "game/hotpatch/module/HotfixRunner.h"
#include "game/hotpatch/module/ModulePrelude.h"

namespace brawl::HotPatch {

using engine::LuaFunction;
using engine::LuaTable;
using engine::LuaValue;

namespace {

constexpr std::string_view kFormatLine = "-- HotfixDll 1";  // identifies a patch module and the version of its format

/// Checks the signature and the first line of a module, and returns its Lua code. The signature is optional if a
/// developer has started the game with --content.
std::string_view CheckAndGetCode(std::string_view bytes) {
    // A non-empty content option marks a developer's start. Even then, a module that contains a
    // signature line is checked, so a wrong signature is noticed before the module is delivered to
    // players.
    bool isDeveloper = !engine::Application::get_options().content.empty();
    if (!isDeveloper || bytes.find("\nsignature ") != std::string_view::npos) bytes = engine::CheckSignature(bytes);
    // This comes after the signature check, so for a signed module it looks at the text which that
    // check returned.
    if (!bytes.starts_with(kFormatLine))
        throw GameException(fmt::format("this isn't a patch module: its first line must be '{}'", kFormatLine));
    return bytes;
}

// The level must be one of the four names in the map. For another name, at() throws
// std::out_of_range and nothing is logged.
void WriteLog(std::string level, std::string text) {
    static const std::map<std::string, engine::LogLevel> kLevels{{"Info", engine::LogLevel::Info},
                                                                 {"Warning", engine::LogLevel::Warning},
                                                                 {"Error", engine::LogLevel::Error},
                                                                 {"Assert", engine::LogLevel::Assert}};
    engine::Log::Write(kLevels.at(level), text);
}

/// Starts a Lua routine, and waits until it ends. If this coroutine is stopped, the Lua routine is stopped, too. So is
/// a C++ coroutine for which the Lua routine is waiting, because this is usually the original method.
Routine RunRoutine(LuaFunction start, LuaFunction body) {
    // Lives in the coroutine's frame, so its destructor runs both when the routine ends and when
    // it is stopped from outside. It sets "done" before it stops the routine under "due", so Lua
    // already sees the end while that routine is being stopped.
    struct RunningRoutine {
        LuaTable table;
        ~RunningRoutine() {
            if (!table) return;
            table.Set("done", true);
            table.Get<Routine>("due").Stop();
        }
    } run{start.Call<LuaTable>(body)};
    // The table is shared with Lua and asked again at each check. If Lua returned no table, there
    // is nothing to wait for, and the routine ends at once without an error.
    co_await Until{[&] { return !run.table || run.table.Get<bool>("done"); }};
    // A failure in Lua arrives as a flag and becomes an exception here, so that the code waiting
    // for this routine learns of it.
    if (run.table && run.table.Get<bool>("hasFailed")) throw GameException("the patch of this coroutine has failed");
}

std::string NameOf(LuaValue classTable) {
    auto* type = classTable.As<const engine::Type*>();
    if (!type) throw GameException("the arguments of an annotation must be classes or texts");
    return std::string(type->name);
}

std::vector<Annotation> ReadAnnotations(const LuaTable& from) {
    std::vector<Annotation> annotations;
    // Lua lists start at 1, so the last index is the count itself.
    for (int i = 1; i <= from.get_count(); ++i) {
        LuaTable note = from.Get<LuaTable>(i);
        annotations.push_back({note.Get<std::string>("FullName"), note.Get<std::vector<std::string>>("arguments")});
    }
    return annotations;
}

}  // namespace

PatchModule::PatchModule() : lua(std::make_unique<engine::Lua>()) {}
// Members are destroyed in reverse order, so the classes release their Lua tables and functions
// before the Lua environment goes away. Keep "lua" declared before "classes".
PatchModule::~PatchModule() = default;

void PatchModule::Load(const std::string& bytes) {
    std::string_view text = CheckAndGetCode(bytes);
    LuaTable native = lua->NewTable(), log = lua->NewTable(), util = lua->NewTable();
    using Formatted = std::function<void(std::string, std::vector<std::string>)>;
    // The Lua value just switches the log: any value that counts as true installs a new
    // VentrelLog, and otherwise null is set.
    log.Set("Set", std::function<void(LuaValue)>(
                       [](LuaValue to) { DLog::Set(to ? std::make_shared<VentrelLog>() : nullptr); }));
    log.Set("Log", std::function<void(std::string)>(&DLog::Log));
    log.Set("LogError", std::function<void(std::string)>(&DLog::LogError));
    // Lua passes a text, but LogException takes an exception, so the text is wrapped in one.
    log.Set("LogException",
            std::function<void(std::string)>([](std::string text) { DLog::LogException(std::runtime_error(text)); }));
    log.Set("LogFormat", Formatted(&DLog::LogFormat));
    log.Set("LogWarningFormat", Formatted(&DLog::LogWarningFormat));
    log.Set("LogErrorFormat", Formatted(&DLog::LogErrorFormat));
    native.Set("ReplaceField", std::function<bool(std::string, std::string, LuaFunction)>(
                                   [](std::string type, std::string field, LuaFunction function) {
                                       // An unknown type name gives null. Lua then gets false, and
                                       // ReplaceField isn't called.
                                       const engine::Type* found = TypeBuffer::GetTypeByFullName(type);
                                       return found && HotfixRunner::ReplaceField(*found, field, function);
                                   }));
    native.Set("Bind",
               std::function<std::shared_ptr<HotfixFieldObject>(std::string, std::string, std::string, LuaFunction)>(
                   &HotfixFieldObject::ReplaceMethod));
    native.Set("ReleaseAll", std::function<void()>(&HotfixRunner::ReleaseAll));
    util.Set("GetRuntimePlatform", std::function<std::string()>(&Util::GetRuntimePlatform));
    native.Set("DLog", log);
    native.Set("Util", util);
    native.Set("Log", std::function<void(std::string, std::string)>(&WriteLog));
    native.Set("Routine", std::function<Routine(LuaFunction, LuaFunction)>(&RunRoutine));
    native.Set("NameOf", std::function<std::string(LuaValue)>(&NameOf));
    native.Set("RefType", std::function<std::shared_ptr<RefType>(LuaValue)>(
                              [](LuaValue typeOrInstance) { return std::make_shared<RefType>(typeOrInstance); }));
    // The prelude must run before the patch, which uses its functions. The returned table is kept,
    // because it is read after the patch has run.
    LuaTable declaredClasses = lua->Load(kModulePrelude, "prelude").Call<LuaTable>(native);
    lua->Run(text, "HotfixDll");

    // The classes are copied after the whole script has run. If the script throws, this loop isn't
    // reached and "classes" stays as it was. A second Load would append to the classes of the
    // first.
    for (int i = 1; i <= declaredClasses.get_count(); ++i) {
        LuaTable info = declaredClasses.Get<LuaTable>(i);
        PatchClass patchClass{info.Get<std::string>("FullName"),
                              info.Get<LuaTable>("table"),
                              ReadAnnotations(info.Get<LuaTable>("annotations")),
                              {},
                              info.Get<std::vector<std::string>>("holders")};
        LuaTable methods = info.Get<LuaTable>("methods");
        for (int j = 1; j <= methods.get_count(); ++j) {
            LuaTable method = methods.Get<LuaTable>(j);
            patchClass.methods.push_back({method.Get<std::string>("name"), method.Get<LuaFunction>("body"),
                                          ReadAnnotations(method.Get<LuaTable>("annotations"))});
        }
        classes.push_back(std::move(patchClass));
    }
}

// The pointer leads into the vector, so it is valid until another Load adds classes or the module
// is destroyed. Returns null for an unknown name.
const PatchClass* PatchModule::FindClass(const std::string& fullName) const {
    for (const PatchClass& patchClass : classes)
        if (patchClass.FullName == fullName) return &patchClass;
    return nullptr;
}

}  // namespace brawl::HotPatch

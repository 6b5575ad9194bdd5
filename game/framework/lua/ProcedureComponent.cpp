#include "game/framework/lua/ProcedureComponent.h"

#include "engine/assets/ContentSource.h"
#include "engine/store/SafePath.h"
#include "game/framework/boot/GameEntry.h"
#include "game/framework/boot/GameException.h"
#include "game/framework/boot/Log.h"
#include "game/framework/lua/LuaComponent.h"
#include "game/framework/resources/ResourceComponent.h"

namespace brawl::GameRuntime {

/// A table is looked for until the scripts have made it.
template <class Table>
static const Table& Find(Table& table) {
    if (!table) table = Table::Get();
    return table;
}

void ProcedureComponent::SetUpdateLuaProcedure(bool to) { need_update_lua_procedure_ = to; }

void ProcedureComponent::Update() {
    if (need_update_lua_procedure_ && Find(lua_procedure_manager_))
        lua_procedure_manager_.Update(Time::get_deltaTime(), Time::get_unscaledDeltaTime());
}

void ProcedureComponent::InitResources() {
    GameEntry::Resource->InitResources(
        {this, "OnInitResources", [this] { Find(lua_procedure_manager_).OnInitResources(); }});
}

void ProcedureComponent::LoadLuaBundle() {
    LoadResourceCallbacks::Success success(this, "LuaLoaded", [this](std::string, float, std::any) {
        Log::Info("Load lua bundle sucess.");
        Find(lua_procedure_manager_).OnLuaBundleLoaded();
    });
    LoadReports reports;
    reports.failure = {this, "LuaFailed",
                       [](std::string name, LoadResourceStatus status, std::string message, std::any) {
                           Log::Warning("[LuaComponent] load lua bundle : " + name + " failed");
                           Log::Fatal(ToString(status) + " " + message);
                       }};
    GameEntry::Resource->LoadLuaResourceImmediate(GameEntry::Lua->GetLuaBundleName(), 0, {success, reports});
}

std::string ProcedureComponent::ReadTextFromStreamingAssetsPath(const std::string& path) {
    auto file = engine::ResolveBelow(GameEntry::Resource->get_ReadOnlyPath(), path);
    try {
        if (file) return engine::ReadFile(*file);
        Log::Info("'{0}' leads out of the program's own files.", path);
    } catch (const std::exception& error) {
        Log::Info(error.what());
    }
    return "";
}

void ProcedureComponent::GrantPermission(int) { OnPermissionGrantCallBack(1); }
void ProcedureComponent::OnPermissionGrantCallBack(int result) {
    Find(lua_procedure_manager_).OnPermissionGrantCallBack(result);
}

static constexpr const char* kNoDownloads = "Resources can't be updated or repaired: this version can't download yet.";

void ProcedureComponent::UpdateVersionList(int, int, int, int) {
    std::string address = GameEntry::Resource->get_UpdatePrefixUri();
    Find(lua_check_version_procedure_).UpdateVersionListFailureCallback(address, kNoDownloads);
}
void ProcedureComponent::CheckResources() { throw GameException(kNoDownloads); }
void ProcedureComponent::UpdateResources() { throw GameException(kNoDownloads); }
void ProcedureComponent::CheckResourceFix() { throw GameException(kNoDownloads); }
bool ProcedureComponent::ConfirmResourceOK() { throw GameException(kNoDownloads); }

}  // namespace brawl::GameRuntime

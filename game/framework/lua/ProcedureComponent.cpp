/*
 * Turns calls from scripts into requests to the resource component, and hands the outcomes back
 * through callbacks to three Lua tables: one for the boot sequence, one for the version check and
 * one for downloads. A callback fetches its table when the report arrives, so a request can be
 * made before the table has been looked up. UpdateVersionList and LoadLuaBundle share the failure
 * count of ContentTrial: the first pauses it and the second resumes it.
 */
#include "game/framework/lua/ProcedureComponent.h"

#include "engine/assets/ContentSource.h"
#include "engine/assets/ContentTrial.h"
#include "engine/store/SafePath.h"
#include "game/framework/boot/GameEntry.h"
#include "game/framework/boot/GameException.h"
#include "game/framework/boot/Log.h"
#include "game/framework/lua/LuaComponent.h"
#include "game/framework/resources/ResourceComponent.h"

namespace brawl::GameRuntime {

/// Returns a cached Lua table. Looks up the table if the cache is still empty.
template <class Table>
static const Table& GetCachedTable(Table& table) {
    // The parameter is a reference to the member, so the assignment fills the cache itself. If the
    // lookup finds nothing, the member stays empty and the next call tries again. After a success,
    // the same table is used from then on.
    if (!table) table = Table::Get();
    return table;
}

void ProcedureComponent::SetUpdateLuaProcedure(bool to) { need_update_lua_procedure_ = to; }

void ProcedureComponent::Update() {
    // The flag is tested first, so there is no lookup while updates are disabled. If they are
    // enabled before the table exists, the frame is skipped and the next one looks again.
    if (!need_update_lua_procedure_ || !GetCachedTable(lua_procedure_manager_)) return;
    LuaComponent::RunBootStepOrRecover(
        [&] { lua_procedure_manager_.Update(Time::get_deltaTime(), Time::get_unscaledDeltaTime()); });
}

void ProcedureComponent::InitResources() {
    GameEntry::Resource->InitResources({this, "OnInitResources", [this] {
                                            LuaComponent::RunBootStepOrRecover(
                                                [&] { GetCachedTable(lua_procedure_manager_).OnInitResources(); });
                                        }});
}

/// Loads the scripts of the game. From now on, the game keeps its current content, and updates take effect at the next
/// start.
void ProcedureComponent::LoadLuaBundle() {
    // Comes before the load request, so that the scripts and what they load later belong to the
    // same content.
    GameEntry::Resource->GetResourceManager()->get_ContentUpdate().PostponeUpdatesUntilRestart();
    // Ends the pause that UpdateVersionList began.
    engine::ContentTrial::ResumeFailureCount();
    LoadResourceCallbacks::Success success(this, "LuaLoaded", [this](std::string, float, std::any) {
        Log::Info("Load lua bundle sucess.");
        LuaComponent::RunBootStepOrRecover([&] { GetCachedTable(lua_procedure_manager_).OnLuaBundleLoaded(); });
    });
    LoadReports reports;
    // The fatal report is made inside the boot step, so a bundle that can't be loaded takes the
    // same route as an error in OnLuaBundleLoaded.
    reports.failure = {this, "LuaFailed",
                       [](std::string name, LoadResourceStatus status, std::string message, std::any) {
                           Log::Warning("[LuaComponent] load lua bundle : " + name + " failed");
                           LuaComponent::RunBootStepOrRecover([&] { Log::Fatal(ToString(status) + " " + message); });
                       }};
    GameEntry::Resource->LoadLuaResourceImmediate(GameEntry::Lua->GetLuaBundleName(), 0, {success, reports});
}

std::string ProcedureComponent::ReadTextFromStreamingAssetsPath(const std::string& path) {
    // The result is empty if the path leads out of the folder. That case and a failed read are
    // both logged and end at the last return, so a script can't tell them from an empty file.
    auto file = engine::ResolvePathBelow(GameEntry::Resource->get_ReadOnlyPath(), path);
    try {
        if (file) return engine::ReadFile(*file);
        Log::Info("'{0}' is outside of the program's folder.", path);
    } catch (const std::exception& error) {
        Log::Info(error.what());
    }
    return "";
}

// The argument is ignored. The result 1 reaches the script before this call returns.
void ProcedureComponent::GrantPermission(int) { OnPermissionGrantCallBack(1); }
void ProcedureComponent::OnPermissionGrantCallBack(int result) {
    GetCachedTable(lua_procedure_manager_).OnPermissionGrantCallBack(result);
}

// --- Updates and repairs

void ProcedureComponent::UpdateVersionList(int length, int hash_code, int zip_length, int zip_hash_code) {
    engine::ContentTrial::PauseFailureCount();
    // The callbacks are created at the first call and reused, so a repeated download reports to
    // the same pair.
    if (!update_version_list_cbs_)
        update_version_list_cbs_ = std::make_shared<UpdateVersionListCallbacks>(
            UpdateVersionListCallbacks::Result(
                this, "ListDownloaded",
                [this](std::string path, std::string address) {
                    GetCachedTable(lua_check_version_procedure_).UpdateVersionListSuccessCallback(path, address);
                }),
            UpdateVersionListCallbacks::Result(this, "ListFailed", [this](std::string address, std::string reason) {
                GetCachedTable(lua_check_version_procedure_).UpdateVersionListFailureCallback(address, reason);
            }));
    GameEntry::Resource->UpdateVersionList(length, hash_code, zip_length, zip_hash_code, *update_version_list_cbs_);
}

void ProcedureComponent::CheckResources() {
    GameEntry::Resource->CheckResources(
        {this, "Checked",
         [this](bool needsUpdate, int deletedCount, int bundleCount, int64_t totalBytes, int64_t compressedBytes) {
             GetCachedTable(lua_check_version_procedure_)
                 .CheckResourcesCompleteCallback(needsUpdate, deletedCount, bundleCount, totalBytes, compressedBytes);
         }});
}

void ProcedureComponent::CheckResourceFix() {
    GameEntry::Resource->CheckResourceFix(
        {this, "CheckedFix", [this](int bundleCount, int64_t compressedBytes) {
             GetCachedTable(lua_check_version_procedure_).CheckResourcesFixCallback(bundleCount, compressedBytes);
         }});
}

bool ProcedureComponent::ConfirmResourceOK() { return GameEntry::Resource->ConfirmResourceOK(); }

void ProcedureComponent::UpdateResources() {
    using Report = ResourceUpdateReport;
    ContentUpdate& update = GameEntry::Resource->GetResourceManager()->get_ContentUpdate();
    // Builds a callback that looks up the updater's table and passes it to `notify` together with
    // the report. `notify` is captured by copy, because it is a parameter and is gone when the
    // first report arrives.
    auto createCallback = [this](const char* key, auto notify) {
        return Callback<Report>(this, key, [=, this](Report r) { notify(GetCachedTable(lua_resource_updater_), r); });
    };
    auto start = createCallback("UpdateStart", [](const ILuaResourceUpdater& lua, const Report& r) {
        lua.ResourceUpdateStart(r.Name, r.DownloadPath, r.DownloadUri, r.CurrentLength, r.ZipLength, r.RetryCount);
    });
    auto changed = createCallback("UpdateChanged", [](const ILuaResourceUpdater& lua, const Report& r) {
        lua.ResourceUpdateChanged(r.Name, r.DownloadPath, r.DownloadUri, r.CurrentLength, r.ZipLength);
    });
    auto success = createCallback("UpdateSuccess", [](const ILuaResourceUpdater& lua, const Report& r) {
        // The compressed length is passed twice, because the first of the two places holds the
        // current length in the other reports. A finished download of 500 bytes is thus shown as
        // 500 of 500.
        lua.ResourceUpdateSuccess(r.Name, r.DownloadPath, r.DownloadUri, r.ZipLength, r.ZipLength);
    });
    auto failure = createCallback("UpdateFailure", [](const ILuaResourceUpdater& lua, const Report& r) {
        lua.ResourceUpdateFailure(r.Name, r.DownloadUri, r.RetryCount, r.TotalRetryCount, r.ErrorMessage);
    });
    // Added before the update is started below, so that its first reports aren't missed.
    update.Start.Add(start);
    update.Changed.Add(changed);
    update.Success.Add(success);
    update.Failure.Add(failure);
    GameEntry::Resource->UpdateResources({this, "UpdatesFinished", [=, this, &update] {
                                              // The four callbacks are removed before the script
                                              // hears of the end. If the script starts another
                                              // update from there, that call adds its own four,
                                              // and reports don't arrive twice.
                                              update.Start.Remove(start);
                                              update.Changed.Remove(changed);
                                              update.Success.Remove(success);
                                              update.Failure.Remove(failure);
                                              GetCachedTable(lua_resource_updater_).UpdateResourcesCompleteCallback();
                                          }});
}

}  // namespace brawl::GameRuntime

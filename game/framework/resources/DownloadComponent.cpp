/*
 * Connects Lua scripts to the download manager. Init must come first: it takes the manager,
 * forwards its events to the Lua table and creates the helpers that do the transfers. Before that,
 * AddDownload throws and RemoveAllDownload does nothing. The forwarded events cover every download
 * of the manager, not just those added here.
 */
#include "game/framework/resources/DownloadComponent.h"

#include "engine/store/SafePath.h"
#include "game/framework/boot/GameException.h"
#include "game/framework/boot/Log.h"
#include "game/framework/resources/HotLoadPath.h"
#include "game/framework/util/Utility.h"

namespace brawl::GameRuntime {

void DownloadComponent::Init(int agentCount, int flushSize, float timeout) {
    if (download_manager_) return;
    download_manager_ = &GameModuleManager::GetModule<IDownloadManager>();
    // Each event asks GetLuaDownloadManager for the table, so the table is fetched when it is
    // first needed and not during Init.
    auto forward = [this](const char* key, CallbackList<DownloadReport>& event, auto callLua) {
        event.Add({this, key, [=, this](DownloadReport r) { callLua(GetLuaDownloadManager(), r); }});
    };
    using Lua = ILuaDownloadManager;
    forward("Start", download_manager_->DownloadStart, [](const Lua& lua, const DownloadReport& r) {
        lua.OnDownloadStart(r.ID, r.DownloadUri, r.DownloadPath, r.CurrentLength);
    });
    forward("Update", download_manager_->DownloadUpdate, [](const Lua& lua, const DownloadReport& r) {
        lua.OnDownloadUpdate(r.ID, r.DownloadUri, r.DownloadPath, r.CurrentLength);
    });
    forward("Success", download_manager_->DownloadSuccess, [](const Lua& lua, const DownloadReport& r) {
        lua.OnDownloadSuccess(r.ID, r.DownloadUri, r.DownloadPath, r.CurrentLength);
    });
    forward("Failure", download_manager_->DownloadFailure, [](const Lua& lua, const DownloadReport& r) {
        Log::Warning(
            "Download failure, download serial id '{0}', download path '{1}', download uri '{2}', error message '{3}'.",
            {std::to_string(r.ID), r.DownloadPath, r.DownloadUri, r.ErrorMessage});
        lua.OnDownloadFailure(r.ID, r.DownloadUri, r.DownloadPath, r.ErrorMessage);
    });
    download_manager_->FlushSize = flushSize;
    download_manager_->Timeout = timeout;

    // Each helper carries one download at a time, so their number limits the parallel downloads.
    // If one can't be created, the loop ends and the earlier ones stay in use.
    for (int i = 0; i < agentCount; ++i) {
        auto agent = Helper::CreateHelper<DownloadAgentHelperBase>("GameRuntime.VentrelWebRequestDownloadAgentHelper",
                                                                   nullptr, i);
        if (!agent) return Log::Error("Can not create download agent helper.");
        agent->get_object()->set_name("Download Agent Helper - " + std::to_string(i));
        agent->get_object()->SetParent(get_object());
        download_manager_->AddDownloadAgentHelper(agent);
    }
}

int DownloadComponent::AddDownload(const std::string& path, const std::string& uri) {
    if (!download_manager_) throw GameException("Download manager is invalid.");
    // The folders are tried in this order, and the first one that contains the path wins. The
    // manager gets the resolved path, not the text from the script.
    for (const std::string& folder : {HotLoadPath::LocalDataPath, HotLoadPath::LocalTempPath})
        if (auto file = engine::ResolvePathBelow(folder, path)) return download_manager_->AddDownload(*file, uri);
    throw GameException(Format("can't download to '{0}', because it is outside of the folder for downloads", {path}));
}

void DownloadComponent::RemoveAllDownload() {
    // Clears the whole queue of the manager, including downloads that other code has added. No
    // success or failure is reported for them.
    if (download_manager_) download_manager_->RemoveAllDownload();
}

const ILuaDownloadManager& DownloadComponent::GetLuaDownloadManager() {
    if (download_manager_ && !lua_download_manager_) lua_download_manager_ = ILuaDownloadManager::Get();
    return lua_download_manager_;
}

}  // namespace brawl::GameRuntime

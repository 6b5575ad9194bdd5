#pragma once
#include "game/framework/boot/GameComponent.h"
#include "game/framework/lua/LuaBootInterfaces.h"
#include "game/framework/resources/DownloadManager.h"

namespace brawl::GameRuntime {

/// Lets scripts download files from web servers. The progress is reported to the Lua table "DownloadManager".
class SCRIPT DownloadComponent : public GameComponent {
public:
    /// Sets the options for downloads. Only the first call has an effect.
    /// - `agentCount`: maximum number of simultaneous downloads.
    /// - `flushSize`: number of bytes that are collected before they are written to the file.
    /// - `timeout`: seconds to wait for a server that sends nothing.
    SCRIPT void Init(int agentCount, int flushSize, float timeout);
    /// Adds a download and returns its id. `path` must be inside `HotLoadPath.LocalDataPath` or the cache folder.
    SCRIPT int AddDownload(const std::string& path, const std::string& uri);
    SCRIPT void RemoveAllDownload();
    /// Returns the Lua table that receives the progress. It is empty before `Init` was called.
    const ILuaDownloadManager& GetLuaDownloadManager();

private:
    IDownloadManager* download_manager_ = nullptr;
    ILuaDownloadManager lua_download_manager_;
};

}  // namespace brawl::GameRuntime

#pragma once
#include "game/framework/boot/GameComponent.h"
#include "game/framework/lua/LuaBootInterfaces.h"
#include "game/framework/resources/DownloadManager.h"

namespace brawl::GameRuntime {

/// Lets scripts load files from web servers. Their table "DownloadManager" is told how that goes.
class SCRIPT DownloadComponent : public GameComponent {
public:
    /// How many downloads at a time, bytes to gather before they are written, seconds to wait for a silent server. Only
    /// the first call counts.
    SCRIPT void Init(int agentCount, int flushSize, float timeout);
    /// `path` lies below `HotLoadPath.LocalDataPath` or in the cache. The answer is the download's number.
    SCRIPT int AddDownload(const std::string& path, const std::string& uri);
    SCRIPT void RemoveAllDownload();
    /// Empty before `Init`.
    const ILuaDownloadManager& GetLuaDownloadManager();

private:
    IDownloadManager* download_manager_ = nullptr;
    ILuaDownloadManager lua_download_manager_;
};

}  // namespace brawl::GameRuntime

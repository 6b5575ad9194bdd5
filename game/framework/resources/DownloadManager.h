#pragma once
#include <filesystem>
#include <fstream>
#include <limits>
#include <memory>
#include <string>
#include <vector>

#include "game/framework/boot/GameModuleManager.h"
#include "game/framework/resources/DownloadAgentHelper.h"

namespace brawl {

/// Progress of a download. Scripts receive the same data through the Lua table "DownloadManager".
struct DownloadReport {
    int ID = 0;
    std::string DownloadPath, DownloadUri;
    int CurrentLength = 0;     ///< number of bytes received so far
    std::string ErrorMessage;  ///< empty if there was no error
};

/// Downloads files from web servers. The number of agents limits how many files are downloaded at the same time.
///
/// The bytes are first written to "NAME.download". This file is renamed when the download is complete.
class IDownloadManager {
public:
    int FlushSize = 1 << 20;  ///< number of bytes that are collected before they are written
    float Timeout = 30;       ///< maximum time without receiving data, in real seconds

    CallbackList<DownloadReport> DownloadStart, DownloadUpdate, DownloadSuccess, DownloadFailure;

    IDownloadManager();
    virtual ~IDownloadManager();
    virtual void AddDownloadAgentHelper(Ref<DownloadAgentHelperBase> helper) = 0;
    virtual int get_TotalAgentCount() = 0;
    /// Adds a download and returns its id. Downloads with a higher priority start first.
    /// - `maxBytes`: maximum size of the file in bytes. The download fails if the server sends more.
    /// - `neverChanges`: true if the file on the server never changes. An interrupted download can then be continued.
    virtual int AddDownload(const std::string& path, const std::string& uri, int priority = 0,
                            int maxBytes = std::numeric_limits<int>::max(), bool neverChanges = false) = 0;
    virtual void RemoveAllDownload() = 0;
};

class DownloadManager : public GameModule, public IDownloadManager {
public:
    DownloadManager();
    ~DownloadManager() override;
    void Update(float scaledSeconds, float unscaledSeconds) override;

    void AddDownloadAgentHelper(Ref<DownloadAgentHelperBase> helper) override;
    int get_TotalAgentCount() override;
    int AddDownload(const std::string& path, const std::string& uri, int priority, int maxBytes,
                    bool neverChanges) override;
    void RemoveAllDownload() override;

private:
    struct Task {
        int id, priority;
        std::string path, uri;
        int maxBytes;
        bool neverChanges;
    };
    struct Agent {
        Ref<DownloadAgentHelperBase> helper;
        std::unique_ptr<Task> task;  // null if the agent isn't working
        std::ofstream file;
        int length;  // number of received bytes, including `unwrittenBytes`
        std::string unwrittenBytes;
        double lastReceiveTime;  // real time at which the last data was received
    };

    std::vector<Task>::iterator FindNextDownload();
    void StartDownload(Agent& agent, Task task);
    void WriteBytes(Agent& agent, const std::string& bytes, bool isLast);
    void CompleteDownload(Agent& agent);
    void FailDownload(Agent& agent, const std::string& reason, int httpStatus = 0);
    static DownloadReport CreateReport(const Agent& agent);

    std::vector<std::unique_ptr<Agent>> agents;
    std::vector<Task> tasks;
    int lastId = 0;
    double lastUpdateTime = 0;  // in real seconds
};

}  // namespace brawl

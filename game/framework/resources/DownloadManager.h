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

/// What is told of a download. Scripts hear the same through their table "DownloadManager".
struct DownloadReport {
    int ID = 0;
    std::string DownloadPath, DownloadUri;
    int CurrentLength = 0;     ///< bytes in the file so far
    std::string ErrorMessage;  ///< of a failure
};

/// Loads files from web servers, as many at a time as it has agents.
///
/// The bytes go into "NAME.download" beside the target, which gets its name once it is whole.
class IDownloadManager {
public:
    int FlushSize = 1 << 20;  ///< bytes that are gathered before they are written
    float Timeout = 30;       ///< real seconds without a byte

    CallbackList<DownloadReport> DownloadStart, DownloadUpdate, DownloadSuccess, DownloadFailure;

    IDownloadManager();
    virtual ~IDownloadManager();
    virtual void AddDownloadAgentHelper(Ref<DownloadAgentHelperBase> helper) = 0;
    virtual int get_TotalAgentCount() = 0;
    /// Those of higher priority come first. The answer is the download's number, from 1.
    /// - `mostLength`: whoever sends more fails. Without it, 2 GB are the limit.
    /// - `sameForever`: the address will never have other bytes, so a download that was cut off goes on where it ended.
    virtual int AddDownload(const std::string& path, const std::string& uri, int priority = 0,
                            int mostLength = std::numeric_limits<int>::max(), bool sameForever = false) = 0;
    virtual void RemoveAllDownload() = 0;
};

class DownloadManager : public GameModule, public IDownloadManager {
public:
    DownloadManager();
    ~DownloadManager() override;
    void Update(float scaled, float unscaled) override;

    void AddDownloadAgentHelper(Ref<DownloadAgentHelperBase> helper) override;
    int get_TotalAgentCount() override;
    int AddDownload(const std::string& path, const std::string& uri, int priority, int mostLength,
                    bool sameForever) override;
    void RemoveAllDownload() override;

private:
    struct Task {
        int id, priority;
        std::string path, uri;
        int mostLength;
        bool sameForever;
    };
    struct Agent {
        Ref<DownloadAgentHelperBase> helper;
        std::unique_ptr<Task> task;  // none: free
        std::ofstream file;
        int length;  // of the file, with what waits to be written
        std::string waiting;
        double lastByte;  // when it came
    };

    std::vector<Task>::iterator FindNext();
    void Begin(Agent& agent, Task task);
    void Write(Agent& agent, const std::string& bytes, bool isLast);
    void Complete(Agent& agent);
    void Fail(Agent& agent, const std::string& reason);
    static DownloadReport Report(const Agent& agent);

    std::vector<std::unique_ptr<Agent>> agents;
    std::vector<Task> tasks;
    int lastId = 0;
};

}  // namespace brawl

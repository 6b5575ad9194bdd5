#pragma once
#include <filesystem>
#include <map>
#include <string>
#include <vector>

#include "engine/assets/BundleList.h"
#include "game/framework/resources/DownloadManager.h"
#include "game/framework/resources/ResourceCallbacks.h"

namespace brawl {

/// Progress of a resource that is being updated.
struct ResourceUpdateReport {
    std::string Name, DownloadPath, DownloadUri;
    int CurrentLength = 0;  ///< bytes that were already received
    int ZipLength = 0;      ///< total number of bytes
    int RetryCount = 0, TotalRetryCount = 0;
    std::string ErrorMessage;  ///< empty if there was no error
};

/// Downloads the content version that a web server offers into the player's folder. Also replaces missing and damaged
/// files. The server's folder contains packed content, as the build creates it.
///
/// An update can be interrupted at any time and continues at the next start. New bundles are stored beside those of the
/// running version. The signed list that refers to them is written last. The previous list is kept until the game has
/// started successfully with the new one.
class ContentUpdate {
public:
    ContentUpdate();

    /// Folders for the player's content and for the program's content. Updates may delete any file in
    /// `playerFolder`.
    std::filesystem::path playerFolder, programFolder;
    std::string serverAddress;  ///< address of the server's folder
    int maxRetries = 0;

    CallbackList<ResourceUpdateReport> Start, Changed, Success, Failure;

    /// Downloads the signed list of the newest version, and the index files of the bundles in `separateBundles`.
    /// - `length`, `hashCode`: expected values for the list; 0 means that the value isn't checked.
    Routine DownloadBundleLists(std::vector<std::string> separateBundles, int length, int hashCode,
                                UpdateVersionListCallbacks callbacks);

    struct BundleCheckResult {
        int removed = 0;  ///< number of deleted files that were no longer needed
        /// Missing or damaged bundles of the offered version, or of the running version if there is no update.
        std::vector<engine::BundleRecord> missing;
        int64_t get_length() const;
    };
    /// Checks which bundles are missing. If an update is complete, it is installed immediately. If the files can't be
    /// written, the update is postponed until the next start.
    BundleCheckResult InstallUpdateIfComplete();
    /// Downloads the missing bundles. If a download fails, the installed content stays unchanged.
    Routine DownloadMissingBundles(Ref<Component> routineOwner, UpdateResourcesCompleteCallback complete);

    /// Prevents the running game from switching to a new version. Updates that are installed later take effect at the
    /// next start.
    void PostponeUpdatesUntilRestart();

    int get_waitingCount() const;
    int get_updatingCount() const;

private:
    /// A signed list from the server, and the name of the file in which it is stored.
    struct OfferedList {
        std::string file, text;
        engine::BundleList list;
    };
    struct ActiveDownload {
        ResourceUpdateReport report;
        bool isBundle = false, done = false;
    };

    std::string GetDownloadUri(const std::string& file) const;
    int StartDownload(const std::string& path, const std::string& uri, int maxBytes, const ActiveDownload& newDownload);
    void OnDownloadReport(const DownloadReport& download, const CallbackList<ResourceUpdateReport>* listeners);
    Routine DownloadBundle(engine::BundleRecord bundle);
    BundleCheckResult DeleteOldAndFindMissingFiles();
    void InstallUpdate();
    void BackUpBundleList(const std::string& listFile) const;
    int DeleteUnneededFiles();

    IDownloadManager* downloads = nullptr;
    std::vector<OfferedList> offeredLists;          // the list of all common bundles comes last
    std::map<int, ActiveDownload> activeDownloads;  // the key is the id of the download
    int waiting = 0, updating = 0;
    bool postponesUpdates = false;
};

}  // namespace brawl

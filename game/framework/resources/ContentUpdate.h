#pragma once
#include <filesystem>
#include <map>
#include <string>
#include <vector>

#include "engine/assets/BundleList.h"
#include "game/framework/resources/DownloadManager.h"
#include "game/framework/resources/ResourceCallbacks.h"

namespace brawl {

/// What is told of one resource on its way.
struct ResourceUpdateReport {
    std::string Name, DownloadPath, DownloadUri;
    int CurrentLength = 0;  ///< bytes that are here
    int ZipLength = 0;      ///< bytes in all
    int RetryCount = 0, TotalRetryCount = 0;
    std::string ErrorMessage;  ///< of a failure
};

/// Brings the player's folder to the release that a web server offers, and puts back what is missing or damaged here.
/// The server's folder is a packed content folder, as the build makes it.
///
/// What the running release needs is never touched: new bundles come to lie beside the old ones, and the signed list
/// that names them is written last. So an update may end at any moment, and goes on from there the next time. The
/// former list stays until the game has got going with the new one.
class ContentUpdate {
public:
    ContentUpdate();

    std::filesystem::path own, shipped;  ///< the two storage folders; all of the first one belongs to the updates
    std::string address;                 ///< of the server's folder
    int retries = 0;

    CallbackList<ResourceUpdateReport> Start, Changed, Success, Failure;

    /// Learns what the server offers: its list, and the indexes of the bundles that have one of their own.
    /// - `length`, `hashCode`: of the list, where they are known; 0 otherwise.
    Routine FetchLists(std::vector<std::string> bundlesAlone, int length, int hashCode,
                       UpdateVersionListCallbacks callbacks);

    struct Findings {
        int removed = 0;                            ///< files that nobody needed any more
        std::vector<engine::BundleRecord> missing;  ///< of what is offered, or else of what runs here
        int64_t get_length() const;
    };
    /// Also puts an update into force that lacks nothing. What the disk refuses has to wait for another start.
    Findings Check();
    /// Loads what is missing. What can't be had leaves everything as it was.
    Routine Run(Ref<Component> owner, UpdateResourcesCompleteCallback complete);

    /// The game runs with what it has; what comes from now on counts from the next start on.
    void Settle();

    int get_waitingCount() const;
    int get_updatingCount() const;

private:
    /// A signed list of the server, and the file that it belongs into.
    struct Offer {
        std::string file, text;
        engine::BundleList list;
    };
    struct Load {
        ResourceUpdateReport report;
        bool isBundle = false, done = false;
    };

    std::string AddressOf(const std::string& file) const;
    int Begin(const std::string& path, const std::string& uri, int mostLength, const Load& load);
    void Hear(const DownloadReport& news, const CallbackList<ResourceUpdateReport>* told);
    Routine LoadBundle(engine::BundleRecord bundle);
    Findings Compare();
    void PutIntoForce();
    void KeepFormer(const std::string& file) const;
    int ClearAway();

    IDownloadManager* downloads = nullptr;
    std::vector<Offer> offers;  // the common list last
    std::map<int, Load> loads;  // by the number of their download
    int waiting = 0, updating = 0;
    bool isSettled = false;
};

}  // namespace brawl

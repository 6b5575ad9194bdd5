/*
 * Fetches signed bundle lists from a web server, finds the bundles that they need and the disk
 * lacks, downloads those and then puts the lists in place. DownloadBundleLists fills offeredLists,
 * which the later steps filter, install and clear; without offers, only the running version is
 * repaired. Downloads run through the download manager. Its reports are stored in activeDownloads
 * by id, and the coroutines wait there for the done flag. New lists are written only when none of
 * their bundles is missing.
 */
#include "game/framework/resources/ContentUpdate.h"

#include <algorithm>
#include <set>

#include "engine/assets/Assets.h"
#include "engine/assets/BundleStorage.h"
#include "engine/assets/ContentTrial.h"
#include "engine/scene/Application.h"
#include "engine/scene/Routines.h"
#include "engine/store/AtomicFile.h"
#include "engine/web/WebRequest.h"
#include "game/framework/boot/Log.h"

namespace brawl {

using engine::Assets;
using engine::BundleList;
using engine::BundleRecord;
using engine::BundleStorage;
using engine::ContentTrial;

namespace fs = std::filesystem;

namespace {

constexpr const char* kDownloadedLists = "latest";  // folder for downloaded lists that aren't used yet
constexpr int kMaxListBytes = 16 << 20;

double GetRealTime() { return Time::get_realtimeSinceStartup(); }

// Cuts at the last dot, so "ui.main.bundle" becomes "ui.main". A name without a dot stays whole.
std::string WithoutEnding(const std::string& file) { return file.substr(0, file.rfind('.')); }

BundleList ReadList(const std::string& file, const std::string& text) {
    return file == BundleList::kFile ? BundleList::Read(text) : BundleList::ReadIndex(text);
}

std::vector<std::shared_ptr<const BundleStorage>> GetRunningStorages() {
    std::vector<std::shared_ptr<const BundleStorage>> running;
    for (const auto& source : Assets::get_sources())
        if (auto storage = std::dynamic_pointer_cast<const BundleStorage>(source)) running.push_back(storage);
    return running;
}

/// Returns the list with this file name that the running game uses, or an empty list if there is none.
BundleList GetRunningList(const std::string& file) {
    for (const auto& storage : GetRunningStorages())
        if (storage->get_listFile() == file) return storage->get_list();
    return {};
}

}  // namespace

int64_t ContentUpdate::BundleCheckResult::get_length() const {
    int64_t length = 0;
    for (const BundleRecord& bundle : missing) length += static_cast<int64_t>(bundle.length);
    return length;
}

// --- Downloads

ContentUpdate::ContentUpdate() = default;

int ContentUpdate::get_waitingCount() const { return waiting; }
int ContentUpdate::get_updatingCount() const { return updating; }

std::string ContentUpdate::GetDownloadUri(const std::string& file) const {
    return serverAddress + "/" + engine::EscapePath(file);
}

/// Starts a download and returns its id. Stores "newDownload" under this id in "activeDownloads".
int ContentUpdate::StartDownload(const std::string& path, const std::string& uri, int maxBytes,
                                 const ActiveDownload& newDownload) {
    if (!downloads) {
        downloads = &GameModuleManager::GetModule<IDownloadManager>();
        downloads->DownloadStart.Add([this](DownloadReport report) { OnDownloadReport(report, &Start); });
        downloads->DownloadUpdate.Add([this](DownloadReport report) { OnDownloadReport(report, &Changed); });
        downloads->DownloadSuccess.Add([this](DownloadReport report) { OnDownloadReport(report, nullptr); });
        downloads->DownloadFailure.Add([this](DownloadReport report) { OnDownloadReport(report, nullptr); });
    }
    // AddDownload only queues the download, and reports come later from the manager's update, so
    // the entry below exists before the first report looks for it. isBundle also tells the manager
    // that the file never changes, which lets a partial download continue.
    int id = downloads->AddDownload(path, uri, 0, maxBytes, newDownload.isBundle);
    activeDownloads[id] = newDownload;
    return id;
}

/// Called when a download starts, progresses or ends. `listeners` receive the progress of a bundle, and are null if the
/// download has ended.
void ContentUpdate::OnDownloadReport(const DownloadReport& download,
                                     const CallbackList<ResourceUpdateReport>* listeners) {
    auto load = activeDownloads.find(download.ID);
    // The manager also reports downloads that were started elsewhere, for example by
    // DownloadComponent. Their ids are unknown here.
    if (load == activeDownloads.end()) return;
    load->second.report.CurrentLength = download.CurrentLength;
    load->second.report.ErrorMessage = download.ErrorMessage;
    // This flag ends the wait in DownloadBundleLists or DownloadBundle. The result of a bundle
    // isn't announced here, because DownloadBundle must check the file's content first.
    load->second.done = !listeners;
    if (listeners && load->second.isBundle) (*listeners)(load->second.report);
}

// --- Checking the server for updates

Routine ContentUpdate::DownloadBundleLists(std::vector<std::string> separateBundles, int length, int hashCode,
                                           UpdateVersionListCallbacks callbacks) {
    offeredLists.clear();
    std::vector<std::string> files{BundleList::kFile};
    for (const std::string& bundle : separateBundles) files.push_back(BundleList::GetIndexFileName(bundle));
    std::string problem;
    // The main list comes first, and its failure ends the whole check. An index file that can't be
    // loaded or read is skipped, so the other lists are still offered.
    for (const std::string& file : files) {
        int id = StartDownload(playerFolder / kDownloadedLists / file, GetDownloadUri(file), kMaxListBytes, {});
        co_await Until{[=, this] { return activeDownloads[id].done; }};
        std::string failure = activeDownloads.extract(id).mapped().report.ErrorMessage;
        const bool isMainList = file == BundleList::kFile;
        try {
            if (!failure.empty()) throw std::runtime_error(failure);
            std::string text = engine::ReadFile(playerFolder / kDownloadedLists / file);
            if (isMainList && length != 0 && text.size() != size_t(length))
                throw std::runtime_error("the list of files has the wrong length");
            if (isMainList && hashCode != 0 && BundleRecord{"", 0, engine::Sha256(text)}.get_hashCode() != hashCode)
                throw std::runtime_error("the list of files has the wrong checksum");
            // Inserting at the front reverses the order, so the main list, which was loaded first,
            // ends up last. DeleteOldAndFindMissingFiles looks for it there, and InstallUpdate
            // writes it after the index files.
            offeredLists.insert(offeredLists.begin(), {file, text, ReadList(file, text)});
        } catch (const std::exception& error) {
            if (isMainList) problem = error.what();
        }
        if (!problem.empty()) break;
    }
    if (problem.empty())
        callbacks.success(playerFolder / kDownloadedLists / BundleList::kFile, GetDownloadUri(BundleList::kFile));
    else
        callbacks.failure(GetDownloadUri(BundleList::kFile), problem);
}

// Serves as both check and installation: DownloadMissingBundles calls it before and after its
// downloads. An error drops the offers and returns an empty result, which looks the same as
// "nothing is missing".
ContentUpdate::BundleCheckResult ContentUpdate::InstallUpdateIfComplete() {
    try {
        BundleCheckResult findings = DeleteOldAndFindMissingFiles();
        if (findings.missing.empty()) InstallUpdate();
        return findings;
    } catch (const std::exception& error) {
        Log::Warning("Can't install the update now: {0}", error.what());
        offeredLists.clear();
        return {};
    }
}

ContentUpdate::BundleCheckResult ContentUpdate::DeleteOldAndFindMissingFiles() {
    // With version 7 running, an offer of 6 or 7 is dropped and 8 stays, unless 8 has failed too
    // often. This must happen before DeleteUnneededFiles, which keeps the bundles of each list
    // that is still offered.
    std::erase_if(offeredLists, [&](const OfferedList& offer) {
        return offer.list.version <= GetRunningList(offer.file).version ||
               ContentTrial::HasListFailedTooOften(playerFolder, offer.file, offer.list.version);
    });
    BundleCheckResult findings{DeleteUnneededFiles(), {}};
    auto addMissingBundles = [&](const BundleList& list) {
        for (const BundleRecord& bundle : BundleStorage(list, {playerFolder, programFolder}).FindDamagedBundles())
            findings.missing.push_back(bundle);
    };
    for (const OfferedList& offer : offeredLists) addMissingBundles(offer.list);
    // The main list is last if it is offered at all. Otherwise the running main list is checked,
    // so that damaged files of the installed version are found even without an update.
    if (offeredLists.empty() || offeredLists.back().file != BundleList::kFile)
        addMissingBundles(GetRunningList(BundleList::kFile));
    return findings;
}

// Only the last part of InstallUpdate is skipped: lists and backups are still written. Nothing in
// this class clears the flag again.
void ContentUpdate::PostponeUpdatesUntilRestart() { postponesUpdates = true; }

// --- Downloading and installing updates

Routine ContentUpdate::DownloadMissingBundles(Ref<Component> routineOwner, UpdateResourcesCompleteCallback complete) {
    const std::vector<BundleRecord> missing = InstallUpdateIfComplete().missing;
    // Counts all bundles before the first routine runs, because each DownloadBundle moves one from
    // waiting to updating.
    waiting += static_cast<int>(missing.size());
    std::vector<Routine> all;
    for (const BundleRecord& bundle : missing) {
        all.push_back(DownloadBundle(bundle));
        engine::Routines::Start(all.back(), routineOwner);
    }
    co_await Until{[&] { return std::all_of(all.begin(), all.end(), [](auto& load) { return load.get_done(); }); }};
    // Looks at the files again. If a download has failed, its bundle is still missing and the
    // offered lists aren't installed. "complete" is called in either case.
    if (!missing.empty()) InstallUpdateIfComplete();
    complete();
}

// Makes up to maxRetries + 1 tries, with a call of Failure after each failed one. The report
// travels into activeDownloads and back, so the retry count survives while the length and the
// error are replaced.
Routine ContentUpdate::DownloadBundle(BundleRecord bundle) {
    const fs::path target = playerFolder / bundle.get_updateFile();
    ResourceUpdateReport report{WithoutEnding(bundle.file), target, GetDownloadUri(bundle.file)};
    report.ZipLength = static_cast<int>(bundle.length);
    report.TotalRetryCount = maxRetries;
    --waiting, ++updating;
    for (; report.RetryCount <= maxRetries; ++report.RetryCount) {
        int id = StartDownload(target, report.DownloadUri, report.ZipLength, {report, true});
        co_await Until{[=, this] { return activeDownloads[id].done; }};
        report = activeDownloads.extract(id).mapped().report;
        try {
            // The transfer may have worked although the content is wrong. Such a file is deleted
            // and counts as a failed try.
            if (report.ErrorMessage.empty() && !bundle.Matches(engine::ReadFile(target))) {
                fs::remove(target);
                report.ErrorMessage = "the downloaded file differs from the signed list";
            }
        } catch (const std::exception& error) {
            report.ErrorMessage = error.what();  // the downloaded file can't be read
        }
        if (report.ErrorMessage.empty()) {
            Success(report);
            break;
        }
        Failure(report);
        // Wait before the next try only if the connection was lost. If the server has answered, waiting doesn't help.
        bool isConnectionLost = report.CurrentLength < report.ZipLength && !report.ErrorMessage.starts_with("HTTP");
        // The wait doubles from 0.2 up to 6.4 seconds: retry count 0 gives 0.2, 3 gives 0.2 * 8 =
        // 1.6, and from 5 on the factor stays at 32.
        double nextTryTime = GetRealTime() + (isConnectionLost ? 0.2 * (1 << std::min(report.RetryCount, 5)) : 0);
        if (report.RetryCount < maxRetries) co_await Until{[=] { return GetRealTime() >= nextTryTime; }};
    }
    --updating;
}

// Expects that the bundles of all offered lists are on the disk, which InstallUpdateIfComplete has
// checked.
void ContentUpdate::InstallUpdate() {
    if (offeredLists.empty()) return;
    for (const OfferedList& offer : offeredLists) {
        BackUpBundleList(offer.file);
        fs::create_directories((playerFolder / offer.file).parent_path());
        engine::ReplaceFile(playerFolder / offer.file, offer.text);
    }
    offeredLists.clear();
    if (postponesUpdates) return;
    Assets::UnloadUnused();
    Assets::AddBundlesAndFolders({playerFolder, programFolder}, engine::Application::get_options().content);
}

/// Copies the current list to a backup before an update replaces it. This happens only if the game has already started
/// successfully with the current list, or if there is no backup yet.
void ContentUpdate::BackUpBundleList(const std::string& listFile) const {
    const fs::path backup = playerFolder / ContentTrial::kPreviousListsFolder / listFile;
    if (!fs::exists(playerFolder / listFile)) return;
    std::string text = engine::ReadFile(playerFolder / listFile);
    // Without this test, a second update could overwrite the last list that worked. Example: 5 has
    // started and is the backup, 6 was installed but hasn't started, and now 7 arrives. The backup
    // stays at 5.
    if (fs::exists(backup) &&
        !ContentTrial::HasGameStartedWithList(playerFolder, listFile, ReadList(listFile, text).version))
        return;
    fs::create_directories(backup.parent_path());
    engine::ReplaceFile(backup, text);
}

/// Deletes all files that are no longer needed, and returns their number. Keeps the files of the running version and of
/// the offered update. Also keeps other lists with their bundles, unless they are outdated or the game couldn't start
/// with them.
int ContentUpdate::DeleteUnneededFiles() {
    // The last loop deletes whatever isn't in this set, so a file that isn't found through a list
    // must be added by hand.
    std::set<fs::path> needed{playerFolder / ContentTrial::kFile};
    auto addNeededFiles = [&](const BundleList& list) {
        for (const BundleRecord& bundle : list.bundles)
            for (const std::string& file : {bundle.file, bundle.get_updateFile()})
                needed.insert({playerFolder / file, playerFolder / (file + ".download")});
    };
    for (const auto& storage : GetRunningStorages()) addNeededFiles(storage->get_list());
    for (const OfferedList& offer : offeredLists) addNeededFiles(offer.list);

    // All paths are collected before anything is deleted, because it is unspecified whether a
    // directory iterator notices changes made while it runs.
    std::vector<fs::path> files;
    if (fs::exists(playerFolder))
        for (const auto& entry : fs::recursive_directory_iterator(playerFolder))
            if (entry.is_regular_file()) files.push_back(entry.path());
    for (const fs::path& file : files) {
        fs::path name = file.lexically_relative(playerFolder);
        const bool isBackup = *name.begin() == ContentTrial::kPreviousListsFolder;
        // The same list can lie in the main folder, among the backups and among the downloaded
        // lists. Without the first folder, its name can be compared with that of the running list.
        if (isBackup || *name.begin() == kDownloadedLists) name = name.lexically_relative(*name.begin());
        if (name != BundleList::kFile && !name.string().ends_with("_bundle_info.txt")) continue;
        try {
            BundleList list = ReadList(name, engine::ReadFile(file));
            int64_t running = GetRunningList(name).version;
            // With 7 running, a backup of 6 is kept until the game has started with 7, because it
            // may still be needed. A list of version 6 elsewhere is outdated at once.
            bool isOutdated = list.version < running &&
                              (!isBackup || ContentTrial::HasGameStartedWithList(playerFolder, name, running));
            if (isOutdated || ContentTrial::HasListFailedTooOften(playerFolder, name, list.version)) continue;
            addNeededFiles(list);
            needed.insert(file);
        } catch (const std::exception&) {
            // This list can't be read, so its files aren't needed.
        }
    }
    int removed = 0;
    for (const fs::path& file : files) removed += !needed.contains(file) && fs::remove(file);
    return removed;
}

}  // namespace brawl

#include "engine/assets/ContentTrial.h"

#include <algorithm>
#include <fstream>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "engine/console/Log.h"

namespace brawl::engine {

namespace fs = std::filesystem;

namespace {

constexpr int kMaxFailedStarts = 3;
constexpr int kPassed = 0;

/// A list of bundles that the game currently uses, but with which it hasn't started successfully yet.
struct Trial {
    fs::path folder;
    std::string list;
    int64_t version;
    /// False for an update that was installed while the game was starting. A successful start doesn't prove that this
    /// update works, because the beginning still used the previous content.
    bool beganAtStart;
    int previousFailures;  ///< number of failed starts before this one
};
std::vector<Trial> trials;
bool isPaused = false;

/// Returns a text that changes with each version of the program. Failed starts of another version don't count, because
/// this one may work with the same content.
std::string GetProgramVersion() {
    return std::to_string(fs::last_write_time("/proc/self/exe").time_since_epoch().count());
}

/// Number of failed starts for each list and version, or `kPassed` after a successful start.
using FailedStarts = std::map<std::pair<std::string, int64_t>, int>;

FailedStarts ReadFailedStarts(const fs::path& folder) {
    FailedStarts failedStarts;
    std::ifstream file(folder / ContentTrial::kFile);
    std::string program, list;
    if (!(file >> program) || program != GetProgramVersion()) return failedStarts;
    int64_t version;
    for (int count; file >> count >> version && std::getline(file >> std::ws, list);)
        failedStarts[{list, version}] = count;
    return failedStarts;
}

void WriteFailedStarts(const fs::path& folder, const FailedStarts& failedStarts) {
    std::ofstream file(folder / ContentTrial::kFile);
    file << GetProgramVersion() << "\n";
    for (const auto& [name, count] : failedStarts) file << count << " " << name.second << " " << name.first << "\n";
    if (!file.flush()) Log::Warning("Can't write {}", (folder / ContentTrial::kFile).string());
}

/// Stores the number of failed starts for a list. Removes the entry if the number is 0.
void StoreFailedStarts(const Trial& trial, int count) {
    FailedStarts failedStarts = ReadFailedStarts(trial.folder);
    failedStarts.erase({trial.list, trial.version});
    if (count > 0) failedStarts[{trial.list, trial.version}] = count;
    WriteFailedStarts(trial.folder, failedStarts);
}

}  // namespace

void ContentTrial::BeginTrial(const fs::path& folder, const std::string& listFile, int64_t version) {
    auto isSame = [&](const Trial& trial) { return trial.folder == folder && trial.list == listFile; };
    auto running = std::find_if(trials.begin(), trials.end(), isSame);
    if (running != trials.end() && running->version == version) return;
    if (running != trials.end()) {  // an update replaces the list
        StoreFailedStarts(*running, running->previousFailures);
        trials.erase(running);
    }
    FailedStarts failedStarts = ReadFailedStarts(folder);
    auto known = failedStarts.find({listFile, version});
    if (known != failedStarts.end() && known->second == kPassed) return;
    trials.push_back({folder, listFile, version, !isPaused, known == failedStarts.end() ? 0 : known->second});
    if (!isPaused) StoreFailedStarts(trials.back(), trials.back().previousFailures + 1);
}

void ContentTrial::PauseFailureCount() {
    if (std::exchange(isPaused, true)) return;
    for (const Trial& trial : trials) StoreFailedStarts(trial, trial.previousFailures);
}

void ContentTrial::ResumeFailureCount() {
    if (!std::exchange(isPaused, false)) return;
    for (const Trial& trial : trials) StoreFailedStarts(trial, trial.previousFailures + 1);
}

void ContentTrial::ReportSuccessfulGameStart() {
    for (const Trial& trial : trials) {
        if (!trial.beganAtStart) {
            StoreFailedStarts(trial, trial.previousFailures);
            continue;
        }
        FailedStarts failedStarts = ReadFailedStarts(trial.folder);
        std::erase_if(failedStarts, [&](const auto& known) {
            return known.first.first == trial.list && known.first.second < trial.version;
        });
        failedStarts[{trial.list, trial.version}] = kPassed;
        WriteFailedStarts(trial.folder, failedStarts);
    }
    trials.clear();
    isPaused = false;
}

/// Returns false if the number of failed starts can't be stored, for example because the disk is full. Otherwise, the
/// game would try to start with the same content again and again.
bool ContentTrial::ReportFailedGameStart() {
    ResumeFailureCount();
    return std::any_of(trials.begin(), trials.end(), [](const Trial& trial) {
        return ReadFailedStarts(trial.folder)[{trial.list, trial.version}] > trial.previousFailures;
    });
}

bool ContentTrial::HasListFailedTooOften(const fs::path& folder, const std::string& listFile, int64_t version) {
    for (const Trial& trial : trials)
        if (trial.folder == folder && trial.list == listFile && trial.version == version) return false;
    return ReadFailedStarts(folder)[{listFile, version}] >= kMaxFailedStarts;
}

bool ContentTrial::HasGameStartedWithList(const fs::path& folder, const std::string& listFile, int64_t version) {
    FailedStarts failedStarts = ReadFailedStarts(folder);
    auto known = failedStarts.find({listFile, version});
    return known != failedStarts.end() && known->second == kPassed;
}

}  // namespace brawl::engine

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

constexpr int kMost = 3;
constexpr int kPassed = 0;

/// A list of bundles that the game currently uses, but with which it hasn't started successfully yet.
struct Trial {
    fs::path folder;
    std::string list;
    int64_t version;
    /// False for an update that was installed while the game was starting. A successful start doesn't prove much for
    /// it, because the first part of the start used other content.
    bool isWhole;
    int before;  ///< number of failed starts before this one
};
std::vector<Trial> trials;
bool paused = false;

/// Returns a text that changes with each version of the program. Failed starts of another version don't count, because
/// this one may work with the same content.
std::string StampOfProgram() {
    return std::to_string(fs::last_write_time("/proc/self/exe").time_since_epoch().count());
}

/// Number of failed starts for each list and version, or `kPassed` after a successful start.
using Counts = std::map<std::pair<std::string, int64_t>, int>;

Counts ReadCounts(const fs::path& folder) {
    Counts counts;
    std::ifstream file(folder / ContentTrial::kFile);
    std::string program, list;
    if (!(file >> program) || program != StampOfProgram()) return counts;
    int64_t version;
    for (int count; file >> count >> version && std::getline(file >> std::ws, list);) counts[{list, version}] = count;
    return counts;
}

void WriteCounts(const fs::path& folder, const Counts& counts) {
    std::ofstream file(folder / ContentTrial::kFile);
    file << StampOfProgram() << "\n";
    for (const auto& [name, count] : counts) file << count << " " << name.second << " " << name.first << "\n";
    if (!file.flush()) Log::Warning("Can't write {}", (folder / ContentTrial::kFile).string());
}

/// Stores the number of failed starts for a list. Removes the entry if the number is 0.
void Store(const Trial& trial, int count) {
    Counts counts = ReadCounts(trial.folder);
    counts.erase({trial.list, trial.version});
    if (count > 0) counts[{trial.list, trial.version}] = count;
    WriteCounts(trial.folder, counts);
}

}  // namespace

void ContentTrial::Begin(const fs::path& folder, const std::string& list, int64_t version) {
    auto isSame = [&](const Trial& trial) { return trial.folder == folder && trial.list == list; };
    auto running = std::find_if(trials.begin(), trials.end(), isSame);
    if (running != trials.end() && running->version == version) return;
    if (running != trials.end()) {  // an update replaces the list
        Store(*running, running->before);
        trials.erase(running);
    }
    Counts counts = ReadCounts(folder);
    auto known = counts.find({list, version});
    if (known != counts.end() && known->second == kPassed) return;
    trials.push_back({folder, list, version, !paused, known == counts.end() ? 0 : known->second});
    if (!paused) Store(trials.back(), trials.back().before + 1);
}

void ContentTrial::Pause() {
    if (std::exchange(paused, true)) return;
    for (const Trial& trial : trials) Store(trial, trial.before);
}

void ContentTrial::Resume() {
    if (!std::exchange(paused, false)) return;
    for (const Trial& trial : trials) Store(trial, trial.before + 1);
}

void ContentTrial::Pass() {
    for (const Trial& trial : trials) {
        if (!trial.isWhole) {
            Store(trial, trial.before);
            continue;
        }
        Counts counts = ReadCounts(trial.folder);
        std::erase_if(counts, [&](const auto& known) {
            return known.first.first == trial.list && known.first.second < trial.version;
        });
        counts[{trial.list, trial.version}] = kPassed;
        WriteCounts(trial.folder, counts);
    }
    trials.clear();
    paused = false;
}

/// If the number of failed starts can't be stored, for example on a full disk, the game would always try the same
/// content again. Returns false in this case.
bool ContentTrial::Fail() {
    Resume();
    return std::any_of(trials.begin(), trials.end(), [](const Trial& trial) {
        return ReadCounts(trial.folder)[{trial.list, trial.version}] > trial.before;
    });
}

bool ContentTrial::HasFailed(const fs::path& folder, const std::string& list, int64_t version) {
    for (const Trial& trial : trials)
        if (trial.folder == folder && trial.list == list && trial.version == version) return false;
    return ReadCounts(folder)[{list, version}] >= kMost;
}

bool ContentTrial::HasPassed(const fs::path& folder, const std::string& list, int64_t version) {
    Counts counts = ReadCounts(folder);
    auto known = counts.find({list, version});
    return known != counts.end() && known->second == kPassed;
}

}  // namespace brawl::engine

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

/// A list that this run uses, and that the game never got going with before.
struct Trial {
    fs::path folder;
    std::string list;
    int64_t version;
    bool isWhole;  ///< not an update that came while the game was starting: its own beginning is still untried
    int before;    ///< starts in vain, without this one
};
std::vector<Trial> trials;
bool paused = false;

/// What a former program couldn't run, this one may.
std::string StampOfProgram() {
    return std::to_string(fs::last_write_time("/proc/self/exe").time_since_epoch().count());
}

/// Starts in vain, by list and version; `kPassed` for those that went well.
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

/// No line stands for a list that was never tried, or not to the end.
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
    if (running != trials.end()) {  // an update takes its place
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

/// What can't be stored would fail for ever.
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

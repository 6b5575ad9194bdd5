#include "game/match/statistics/UserStatistics.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <future>
#include <nlohmann/json.hpp>

#include "engine/assets/Assets.h"
#include "engine/assets/TextAsset.h"
#include "engine/console/Log.h"
#include "engine/scene/Application.h"
#include "engine/store/AtomicFile.h"
#include "engine/store/Json.h"

namespace brawl {

namespace {

struct Record {
    std::map<std::string, int> statistics;
    std::map<std::string, bool> achievements;
};

}  // namespace

static Record currentRecord;

static std::filesystem::path GetFilePath() {
    return std::filesystem::path(engine::Application::get_persistentPath()) / "statistics.json";
}

/// Reads the file with the statistics. If the file is damaged, this renames it, so that the game can start and the
/// player can still repair the file.
static Record ReadRecord(const std::filesystem::path& path) {
    std::ifstream file(path);
    if (!file) return {};
    std::string text((std::istreambuf_iterator<char>(file)), {});
    try {
        nlohmann::json record = engine::ReadJson(text);
        return {record.at("statistics").get<std::map<std::string, int>>(),
                record.at("achievements").get<std::map<std::string, bool>>()};
    } catch (const std::exception& error) {
        const std::filesystem::path damaged = engine::FindNameForDamagedFile(path);
        std::error_code ignored;
        std::filesystem::rename(path, damaged, ignored);
        engine::Log::Warning("Can't read the statistics, so they start from 0. The damaged file is now {}: {}",
                             damaged.string(), error.what());
        return {};
    }
}

/// Merges two records by keeping the greater progress. The records can differ if another instance of the game has
/// written the file, or if the disk was full.
static void MergeRecords(Record& to, const Record& other) {
    for (const auto& [name, value] : other.statistics) {
        int& own = to.statistics[name];
        // Statistics about levels contain one bit per level, so combine them. All others are counters.
        own = name.starts_with("STAT_Levels") ? own | value : std::max(own, value);
    }
    for (const auto& [name, isAchieved] : other.achievements) to.achievements[name] |= isAchieved;
}

bool UserStatistics::RequestCurrentStats() {
    MergeRecords(currentRecord, ReadRecord(GetFilePath()));
    return true;
}

int UserStatistics::GetStat(const std::string& name) { return currentRecord.statistics[name]; }
void UserStatistics::SetStat(const std::string& name, int value) { currentRecord.statistics[name] = value; }
bool UserStatistics::GetAchievement(const std::string& name) { return currentRecord.achievements[name]; }
void UserStatistics::SetAchievement(const std::string& name) { currentRecord.achievements[name] = true; }

std::string UserStatistics::GetAchievementDisplayAttribute(const std::string& name, const std::string& attribute) {
    static const nlohmann::json texts =
        engine::ReadJson(engine::Assets::Load<engine::TextAsset>("match/achievements")->get_text());
    return texts.contains(name) ? texts[name].value(attribute, "") : "";
}

static std::future<void> writing;

static void WriteRecord(const std::filesystem::path& path, Record record) {
    try {
        std::filesystem::create_directories(path.parent_path());
        engine::AtomicFile file(path);  // locks the file against other instances of the game
        MergeRecords(record, ReadRecord(path));
        file.Write(nlohmann::json{{"statistics", record.statistics}, {"achievements", record.achievements}}.dump(2));
        file.Commit();
    } catch (const std::exception& error) {
        engine::Log::Warning("Can't save the statistics: {}", error.what());
    }
}

bool UserStatistics::StoreStats() {
    if (writing.valid() && writing.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return false;
    writing = std::async(std::launch::async, WriteRecord, GetFilePath(), currentRecord);
    return true;
}

void UserStatistics::WaitUntilStored() {
    if (writing.valid()) writing.wait();
}

}  // namespace brawl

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

static Record known;

static std::filesystem::path File() {
    return std::filesystem::path(engine::Application::get_persistentPath()) / "statistics.json";
}

/// The game starts without a damaged file, too, and then writes another one: somebody may want to mend the old one.
static Record Read(const std::filesystem::path& path) {
    std::ifstream file(path);
    if (!file) return {};
    std::string text((std::istreambuf_iterator<char>(file)), {});
    try {
        nlohmann::json record = engine::ReadJson(text);
        return {record.at("statistics").get<std::map<std::string, int>>(),
                record.at("achievements").get<std::map<std::string, bool>>()};
    } catch (const std::exception& error) {
        const std::filesystem::path damaged = engine::NameForDamaged(path);
        std::error_code ignored;
        std::filesystem::rename(path, damaged, ignored);
        engine::Log::Warning("The statistics begin anew, as {} can't be read: {}", damaged.string(), error.what());
        return {};
    }
}

/// Nothing that was achieved is ever taken back: another game may have written meanwhile, and a full disk keeps an
/// older file.
static void Add(Record& to, const Record& other) {
    for (const auto& [name, value] : other.statistics) {
        int& own = to.statistics[name];
        own = name.starts_with("STAT_Levels") ? own | value : std::max(own, value);  // the former are sets of bits
    }
    for (const auto& [name, isAchieved] : other.achievements) to.achievements[name] |= isAchieved;
}

bool UserStatistics::RequestCurrentStats() {
    Add(known, Read(File()));
    return true;
}

int UserStatistics::GetStat(const std::string& name) { return known.statistics[name]; }
void UserStatistics::SetStat(const std::string& name, int value) { known.statistics[name] = value; }
bool UserStatistics::GetAchievement(const std::string& name) { return known.achievements[name]; }
void UserStatistics::SetAchievement(const std::string& name) { known.achievements[name] = true; }

std::string UserStatistics::GetAchievementDisplayAttribute(const std::string& name, const std::string& attribute) {
    static const nlohmann::json texts =
        engine::ReadJson(engine::Assets::Load<engine::TextAsset>("match/achievements")->get_text());
    return texts.contains(name) ? texts[name].value(attribute, "") : "";
}

static std::future<void> writing;

static void Write(const std::filesystem::path& path, Record record) {
    try {
        std::filesystem::create_directories(path.parent_path());
        engine::AtomicFile file(path);  // keeps others from writing from here on
        Add(record, Read(path));
        file.Write(nlohmann::json{{"statistics", record.statistics}, {"achievements", record.achievements}}.dump(2));
        file.Commit();
    } catch (const std::exception& error) {
        engine::Log::Warning("The statistics can't be kept: {}", error.what());
    }
}

bool UserStatistics::StoreStats() {
    if (writing.valid() && writing.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return false;
    writing = std::async(std::launch::async, Write, File(), known);
    return true;
}

void UserStatistics::WaitUntilStored() {
    if (writing.valid()) writing.wait();
}

}  // namespace brawl

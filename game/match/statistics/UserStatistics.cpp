#include "game/match/statistics/UserStatistics.h"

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

static std::map<std::string, int> statistics;
static std::map<std::string, bool> achievements;

static std::filesystem::path File() {
    return std::filesystem::path(engine::Application::get_persistentPath()) / "statistics.json";
}

/// The game starts without a damaged file, too, and then writes another one: somebody may want to mend the old one.
bool UserStatistics::RequestCurrentStats() {
    std::ifstream file(File());
    if (!file) return true;
    std::string text((std::istreambuf_iterator<char>(file)), {});
    try {
        nlohmann::json record = engine::ReadJson(text);
        statistics = record.at("statistics").get<std::map<std::string, int>>();
        achievements = record.at("achievements").get<std::map<std::string, bool>>();
    } catch (const std::exception& error) {
        const std::filesystem::path damaged = engine::NameForDamaged(File());
        std::error_code ignored;
        std::filesystem::rename(File(), damaged, ignored);
        engine::Log::Warning("The statistics begin anew, as {} can't be read: {}", damaged.string(), error.what());
    }
    return true;
}

int UserStatistics::GetStat(const std::string& name) { return statistics[name]; }
void UserStatistics::SetStat(const std::string& name, int value) { statistics[name] = value; }
bool UserStatistics::GetAchievement(const std::string& name) { return achievements[name]; }
void UserStatistics::SetAchievement(const std::string& name) { achievements[name] = true; }

std::string UserStatistics::GetAchievementDisplayAttribute(const std::string& name, const std::string& attribute) {
    static const nlohmann::json texts =
        engine::ReadJson(engine::Assets::Load<engine::TextAsset>("match/achievements")->get_text());
    return texts.contains(name) ? texts[name].value(attribute, "") : "";
}

static std::future<void> writing;

static void Write(const std::filesystem::path& file, const std::string& text) {
    try {
        std::filesystem::create_directories(file.parent_path());
        engine::ReplaceFile(file, text);
    } catch (const std::exception& error) {
        engine::Log::Warning("The statistics can't be kept: {}", error.what());
    }
}

bool UserStatistics::StoreStats() {
    if (writing.valid() && writing.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return false;
    nlohmann::json record{{"statistics", statistics}, {"achievements", achievements}};
    writing = std::async(std::launch::async, Write, File(), record.dump(2));
    return true;
}

void UserStatistics::WaitUntilStored() {
    if (writing.valid()) writing.wait();
}

}  // namespace brawl

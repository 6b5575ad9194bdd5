#include "game/sdk/local/CrashReports.h"

#include <chrono>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <nlohmann/json.hpp>
#include <set>

#include "engine/scene/Application.h"
#include "game/sdk/local/LocalService.h"

namespace brawl {

std::map<std::string, std::string> CrashReports::details;

namespace {

constexpr size_t kMaxFiles = 50;  // maximum number of files; the oldest ones are deleted

std::string MakeFileName() {
    static int count = 0;
    const std::time_t now = std::time(nullptr);
    char text[32];
    std::strftime(text, sizeof text, "%Y%m%d-%H%M%S", std::localtime(&now));
    return std::string(text) + "-" + std::to_string(++count) + ".txt";
}

void DeleteOldestFiles(const std::filesystem::path& folder) {
    std::set<std::filesystem::path> files;
    for (const auto& entry : std::filesystem::directory_iterator(folder)) files.insert(entry.path());
    while (files.size() > kMaxFiles) {
        std::filesystem::remove(*files.begin());
        files.erase(files.begin());
    }
}

}  // namespace

std::string CrashReports::AddDetail(const std::string& name, const std::string& value) {
    details[name] = value;
    return value;
}

std::string CrashReports::WriteReportFile(const std::string& title, const std::string& text) {
    const std::filesystem::path folder = std::filesystem::path(engine::Application::get_persistentPath()) / "reports";
    std::filesystem::create_directories(folder);
    const std::string name = MakeFileName();
    std::ofstream file(folder / name);
    file << title << "\n";
    for (const auto& [detailName, value] : details) file << detailName << ": " << value << "\n";
    file << "\n" << text << "\n";
    DeleteOldestFiles(folder);
    if (!LocalService::token.empty())
        LocalService::SendRequest("POST", "/reports", {{"title", title}, {"text", text}, {"facts", details}}, nullptr);
    return name;
}

}  // namespace brawl

#include "servers/lobby/LobbySettings.h"

#include <filesystem>
#include <fstream>
#include <nlohmann/json.hpp>
#include <stdexcept>

namespace brawl {

namespace {

/// Returns the path of a file that is named in the settings. Paths in the settings are relative to the settings file.
std::string ResolvePath(const std::filesystem::path& settings, const std::string& file) {
    return file.empty() ? file : (settings.parent_path() / file).string();
}

}  // namespace

LobbySettings LobbySettings::Read(const std::string& path) try {
    std::ifstream file(path);
    if (!file) throw std::runtime_error("can't be opened");
    const nlohmann::json json = nlohmann::json::parse(file);
    LobbySettings settings;
    settings.listen = json.value("listen", settings.listen);
    settings.database = ResolvePath(path, json.value("database", settings.database));
    settings.certificate = ResolvePath(path, json.value("certificate", ""));
    settings.key = ResolvePath(path, json.value("key", ""));
    settings.plainText = json.value("plainText", false);
    settings.networkPort = json.value("doorPort", settings.networkPort);
    settings.longestSilence = json.value("longestSilence", settings.longestSilence);
    settings.gameId = json.value("gameId", settings.gameId);
    settings.gameName = json.value("gameName", settings.gameName);
    settings.issuer = ResolvePath(path, json.value("issuer", ""));
    for (const auto& entry : json.value("accounts", nlohmann::json::array())) {
        LobbyAccount account{entry.at("aid"), entry.at("token"), entry.value("name", ""),
                             entry.value("validUntil", int64_t{0})};
        if (account.aid.empty() || account.token.empty())
            throw std::runtime_error("each account needs an aid and a token");
        settings.accounts.push_back(account);
    }
    for (const auto& entry : json.value("neighbours", nlohmann::json::array()))
        settings.demoUsers.push_back({entry.at("aid"), entry.at("name"), entry.value("icon", ""),
                                      entry.value("nation", ""), entry.value("gender", ""), entry.value("intro", ""),
                                      entry.value("follows", std::vector<std::string>()),
                                      entry.value("greets", false)});
    return settings;
} catch (const std::exception& problem) {
    throw std::runtime_error(path + ": " + problem.what());
}

}  // namespace brawl

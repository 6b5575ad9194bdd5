#include "servers/lobby/LobbySettings.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <nlohmann/json.hpp>
#include <stdexcept>
#include <utility>

#include "engine/store/Json.h"
#include "engine/types/NameSuggestion.h"

namespace brawl {

namespace {

using nlohmann::json;

constexpr const char* kSettingNames[] = {"listen",    "database",    "certificate",    "key",
                                         "plainText", "networkPort", "longestSilence", "gameId",
                                         "gameName",  "issuer",      "accounts"};

/// Settings of earlier versions that have no effect any more. The files of administrators may still contain them.
constexpr const char* kIgnoredSettingNames[] = {"demoUsers", "neighbours"};

/// Renames the setting "doorPort" of earlier versions to "networkPort". Throws std::runtime_error if the file contains
/// both names, because their values may differ.
void ReplaceOldNames(json& settings) {
    if (!settings.contains("doorPort")) return;
    if (settings.contains("networkPort"))
        throw std::runtime_error("\"doorPort\" is the old name of \"networkPort\"; delete one of them");
    settings["networkPort"] = std::move(settings["doorPort"]);
    settings.erase("doorPort");
}

/// Throws std::runtime_error if the file contains an unknown setting, for example because its name is misspelt.
void CheckSettingNames(const json& settings) {
    if (!settings.is_object()) throw std::runtime_error("expected an object in braces");
    for (const auto& [name, value] : settings.items()) {
        if (std::ranges::find(kSettingNames, name) != std::end(kSettingNames) ||
            std::ranges::find(kIgnoredSettingNames, name) != std::end(kIgnoredSettingNames))
            continue;
        engine::NameSuggestion suggestion(name);
        for (const char* existingName : kSettingNames) suggestion.AddCandidate(existingName);
        throw std::runtime_error("unknown setting \"" + name + "\"" + suggestion.get_hint());
    }
}

/// Returns a setting, or the default value if the file doesn't contain it. If the value has the wrong type, the error
/// contains the name of the setting.
template <class Value>
Value ReadSetting(const json& settings, const char* name, const Value& defaultValue) {
    try {
        return settings.value(name, defaultValue);
    } catch (const std::exception& problem) {
        throw std::runtime_error('"' + std::string(name) + "\": " + engine::DescribeJsonError(problem));
    }
}

/// Calls `readEntry` for each entry of a list in the settings. If it throws, adds the number of the entry to the error.
template <class ReadEntry>
void ReadList(const json& settings, const std::string& name, const ReadEntry& readEntry) {
    int number = 0;
    for (const json& entry : settings.value(name, json::array())) {
        ++number;
        try {
            readEntry(entry);
        } catch (const std::exception& problem) {
            throw std::runtime_error("entry " + std::to_string(number) + " of \"" + name +
                                     "\": " + engine::DescribeJsonError(problem));
        }
    }
}

/// Returns the path of a file that is named in the settings. Paths in the settings are relative to the settings file.
std::string ResolvePath(const std::filesystem::path& settingsFile, const std::string& file) {
    return file.empty() ? file : (settingsFile.parent_path() / file).string();
}

LobbySettings ParseSettings(json json, const std::string& path) {
    ReplaceOldNames(json);
    CheckSettingNames(json);
    LobbySettings settings;
    const auto readPath = [&](const char* name, const std::string& defaultFile) {
        return ResolvePath(path, ReadSetting(json, name, defaultFile));
    };
    settings.listen = ReadSetting(json, "listen", settings.listen);
    settings.database = readPath("database", settings.database);
    settings.certificate = readPath("certificate", "");
    settings.key = readPath("key", "");
    if (settings.certificate.empty() != settings.key.empty())
        throw std::runtime_error("\"certificate\" and \"key\" must be set together");
    settings.plainText = ReadSetting(json, "plainText", false);
    settings.networkPort = ReadSetting(json, "networkPort", settings.networkPort);
    settings.longestSilence = ReadSetting(json, "longestSilence", settings.longestSilence);
    settings.gameId = ReadSetting(json, "gameId", settings.gameId);
    settings.gameName = ReadSetting(json, "gameName", settings.gameName);
    settings.issuer = readPath("issuer", "");
    ReadList(json, "accounts", [&](const auto& entry) {
        LobbyAccount account{entry.at("aid"), entry.at("token"), entry.value("name", ""),
                             entry.value("validUntil", int64_t{0})};
        if (account.aid.empty() || account.token.empty())
            throw std::runtime_error("\"aid\" and \"token\" can't be empty");
        settings.accounts.push_back(account);
    });
    return settings;
}

}  // namespace

LobbySettings LobbySettings::Read(const std::string& path) {
    std::ifstream file(path);
    if (!file) throw std::runtime_error("can't open " + path + ": " + std::strerror(errno));
    try {
        return ParseSettings(engine::ReadJson(std::string(std::istreambuf_iterator<char>(file), {})), path);
    } catch (const std::exception& problem) {
        throw std::runtime_error(path + ": " + engine::DescribeJsonError(problem));
    }
}

}  // namespace brawl

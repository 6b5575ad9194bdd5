#include "engine/store/Settings.h"

#include <fmt/ranges.h>

#include <filesystem>
#include <nlohmann/json.hpp>
#include <sstream>

#include "engine/assets/ContentSource.h"
#include "engine/console/Log.h"
#include "engine/store/AtomicFile.h"
#include "engine/store/Json.h"

namespace brawl::engine {

namespace {

using Json = nlohmann::json;

struct Store {
    std::filesystem::path file;  // empty: settings aren't saved
    Json values = Json::object(), saved = Json::object();
    std::string damagedCopyName;  // name of a copy of the file with its mistakes
};

Store& GetStore() {
    static Store store;
    return store;
}

const Json* FindValue(std::string_view key) {
    auto found = GetStore().values.find(key);
    return found == GetStore().values.end() ? nullptr : &*found;
}

struct ParsedFile {
    Json values = Json::object();
    std::string firstMistake;          // empty if there is none
    std::vector<int> unreadableLines;  // numbers of the lines with settings that couldn't be read
};

/// Returns the position after the quoted text or number that starts at "begin".
size_t FindEndOfValue(std::string_view line, size_t begin) {
    if (line[begin] != '"') return std::min(line.find_first_of(" \t\r,}", begin), line.size());
    for (++begin; begin < line.size() && line[begin] != '"'; ++begin)
        if (line[begin] == '\\') ++begin;
    return std::min(begin + 1, line.size());
}

/// Reads all settings in one line, and ignores commas, braces and spaces between them. Returns false if a part of the
/// line couldn't be read.
bool ReadSettingsInLine(std::string_view line, Json& values) {
    while (true) {
        line.remove_prefix(std::min(line.find_first_not_of(" \t\r{,}"), line.size()));
        if (line.empty()) return true;
        const size_t colon = line.find(':', FindEndOfValue(line, 0));
        const size_t value = colon == line.npos ? colon : line.find_first_not_of(" \t", colon + 1);
        if (value == line.npos) return false;
        try {
            values.update(ReadJson("{" + std::string(line.substr(0, FindEndOfValue(line, value))) + "}"));
        } catch (const std::exception&) {
            return false;
        }
        line.remove_prefix(FindEndOfValue(line, value));
    }
}

/// Reads the settings file. Players can edit this file, so mistakes in it are tolerated: missing or additional commas
/// have no effect, and any other mistake only affects its own line. This is important because the file also contains
/// the player's account.
ParsedFile ReadSettingsFile(const std::filesystem::path& file) {
    ParsedFile parsed;
    if (!std::filesystem::exists(file)) return parsed;
    const std::string text = ReadFile(file);
    try {
        Json values = ReadJson(text);
        if (!values.is_object()) throw std::runtime_error("expected settings in braces");
        parsed.values = std::move(values);
    } catch (const std::exception& error) {
        parsed.firstMistake = error.what();
        std::istringstream lines(text);
        int number = 1;
        for (std::string line; std::getline(lines, line); ++number)
            if (!ReadSettingsInLine(line, parsed.values)) parsed.unreadableLines.push_back(number);
    }
    return parsed;
}

/// Called before a file with mistakes is overwritten. If settings would be lost, keeps a copy of the file, so that the
/// player can correct them.
void KeepCopyOfDamagedFile(const ParsedFile& parsed) {
    if (parsed.firstMistake.empty()) return;
    Store& store = GetStore();
    const std::string file = store.file.string();
    if (parsed.unreadableLines.empty())
        return Log::Warning("Corrected a mistake in {}; no setting was lost: {}", file, parsed.firstMistake);
    const std::filesystem::path copy = FindNameForDamagedFile(store.file);
    std::filesystem::copy_file(store.file, copy);
    using std::filesystem::perms;
    // Only the owner may read the copy, because it contains the secret key of the account.
    std::filesystem::permissions(copy, perms::owner_read | perms::owner_write);
    store.damagedCopyName = copy.filename();
    Log::Warning("Ignored line {} of {} because of a mistake ({}). A copy of the file is in {}",
                 fmt::join(parsed.unreadableLines, ", "), file, parsed.firstMistake, store.damagedCopyName);
}

/// Returns the settings in the file together with the changes since this game last read or wrote it. Another game may
/// have changed the file in the meantime.
Json MergeWithOwnChanges(const ParsedFile& parsed) {
    const Store& store = GetStore();
    // If a line can't be read, keep the settings that it contained before.
    Json merged = parsed.firstMistake.empty() ? Json::object() : store.saved;
    merged.update(parsed.values);
    for (const auto& [key, value] : store.saved.items())
        if (!store.values.contains(key)) merged.erase(key);
    for (const auto& [key, value] : store.values.items())
        if (!store.saved.contains(key) || store.saved[key] != value) merged[key] = value;
    return merged;
}

void SetValue(std::string_view key, Json value) { GetStore().values[std::string(key)] = std::move(value); }

}  // namespace

void Settings::Open(const std::string& folder) {
    Store& store = GetStore();
    store = {.file = std::filesystem::path(folder) / "settings.json"};
    try {
        const ParsedFile parsed = ReadSettingsFile(store.file);
        store.values = store.saved = parsed.values;
        if (parsed.firstMistake.empty()) return;
        store.saved = nullptr;  // marks the file as changed, so that it is saved without mistakes
        Save();
    } catch (const std::exception& error) {
        Log::Error("Can't read the settings: {}", error.what());
    }
}

int Settings::GetInt(std::string_view key, int defaultValue) {
    const Json* value = FindValue(key);
    return value && value->is_number_integer() ? value->get<int>() : defaultValue;
}

float Settings::GetFloat(std::string_view key, float defaultValue) {
    const Json* value = FindValue(key);
    return value && value->is_number() ? value->get<float>() : defaultValue;
}

std::string Settings::GetString(std::string_view key, std::string defaultValue) {
    const Json* value = FindValue(key);
    return value && value->is_string() ? value->get<std::string>() : defaultValue;
}

void Settings::SetInt(std::string_view key, int value) { SetValue(key, value); }
void Settings::SetFloat(std::string_view key, float value) { SetValue(key, value); }
void Settings::SetString(std::string_view key, std::string value) { SetValue(key, std::move(value)); }

bool Settings::HasKey(std::string_view key) { return FindValue(key); }

void Settings::DeleteKey(std::string_view key) { GetStore().values.erase(std::string(key)); }

std::string Settings::get_damagedCopyName() { return GetStore().damagedCopyName; }

void Settings::DeleteAll() { GetStore().values = Json::object(); }

/// Returns a name as it is stored in a list. The line breaks prevent that a part of another name is found.
static std::string GetListEntry(std::string_view name) { return fmt::format("\n{}\n", name); }

bool Settings::IsInList(std::string_view key, std::string_view name) {
    return GetString(key).find(GetListEntry(name)) != std::string::npos;
}

void Settings::UpdateList(std::string_view key, std::string_view name, bool isInList) {
    std::string list = GetString(key);
    const std::string entry = GetListEntry(name);
    if (const size_t start = list.find(entry); start != std::string::npos) list.erase(start, entry.size());
    SetString(key, isInList ? list + entry : list);
}

void Settings::Save() {
    Store& store = GetStore();
    if (store.file.empty() || store.values == store.saved) return;
    try {
        std::filesystem::create_directories(store.file.parent_path());
        // Locks the file until it is saved; only its owner may read it, because it contains secrets.
        AtomicFile file(store.file, 0600);
        const ParsedFile parsed = ReadSettingsFile(store.file);
        store.values = MergeWithOwnChanges(parsed);
        file.Write(store.values.dump(1, ' ', false, Json::error_handler_t::replace) + "\n");
        file.Sync();
        KeepCopyOfDamagedFile(parsed);
        file.Commit();
        store.saved = store.values;
    } catch (const std::exception& error) {
        Log::Error("Can't save the settings: {}", error.what());
    }
}

}  // namespace brawl::engine

#include "engine/store/Settings.h"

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
    std::string damaged;  // name of a copy of the file with its mistakes
};

Store& Kept() {
    static Store store;
    return store;
}

const Json* Find(std::string_view key) {
    auto found = Kept().values.find(key);
    return found == Kept().values.end() ? nullptr : &*found;
}

struct Reading {
    Json values = Json::object();
    std::string mistake;    // empty if there is none
    std::vector<int> lost;  // numbers of the lines with settings that couldn't be read
};

/// Returns the position after the quoted text or number that begins at "at".
size_t EndOf(std::string_view line, size_t at) {
    if (line[at] != '"') return std::min(line.find_first_of(" \t\r,}", at), line.size());
    for (++at; at < line.size() && line[at] != '"'; ++at)
        if (line[at] == '\\') ++at;
    return std::min(at + 1, line.size());
}

/// Reads all settings in one line, and ignores what is between them. Returns false if a part of the line couldn't be
/// read.
bool ReadLine(std::string_view line, Json& values) {
    while (true) {
        line.remove_prefix(std::min(line.find_first_not_of(" \t\r{,}"), line.size()));
        if (line.empty()) return true;
        const size_t colon = line.find(':', EndOf(line, 0));
        const size_t value = colon == line.npos ? colon : line.find_first_not_of(" \t", colon + 1);
        if (value == line.npos) return false;
        try {
            values.update(ReadJson("{" + std::string(line.substr(0, EndOf(line, value))) + "}"));
        } catch (const std::exception&) {
            return false;
        }
        line.remove_prefix(EndOf(line, value));
    }
}

/// Reads the settings file. Players can edit this file, so mistakes in it are tolerated: missing or additional commas
/// have no effect, and any other mistake only affects its own line. This is important because the file also contains
/// the player's account.
Reading Read(const std::filesystem::path& file) {
    Reading reading;
    if (!std::filesystem::exists(file)) return reading;
    const std::string text = ReadFile(file);
    try {
        Json values = ReadJson(text);
        if (!values.is_object()) throw std::runtime_error("it holds no settings");
        reading.values = std::move(values);
    } catch (const std::exception& error) {
        reading.mistake = error.what();
        std::istringstream lines(text);
        int number = 1;
        for (std::string line; std::getline(lines, line); ++number)
            if (!ReadLine(line, reading.values)) reading.lost.push_back(number);
    }
    return reading;
}

/// Called before a file with mistakes is overwritten. If settings would be lost, keeps a copy of the file, so that the
/// player can correct them.
void KeepWhatIsLost(const Reading& reading) {
    if (reading.mistake.empty()) return;
    Store& store = Kept();
    const std::string file = store.file.string();
    if (reading.lost.empty()) return Log::Warning("{} had a mistake, which cost nothing: {}", file, reading.mistake);
    const std::filesystem::path copy = NameForDamaged(store.file);
    std::filesystem::copy_file(store.file, copy);
    using std::filesystem::perms;
    // Only the owner may read the copy, because it contains the secret key of the account.
    std::filesystem::permissions(copy, perms::owner_read | perms::owner_write);
    store.damaged = copy.filename();
    Log::Warning("What can't be read in {} doesn't count, and is kept in {}, line {}: {}", file, store.damaged,
                 fmt::join(reading.lost, ", "), reading.mistake);
}

/// Returns the settings in the file together with the changes since this game last read or wrote it. Another game may
/// have changed the file in the meantime.
Json Merge(const Reading& reading) {
    const Store& store = Kept();
    // If a line can't be read, keep the settings that it contained before.
    Json merged = reading.mistake.empty() ? Json::object() : store.saved;
    merged.update(reading.values);
    for (const auto& [key, value] : store.saved.items())
        if (!store.values.contains(key)) merged.erase(key);
    for (const auto& [key, value] : store.values.items())
        if (!store.saved.contains(key) || store.saved[key] != value) merged[key] = value;
    return merged;
}

void Set(std::string_view key, Json value) { Kept().values[std::string(key)] = std::move(value); }

}  // namespace

void Settings::Open(const std::string& folder) {
    Store& store = Kept();
    store = {.file = std::filesystem::path(folder) / "settings.json"};
    try {
        const Reading reading = Read(store.file);
        store.values = store.saved = reading.values;
        if (reading.mistake.empty()) return;
        store.saved = nullptr;  // marks the file as changed, so that it is saved without mistakes
        Save();
    } catch (const std::exception& error) {
        Log::Error("Can't read the settings: {}", error.what());
    }
}

int Settings::GetInt(std::string_view key, int otherwise) {
    const Json* value = Find(key);
    return value && value->is_number_integer() ? value->get<int>() : otherwise;
}

float Settings::GetFloat(std::string_view key, float otherwise) {
    const Json* value = Find(key);
    return value && value->is_number() ? value->get<float>() : otherwise;
}

std::string Settings::GetString(std::string_view key, std::string otherwise) {
    const Json* value = Find(key);
    return value && value->is_string() ? value->get<std::string>() : otherwise;
}

void Settings::SetInt(std::string_view key, int value) { Set(key, value); }
void Settings::SetFloat(std::string_view key, float value) { Set(key, value); }
void Settings::SetString(std::string_view key, std::string value) { Set(key, std::move(value)); }

bool Settings::HasKey(std::string_view key) { return Find(key); }

void Settings::DeleteKey(std::string_view key) { Kept().values.erase(std::string(key)); }

std::string Settings::get_damaged() { return Kept().damaged; }

void Settings::DeleteAll() { Kept().values = Json::object(); }

void Settings::Save() {
    Store& store = Kept();
    if (store.file.empty() || store.values == store.saved) return;
    try {
        std::filesystem::create_directories(store.file.parent_path());
        // Locks the file until it is saved; only its owner may read it, because it contains secrets.
        AtomicFile file(store.file, 0600);
        const Reading reading = Read(store.file);
        store.values = Merge(reading);
        file.Write(store.values.dump(1, ' ', false, Json::error_handler_t::replace) + "\n");
        file.Sync();
        KeepWhatIsLost(reading);
        file.Commit();
        store.saved = store.values;
    } catch (const std::exception& error) {
        Log::Error("Can't save the settings: {}", error.what());
    }
}

}  // namespace brawl::engine

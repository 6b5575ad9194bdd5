#include "engine/store/Settings.h"

#include <filesystem>
#include <nlohmann/json.hpp>

#include "engine/assets/ContentSource.h"
#include "engine/console/Log.h"
#include "engine/store/AtomicFile.h"
#include "engine/store/Json.h"

namespace brawl::engine {

namespace {

using Json = nlohmann::json;

struct Store {
    std::filesystem::path file;  // empty: nothing is kept
    Json values = Json::object(), saved = Json::object();
};

Store& Kept() {
    static Store store;
    return store;
}

const Json* Find(std::string_view key) {
    auto found = Kept().values.find(key);
    return found == Kept().values.end() ? nullptr : &*found;
}

/// What the file holds, with our changes since we last read or wrote it: another game may have saved meanwhile.
Json Merged() {
    Store& store = Kept();
    Json merged = Json::object();
    if (std::filesystem::exists(store.file)) merged = Json::parse(ReadFile(store.file), nullptr, false);
    if (!merged.is_object()) return store.values;
    for (const auto& [key, value] : store.saved.items())
        if (!store.values.contains(key)) merged.erase(key);
    for (const auto& [key, value] : store.values.items())
        if (!store.saved.contains(key) || store.saved[key] != value) merged[key] = value;
    return merged;
}

void Set(std::string_view key, Json value) { Kept().values[std::string(key)] = std::move(value); }

}  // namespace

void Settings::Open(const std::string& folder) {
    Kept().file = std::filesystem::path(folder) / "settings.json";
    Kept().values = Kept().saved = Json::object();
    if (!std::filesystem::exists(Kept().file)) return;
    try {
        Json read = ReadJson(ReadFile(Kept().file));
        if (!read.is_object()) throw std::runtime_error("it holds no settings");
        Kept().values = Kept().saved = std::move(read);
    } catch (const std::exception& error) {
        // Somebody may want to mend it by hand.
        std::error_code ignored;
        std::filesystem::rename(Kept().file, Kept().file.string() + ".damaged", ignored);
        Log::Warning("Starting with fresh settings, as {} can't be read: {}", Kept().file.string(), error.what());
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

void Settings::DeleteAll() { Kept().values = Json::object(); }

void Settings::Save() {
    Store& store = Kept();
    if (store.file.empty() || store.values == store.saved) return;
    try {
        std::filesystem::create_directories(store.file.parent_path());
        AtomicFile file(store.file);  // keeps others from writing from here on
        store.values = Merged();
        file.Write(store.values.dump(1, ' ', false, Json::error_handler_t::replace) + "\n");
        file.Commit();
        store.saved = store.values;
    } catch (const std::exception& error) {
        Log::Error("Can't save the settings: {}", error.what());
    }
}

}  // namespace brawl::engine

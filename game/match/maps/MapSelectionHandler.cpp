/*
 * Builds the lists of built-in maps, keeps in the settings which maps are selected, and turns a
 * script's answer into a map entry. Start reads the old record, builds the categories with its
 * help and then writes the record anew, so this order must stay. The list of disabled scene names
 * decides what is selected, while the "SavedMaps" record holds the same state by position.
 */
#include "game/match/maps/MapSelectionHandler.h"

#include <charconv>
#include <nlohmann/json.hpp>

#include "engine/console/Log.h"
#include "engine/store/Json.h"
#include "engine/store/Settings.h"
#include "game/framework/lua/ISceneManager.h"
#include "game/match/maps/LevelSelection.h"
#include "game/match/maps/SingleMapUI.h"

namespace brawl {

using engine::Log;
using engine::Settings;
using MapCategoryUI = MapSelectionHandler::MapCategoryUI;
using MapList = std::vector<std::shared_ptr<SingleMapUI>>;

constexpr const char* kSavedMaps = "SavedMaps";
constexpr const char* kDisabledArenas = "UnwantedArenas";  // setting with a list of scene names
constexpr int kFirstCustomMap = 1001;
/// The names of the values in MapWorldsEnum. Only the worlds before "CustomLocal" contain built-in maps.
constexpr std::string_view kWorlds[] = {"Woods", "Desert", "Factory",   "Castle", "Winter",      "Western",
                                        "Laser", "Lava",   "Halloween", "Boss",   "CustomLocal", "CustomOnline"};
// CustomLocal has the value 10, so CreateMapList covers the worlds 0 (Woods) to 9 (Boss). A new
// built-in world must be inserted before CustomLocal, both in the enum and in kWorlds.
constexpr int kBuiltInWorlds = static_cast<int>(MapWorldsEnum::CustomLocal);

// The enum value is the index into kWorlds, so "Max" must not be passed: its value 12 is one past
// the last name.
static std::string GetWorldName(MapWorldsEnum world) { return std::string(kWorlds[static_cast<int>(world)]); }

static bool AreEqualIgnoringCase(std::string_view a, std::string_view b) {
    // std::tolower is undefined for negative values, which a plain char can hold; hence unsigned
    // char.
    return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                      [](unsigned char x, unsigned char y) { return std::tolower(x) == std::tolower(y); });
}

// --- Categories

MapCategoryUI::MapCategoryUI(std::string categoryName, int index)
    : CategoryName(std::move(categoryName)), Index(index) {}

void MapCategoryUI::ChangeName(std::string to) { CategoryName = std::move(to); }
void MapCategoryUI::AddMapToCategory(std::shared_ptr<SingleMapUI> map) { CategoryMaps.push_back(std::move(map)); }

// Pages count from 0. With 10 maps and 4 per page, page 2 returns the maps 8 and 9, and page 3 is
// empty. Negative positions are skipped, so page -1 is empty too.
MapList MapCategoryUI::GetMapsForPage(int page, int nrOfMaps) {
    MapList found;
    for (int i = page * nrOfMaps; i < (page + 1) * nrOfMaps && i < static_cast<int>(CategoryMaps.size()); ++i)
        if (i >= 0) found.push_back(CategoryMaps[i]);
    return found;
}

// --- The list of maps

Ref<MapSelectionHandler> MapSelectionHandler::instance;

Ref<MapSelectionHandler> MapSelectionHandler::get_Instance() { return instance; }
std::vector<std::shared_ptr<MapCategoryUI>> MapSelectionHandler::get_Categories() { return m_Categories; }
bool MapSelectionHandler::get_RandomOrderMaps() { return m_RandomOrderMaps; }

void MapSelectionHandler::Created() {
    instance = this;
    m_LevelSelection = GetComponent<LevelSelection>();
}

void MapSelectionHandler::Start() {
    ReadSavedSelection();
    CreateMapList();
    UpdateSavedData();
}

/// Creates the list of all built-in maps. The setting with the names of the disabled maps decides which of them are
/// selected. Earlier versions only stored "SavedMaps", which contains the positions of the maps. Because mods can
/// change these positions, they are only used if there are no names.
void MapSelectionHandler::CreateMapList() {
    // Read once before the loop, because UpdateList below writes to this setting. If it were asked
    // again for each map, the first transferred name could end the transfer of the others.
    const bool hasNames = Settings::HasKey(kDisabledArenas);
    for (int i = 0; i < kBuiltInWorlds; ++i) {
        auto world = static_cast<MapWorldsEnum>(i);
        auto category = std::make_shared<MapCategoryUI>(GetWorldName(world), i);
        for (int index : m_LevelSelection->GetLevelsWithWorld(world)) {
            const std::string sceneName = Scene::GetSceneName(index);
            // The size before the map is added is its position in the category: the first map of
            // Woods gets j = 0, uses Actives[0] and is named "Woods1".
            const size_t j = category->CategoryMaps.size();
            if (!hasNames && i < std::ssize(saved) && j < saved[i].Actives.size())
                Settings::UpdateList(kDisabledArenas, sceneName, !saved[i].Actives[j]);
            category->AddMapToCategory(std::make_shared<SingleMapUI>(
                category->CategoryName + std::to_string(j + 1), category->CategoryName, index,
                !Settings::IsInList(kDisabledArenas, sceneName), m_LevelSelection->GetImageDataForMapWithIndex(index)));
        }
        m_Categories.push_back(category);
    }
}

void MapSelectionHandler::ReadSavedSelection() {
    std::string text = Settings::GetString(kSavedMaps);
    if (text.empty()) return;
    Log::Info("Loaded: {}", text);
    try {
        nlohmann::json record = engine::ReadJson(text);
        for (const nlohmann::json& category : record.at("SaveableCategories"))
            saved.push_back({category.value("CategoryName", ""), category.value("CategoryActive", false),
                             category.value("Actives", std::vector<bool>()),
                             category.value("Indexes", std::vector<std::string>())});
        m_RandomOrderMaps = record.value("RandomOrderedMaps", false);
    } catch (const std::exception& error) {
        // Discards the categories read before the error, so that CreateMapList doesn't apply half
        // of a record. m_RandomOrderMaps is assigned last and is still false then.
        saved.clear();
        Log::Warning("Can't read the saved selection of maps, so all maps are selected: {}", error.what());
    }
}

// Rebuilds the record from m_Categories, so CreateMapList must have run before.
void MapSelectionHandler::UpdateSavedData() {
    // Makes sure that saved[i] exists for each category. A shorter record is replaced entirely by
    // blank entries; surplus entries of a longer one are kept.
    if (saved.size() < m_Categories.size()) saved.assign(m_Categories.size(), {});
    for (size_t i = 0; i < m_Categories.size(); ++i) {
        const MapList& maps = m_Categories[i]->CategoryMaps;
        if (maps.empty()) continue;
        // CategoryActive is taken over from the old entry, as nothing in m_Categories holds it.
        saved[i] = {m_Categories[i]->CategoryName, saved[i].CategoryActive, {}, {}};
        for (const auto& map : maps) {
            saved[i].Actives.push_back(map->IsLocallyActive);
            saved[i].Indexes.push_back(map->MapIndex);
        }
    }
    using Json = nlohmann::ordered_json;
    Json categories = Json::array();
    for (const SavedCategory& category : saved)
        categories.push_back(Json{{"CategoryName", category.CategoryName},
                                  {"CategoryActive", category.CategoryActive},
                                  {"Actives", category.Actives},
                                  {"Indexes", category.Indexes}});
    std::string text = Json{{"RandomOrderedMaps", m_RandomOrderMaps}, {"SaveableCategories", categories}}.dump();
    Settings::SetString(kSavedMaps, text);
    Log::Info("SAVED MAPS: {}", text);
}

void MapSelectionHandler::SetRandomOrder(bool isRandom) {
    m_RandomOrderMaps = isRandom;
    UpdateSavedData();
}

void MapSelectionHandler::SetMapEnabled(const std::string& mapIndex, bool isEnabled) {
    std::shared_ptr<SingleMapUI> map = FindSingleMapByIndex(mapIndex);
    if (!map) return;
    map->IsLocallyActive = isEnabled;
    // The setting lists the disabled maps, hence the negation. The MapIndex of a built-in map is
    // its scene index as text, so std::stoi gets the number back.
    Settings::UpdateList(kDisabledArenas, Scene::GetSceneName(std::stoi(mapIndex)), !isEnabled);
    UpdateSavedData();
}

// --- Finding maps

std::shared_ptr<MapCategoryUI> MapSelectionHandler::FindCategoryByName(const std::string& name) {
    for (const auto& category : m_Categories)
        if (AreEqualIgnoringCase(category->CategoryName, name)) return category;
    Log::Error("No Category: {} Could be found..", name);
    return nullptr;
}

MapList MapSelectionHandler::GetMaps(MapWorldsEnum type, bool) {
    for (const auto& category : m_Categories)
        if (AreEqualIgnoringCase(category->CategoryName, GetWorldName(type))) return category->CategoryMaps;
    return {};
}

std::shared_ptr<SingleMapUI> MapSelectionHandler::FindSingleMapByIndex(const std::string& mapIndex) {
    for (const auto& category : m_Categories)
        for (const auto& map : category->CategoryMaps)
            if (map->MapIndex == mapIndex) return map;
    return nullptr;
}

// The result is a position in "saved". FindIndexOfMapIndex accepts the -1 for a missing category
// and returns -1 in turn.
int MapSelectionHandler::FindSavedCategoryByName(MapWorldsEnum categoryEnum) {
    for (size_t i = 0; i < saved.size(); ++i)
        if (AreEqualIgnoringCase(saved[i].CategoryName, GetWorldName(categoryEnum))) return static_cast<int>(i);
    Log::Error("Cant Find Saveable Category: {}", GetWorldName(categoryEnum));
    return -1;
}

int MapSelectionHandler::FindIndexOfMapIndex(int categoryIndex, const std::string& mapIndex) {
    if (categoryIndex < 0 || categoryIndex >= static_cast<int>(saved.size())) return -1;
    const std::vector<std::string>& all = saved[categoryIndex].Indexes;
    auto found = std::find(all.begin(), all.end(), mapIndex);
    return found == all.end() ? -1 : static_cast<int>(found - all.begin());
}

int MapSelectionHandler::FindIndexOfMapIndex(MapWorldsEnum categoryEnum, const std::string& mapIndex) {
    return FindIndexOfMapIndex(FindSavedCategoryByName(categoryEnum), mapIndex);
}

void MapSelectionHandler::DisableCategory(bool) {}

// --- Choosing a map

std::shared_ptr<SingleMapUI> MapSelectionHandler::GetRandomLevel(bool, bool) {
    return CalSingleMapUI(Corvale::ISceneManager::Get().GetRandomLevel(-1, false));
}

// The whole text must be a number: "12" is accepted, while "", "12a" and numbers too large for int
// are rejected. After "12a", "number" already holds 12, so use it only if the result is true.
static bool ReadNumber(const std::string& text, int& number) {
    auto [end, problem] = std::from_chars(text.data(), text.data() + text.size(), number);
    return problem == std::errc() && end == text.data() + text.size();
}

std::shared_ptr<SingleMapUI> MapSelectionHandler::CalSingleMapUI(const std::vector<std::string>& mapArr) {
    int id = 0, owner = 0;
    if (!mapArr.empty() && ReadNumber(mapArr[0], id)) {
        // The parts are number, name, owner and folder: {"1001", "Arena", "7", "maps/a"} gives an
        // entry named "Arena" with owner 7 and MapIndex "maps/a". If parts are missing or the
        // owner is no number, the lookup below is tried.
        if (id >= kFirstCustomMap && mapArr.size() >= 4 && ReadNumber(mapArr[2], owner))
            return std::make_shared<SingleMapUI>(mapArr[1], "", mapArr[3], true, std::vector<uint8_t>(), owner);
        // Converting the number back to text removes leading zeros, so "007" finds the map with
        // the index "7".
        if (std::shared_ptr<SingleMapUI> map = FindSingleMapByIndex(std::to_string(id))) return map;
    }
    Log::Error("The map '{}' doesn't exist, so a random one is played.", mapArr.empty() ? "" : mapArr[0]);
    return GetRandomMap();
}

// Chooses among the maps of all categories, whether they are selected or not, so this last resort
// works even if the player has deselected everything.
std::shared_ptr<SingleMapUI> MapSelectionHandler::GetRandomMap() {
    MapList all;
    for (const auto& category : m_Categories)
        all.insert(all.end(), category->CategoryMaps.begin(), category->CategoryMaps.end());
    if (all.empty()) throw std::runtime_error("can't choose a map, because there are no built-in maps");
    return all[Random::RangeInt(0, static_cast<int>(all.size()))];
}

}  // namespace brawl

/*
 * Keeps the list of weapons and categories that the player can switch on and off, and stores this
 * choice in the settings. A single event starts the work: the stored choice is read, a routine
 * waits for the catalogue, and then the list, the restored flags, the array of rarities and the
 * shared SelectableWeapons are built in this order. Later, a toggle in the menu changes one flag,
 * after which the array and the settings are written again. Weapon ids connect the data: they
 * index the stored flags and lead through m_weaponId2DropGo to the pick-ups.
 */
#include "game/arena/weapons/WeaponSelectionHandler.h"

#include <nlohmann/json.hpp>

#include "engine/canvas/Image.h"
#include "engine/canvas/Rectangle.h"
#include "engine/canvas/Text.h"
#include "engine/canvas/Toggle.h"
#include "engine/console/Log.h"
#include "engine/scene/Template.h"
#include "engine/store/Json.h"
#include "engine/store/Settings.h"
#include "game/arena/weapons/Weapon.h"
#include "game/editor/level/ResourcesManager.h"
#include "game/fighter/core/CharacterPrefab.h"
#include "game/framework/boot/CharacterEvents.h"
#include "game/framework/boot/EventComponent.h"
#include "game/framework/boot/GameEntry.h"
#include "game/framework/lua/CSCallback.h"

namespace brawl {

using engine::Log;
using engine::Toggle;
using GameRuntime::CharacterMaterialChangeEventArgs;
using LevelEditor::ResourcesManager;

constexpr int kCategoryWithoutDrops = 10011;  // category of weapons that never drop
// Setting with a list of the weapons and categories that the player has disabled
constexpr const char* kDisabledWeaponsKey = "UnwantedWeapons";

std::vector<std::shared_ptr<SelectableWeapon>> WeaponSelectionHandler::SelectableWeapons;

SelectableWeapon::SelectableWeapon(int index, std::string name, Ref<SceneObject> pickup)
    : Index(index), WeaponName(std::move(name)), WeaponObject(pickup) {}

// --- Creating the list of weapons. This happens when the first fighter gets its color, because the scripts, the
// catalog of weapons and the fighter's template are loaded by then.

void WeaponSelectionHandler::Start() {
    if (!GameEntry::Event) return;
    // The handler is kept in a member because Destroyed needs the same one to unsubscribe.
    handler = EventHandler(this, "OnCharacterMaterialChange", [this](Ref<Object> sender, EventArguments arguments) {
        OnCharacterMaterialChange(sender, arguments);
    });
    GameEntry::Event->Subscribe(CharacterMaterialChangeEventArgs::get_EventID(), handler);
}

void WeaponSelectionHandler::Destroyed() {
    if (handler && GameEntry::Event)
        GameEntry::Event->Unsubscribe(CharacterMaterialChangeEventArgs::get_EventID(), handler);
    // An empty handler makes a second call harmless. This happens regularly, because
    // OnCharacterMaterialChange already calls this function before the component is destroyed.
    handler = {};
}

void WeaponSelectionHandler::OnCharacterMaterialChange(Ref<Object>, EventArguments) {
    // Unsubscribes first, so that the next change of color doesn't start a second routine, which
    // would append all weapons and categories again.
    Destroyed();
    m_PlayerObject = CharacterPrefab::get_Prefab();
    // Must come before the routine, which compares the stored flags with the catalogue and then
    // overwrites them.
    GetSavedData();
    StartRoutine(InitWeaponList());
}

void WeaponSelectionHandler::GetSavedData() {
    std::string text = engine::Settings::GetString("SavedWeapons");
    if (text.empty()) return;
    Log::Info("Loaded: {}", text);
    try {
        // If the text is damaged or has no "Actives", the exception comes before the assignment
        // and m_Saved stays empty. The selection is then restored from the names alone.
        m_Saved = engine::ReadJson(text).at("Actives").get<std::vector<bool>>();
    } catch (const std::exception& error) {
        Log::Warning("Can't read the saved selection of weapons: {}", error.what());
    }
}

Routine WeaponSelectionHandler::InitWeaponList() {
    while (!ResourcesManager::get_Instance() || !ResourcesManager::get_Instance()->resInited) co_await NextFrame{};
    const auto& categories = ResourcesManager::get_Instance()->allWeaponList;
    // Counts all names in the catalogue, including weapons that can't be used and the category
    // without drops. The sum is therefore not the size of m_Weapons, but the place where the flags
    // of the categories begin in m_Saved.
    for (const auto& [number, names] : categories) m_NumberOfWeapons += names.size();
    m_NumberOfCategories = categories.size();
    for (const auto& [number, names] : categories)
        if (number != kCategoryWithoutDrops) AddCategory(number, names);
    // The order matters: UpdateSavedData overwrites both stored forms, so the old selection must
    // be restored before it, and the array of rarities needs the restored flags.
    RestoreSelectionFromSettings();
    UpdateSavedData();
    GenerateWeaponRarityArray();
    FillSelectableWeapons();
}

void WeaponSelectionHandler::AddCategory(int categoryNumber, const std::vector<std::string>& weaponNames) {
    const ResourcesManager& catalogue = *ResourcesManager::get_Instance();
    std::string category = std::to_string(categoryNumber);
    // The index is the number of categories added so far. The skipped category gets none, so the
    // indices have no gaps.
    AddNewCategory({true, category, static_cast<uint8_t>(m_Categories.size())});
    for (const std::string& name : weaponNames) {
        auto file = catalogue.place_objects.find(name);
        if (ResourcesManager::GetNumber(catalogue.weapon_can_use, name, 0) == 0 ||
            file == catalogue.place_objects.end())
            continue;
        Ref<SceneObject> root = file->second->get_root();
        Ref<Weapon> weapon = root->GetComponent<Weapon>();
        // Ids have to fit into 8 bits: 260 would become 4. A weapon without an entry gets the id
        // 0.
        auto id = static_cast<uint8_t>(ResourcesManager::GetNumber(catalogue.weapon_path_to_prefix_id, name, 0));
        // If two weapons have the same id, the first file stays in the map. The second weapon is
        // still listed below, but its id leads to the pick-up of the first.
        if (!m_weaponId2DropGo.emplace(id, file->second).second)
            Log::Error("m_weaponId2DropGo[weaponIndex] = weapon.weaponDrop;{} {}", root->get_name(), id);
        // Removes the folder: "weapons/sword" becomes "sword". In a name without a slash, npos + 1
        // wraps around to 0, so the whole name is kept.
        AddNewWeapon({name.substr(name.find('/') + 1), category, id, weapon->get_Rarity(), true});
    }
}

void WeaponSelectionHandler::AddNewCategory(const WeaponCategoryUI& category) { m_Categories.push_back(category); }
void WeaponSelectionHandler::AddNewWeapon(const SingleWeaponUI& weapon) { m_Weapons.push_back(weapon); }

/// Restores the player's selection from the settings. It is stored twice: as a list of names, and as a list that is
/// indexed by weapon id. The second list is only used if the number of weapons hasn't changed. For single weapons, it
/// is also ignored if there are names, because it can't distinguish disabled weapons from ids that didn't exist.
/// Categories still use it, because earlier versions stored only the names of weapons, and not those of categories.
void WeaponSelectionHandler::RestoreSelectionFromSettings() {
    auto isEnabled = [](const std::string& name) { return !engine::Settings::IsInList(kDisabledWeaponsKey, name); };
    for (SingleWeaponUI& weapon : m_Weapons) weapon.IsLocallyActive = isEnabled(weapon.WeaponName);
    for (WeaponCategoryUI& category : m_Categories) category.IsActive = isEnabled("category " + category.Category);
    // The size is the only sign that the stored list belongs to this catalogue. With 40 weapons
    // and 5 categories it must have 45 entries, and the category with index 2 is entry 42.
    if (m_Saved.size() != m_NumberOfWeapons + m_NumberOfCategories) return;
    for (WeaponCategoryUI& category : m_Categories) category.IsActive = m_Saved[m_NumberOfWeapons + category.Index];
    if (engine::Settings::HasKey(kDisabledWeaponsKey)) return;
    for (SingleWeaponUI& weapon : m_Weapons)
        if (weapon.WeaponIndex < m_NumberOfWeapons) weapon.IsLocallyActive = m_Saved[weapon.WeaponIndex];
}

void WeaponSelectionHandler::UpdateSavedData() {
    m_Saved.assign(m_NumberOfWeapons + m_NumberOfCategories, false);
    for (const SingleWeaponUI& weapon : m_Weapons)
        if (weapon.WeaponIndex < m_NumberOfWeapons) m_Saved[weapon.WeaponIndex] = weapon.IsLocallyActive;
    for (const WeaponCategoryUI& category : m_Categories)
        m_Saved[m_NumberOfWeapons + category.Index] = category.IsActive;
    for (const SingleWeaponUI& weapon : m_Weapons)
        engine::Settings::UpdateList(kDisabledWeaponsKey, weapon.WeaponName, !weapon.IsLocallyActive);
    for (const WeaponCategoryUI& category : m_Categories)
        engine::Settings::UpdateList(kDisabledWeaponsKey, "category " + category.Category, !category.IsActive);
    // The nested braces create an object with the key "Actives", which is the form that
    // GetSavedData reads.
    std::string text = nlohmann::json{{"Actives", m_Saved}}.dump();
    engine::Settings::SetString("SavedWeapons", text);
    Log::Info("SAVED WEAPONS: Nr Of Elements: {} : {}", m_Saved.size(), text);
}

void WeaponSelectionHandler::GenerateWeaponRarityArray() {
    m_WeaponRaritiesArray.clear();
    for (const SingleWeaponUI& weapon : m_Weapons)
        if (GetActiveStateForWeapon(weapon))
            m_WeaponRaritiesArray.insert(m_WeaponRaritiesArray.end(), weapon.Rarity, weapon.WeaponIndex);
    Log::Info("generated WeaponRarity, Count: {}", m_WeaponRaritiesArray.size());
}

void WeaponSelectionHandler::FillSelectableWeapons() {
    // The list is static and outlives this component, so an empty catalogue leaves the previous
    // entries in place instead of deleting them.
    if (m_Weapons.empty()) return;
    SelectableWeapons.clear();
    for (const SingleWeaponUI& weapon : m_Weapons)
        SelectableWeapons.push_back(std::make_shared<SelectableWeapon>(weapon.WeaponIndex, weapon.WeaponName,
                                                                       GetWeaponById(weapon.WeaponIndex)));
}

// --- Finding weapons

Ref<SceneObject> WeaponSelectionHandler::GetWeaponById(int id) {
    auto found = m_weaponId2DropGo.find(id);
    if (found == m_weaponId2DropGo.end()) return nullptr;
    // The map contains the weapon itself, not its pick-up, so one more step through its Weapon
    // component is needed. The root of each file must have this component.
    return found->second->get_root()->GetComponent<Weapon>()->weaponDrop;
}

int WeaponSelectionHandler::GetRandomWeaponId(out<Ref<SceneObject>> drop) {
    std::vector<int> ids;
    for (const auto& [id, file] : m_weaponId2DropGo) ids.push_back(id);
    // The script gets the ids of all weapons in the map, whether or not the player has disabled
    // them. With an empty map it isn't called.
    int id = ids.empty() ? -1 : CSCallback::Get().CallWithoutSelf<int>("GetRandomWeaponId", ids);
    drop = GetWeaponById(id);
    // An id that the script made up has no pick-up and becomes -1, so callers get either a valid
    // id with its pick-up or -1 with none.
    return drop ? id : -1;
}

std::shared_ptr<SelectableWeapon> WeaponSelectionHandler::GetSelectableWeaponByIndex(int index) {
    for (const auto& weapon : SelectableWeapons)
        if (weapon->Index == index) return weapon;
    // Unlike GetWeaponById, which returns null, an unknown id is an exception here, so callers
    // must be sure that the weapon is listed.
    throw std::invalid_argument("Cant find weapon with index: " + std::to_string(index));
}

bool WeaponSelectionHandler::GetActiveStateForWeapon(const SingleWeaponUI& weapon) {
    for (const WeaponCategoryUI& category : m_Categories)
        if (category.Category == weapon.Category) return category.IsActive && weapon.IsLocallyActive;
    return false;
}

// --- Panel in the pause menu

static bool EqualsIgnoringCase(std::string_view first, std::string_view second) {
    // With both ends given, texts of different length are unequal and nothing is read past the
    // end. The characters are unsigned because std::tolower is undefined for negative values,
    // which bytes of non-English letters can have.
    return std::equal(first.begin(), first.end(), second.begin(), second.end(),
                      [](unsigned char x, unsigned char y) { return std::tolower(x) == std::tolower(y); });
}

WeaponSelectionHandler::WeaponCategoryUI* WeaponSelectionHandler::FindCategoryByName(const std::string& name) {
    for (WeaponCategoryUI& category : m_Categories)
        if (EqualsIgnoringCase(category.Category, name)) return &category;
    Log::Error("No Category: {} Could be found..", name);
    return nullptr;
}

WeaponSelectionHandler::SingleWeaponUI* WeaponSelectionHandler::FindWeaponByName(const std::string& name) {
    for (SingleWeaponUI& weapon : m_Weapons)
        if (EqualsIgnoringCase(weapon.WeaponName, name)) return &weapon;
    Log::Error("No Weapon: {} Could be found..", name);
    return nullptr;
}

static const char* DescribeState(bool isOn) { return isOn ? "ACTIVATED! " : "DEACTIVATED"; }

void WeaponSelectionHandler::ToggleCategoryActive(const std::string& name, bool isOn) {
    if (WeaponCategoryUI* category = FindCategoryByName(name)) {
        // The flags of the single weapons aren't touched, so switching the category on again
        // brings back the player's earlier choice within it.
        category->IsActive = isOn;
        Log::Info("Category: {}{}", name, DescribeState(isOn));
    }
    GenerateWeaponRarityArray();
    UpdateSavedData();
}

void WeaponSelectionHandler::ToggleWeaponActive(const std::string& name, bool isOn) {
    if (SingleWeaponUI* weapon = FindWeaponByName(name)) {
        weapon->IsLocallyActive = isOn;
        Log::Info("Weapon: {}{}", name, DescribeState(isOn));
    }
    // Runs after the flag has changed, because both functions read the flags. For an unknown name
    // they only write the same state again.
    GenerateWeaponRarityArray();
    UpdateSavedData();
}

static std::string GetLabelText(const Toggle& toggle) {
    // The visible text serves as the key for the search, so a label must match the name of its
    // weapon or category, apart from upper and lower case.
    return toggle.GetComponentInChildren<engine::Text>()->get_text();
}

void WeaponSelectionHandler::OnSingleWeaponToggle(Ref<Toggle> toggle) {
    ToggleWeaponActive(GetLabelText(*toggle), toggle->get_isOn());
}

void WeaponSelectionHandler::OnWeaponCategoryToggle(Ref<Toggle> toggle) {
    ToggleCategoryActive(GetLabelText(*toggle), toggle->get_isOn());
    UpdateCategoryColor(toggle);
}

void WeaponSelectionHandler::UpdateCategoryColor(Ref<Toggle> toggle) {
    // The colored panel is looked up from the toggle's parent, so it has to be placed beside the
    // toggle and not inside it.
    Ref<SceneObject> panel = toggle->get_object()->get_parent()->Find("Panel");
    Ref<engine::Image> image = panel ? panel->GetComponent<engine::Image>() : nullptr;
    if (image) image->color = toggle->get_isOn() ? m_CategoryActiveColor : m_CategoryDeactiveColor;
}

/// Moves the marker below the selected element, and gives it the same width.
void WeaponSelectionHandler::OnSelect(Ref<SceneObject> selected) {
    if (!m_Selector) return;
    m_Selector->SetActive(true);
    m_Selector->set_position(selected->get_position() + Vector3::down * 0.65f);
    Ref<engine::Rectangle> marker = m_Selector->GetComponent<engine::Rectangle>(),
                           marked = selected->GetComponent<engine::Rectangle>();
    if (marker && marked) marker->set_size({marked->get_width(), marker->get_height()});
}

void WeaponSelectionHandler::OnDeselect(Ref<SceneObject>) {
    if (m_Selector) m_Selector->SetActive(false);
}

/// Finds a weapon in the fighter's template. The names of these objects consist of the id and the name of the weapon,
/// for example "12 Long Bow".
Ref<Weapon> WeaponSelectionHandler::GetWeaponObjectFromPlayer(const std::string& weaponName, out<uint8_t> index) {
    auto removeBlanks = [](std::string text) {
        std::erase(text, ' ');
        return text;
    };
    // Stays 0 if nothing is found. Since 0 can also be an id, callers should check the returned
    // weapon instead.
    index = 0;
    Ref<SceneObject> weapons = m_PlayerObject ? m_PlayerObject->Find("Weapons") : nullptr;
    for (int i = 0; weapons && i < weapons->get_childCount(); ++i) {
        std::string name = weapons->GetChild(i)->get_name();
        size_t blank = name.find(' ');
        if (blank == std::string::npos ||
            !EqualsIgnoringCase(removeBlanks(name.substr(blank)), removeBlanks(weaponName)))
            continue;
        // std::atoi stops at the first character that isn't a digit, so "12 Long Bow" gives 12.
        index = static_cast<uint8_t>(std::atoi(name.c_str()));
        return weapons->GetChild(i)->GetComponent<Weapon>();
    }
    Log::Error("ERROR: No Weapon: {} Could be found on the player!", weaponName);
    return nullptr;
}

void WeaponSelectionHandler::LoadWeaponCallBack(Ref<SceneObject>) {}
void WeaponSelectionHandler::LoadWeaponFailCallBack() {}

}  // namespace brawl

/*
 * Finds, loads and lists the templates that custom maps are built from, and also keeps fonts and
 * the weapon tables that Lua provides. A name becomes a path in GetTemplatePath. The template is
 * then loaded either in the background by LoadPrefabs or at once by LoadPrefabsSynch, and both
 * enter it in `place_objects`. GetObjectByName doesn't use that list, but asks the assets
 * directly. The recoil table should be recorded before weapons are loaded, because GetObjectByName
 * writes the recoil to the template when it is called.
 */
#include "game/editor/level/ResourcesManager.h"

#include "engine/assets/Assets.h"
#include "engine/assets/ContentSource.h"
#include "engine/console/Log.h"
#include "engine/render/Font.h"
#include "engine/scene/Template.h"
#include "game/arena/weapons/Weapon.h"
#include "game/arena/weapons/WeaponPickUp.h"
#include "game/editor/level/WorkshopLevelManager.h"
#include "game/framework/boot/GameEntry.h"
#include "game/framework/lua/CSCallback.h"
#include "game/framework/lua/MapTables.h"
#include "game/framework/resources/ResourceComponent.h"
#include "game/match/maps/MapWrapper.h"

namespace brawl::LevelEditor {

using engine::Assets;
using engine::LuaTable;
using engine::Template;

Ref<ResourcesManager> ResourcesManager::instance;
static const std::string kObjectFolder = "game/artist/level_editor/objects/", kWeaponFolder = "weapons/";

Ref<ResourcesManager> ResourcesManager::get_Instance() { return instance; }
void ResourcesManager::Created() { instance = this; }
void ResourcesManager::Destruct() { instance = nullptr; }

LuaTable ResourcesManager::get_Place_objects() {
    std::map<std::string, Ref<SceneObject>> roots;
    // Lua gets the root objects instead of the templates. An entry without a template is passed on
    // as null.
    for (const auto& [name, file] : place_objects) roots[name] = file ? file->get_root() : nullptr;
    return ToLuaTable(roots);
}
LuaTable ResourcesManager::get_allWeaponList() { return ToLuaTable(allWeaponList); }
void ResourcesManager::set_allWeaponList(LuaTable to) { CopyTableToMap(to, allWeaponList); }
LuaTable ResourcesManager::get_theme_props() { return ToLuaTable(theme_props); }
void ResourcesManager::set_theme_props(LuaTable to) { CopyTableToMap(to, theme_props); }
LuaTable ResourcesManager::get_fonts() { return ToLuaTable(fonts); }
void ResourcesManager::set_fonts(LuaTable to) { CopyTableToMap(to, fonts); }

std::vector<engine::Original> ResourcesManager::get_NetworkSpawnableObjects() { return m_NetworkSpawnableObjects; }

void ResourcesManager::InitWeaponCategory(int category, std::vector<std::string> names) {
    // The first list for a category stays. A second call with the same category changes nothing.
    allWeaponList.try_emplace(category, std::move(names));
}

void ResourcesManager::RecordWeaponPrefixId(LuaTable to) { weapon_path_to_prefix_id = std::move(to); }
void ResourcesManager::RecordWeaponCanUse(LuaTable to) { weapon_can_use = std::move(to); }
void ResourcesManager::RecordWeaponRecoil(LuaTable to) { weapon_recoil = std::move(to); }

int ResourcesManager::GetNumber(const LuaTable& table, const std::string& name, int defaultNumber) {
    // The default covers two cases: the table was never recorded, or it has no entry for this
    // name.
    return table ? table.Get<std::optional<int>>(name).value_or(defaultNumber) : defaultNumber;
}

std::string ResourcesManager::CorrectCase(const std::string& name) {
    // An exact match is the quick way out, without listing the whole folder.
    if (Assets::Has(kObjectFolder + name, &engine::TypeOf<Template>())) return name;
    auto isSame = [](char a, char b) {
        return std::tolower(static_cast<unsigned char>(a)) == std::tolower(static_cast<unsigned char>(b));
    };
    for (const std::string& asset : Assets::List(kObjectFolder)) {
        // Removes the folder and the file extension, so that only the name is compared. If the
        // folder contains "Spike", the name "SPIKE" returns "Spike".
        std::string_view known = engine::RemoveFileExtension(asset).substr(kObjectFolder.size());
        if (std::ranges::equal(known, name, isSame)) return std::string(known);
    }
    // An unknown name is returned unchanged. LoadTemplate then finds no asset and returns null.
    return name;
}

/// Returns the path of the template for a name in the catalogue. Weapons are in their own folder, and all other objects
/// are in a second one. Names from downloaded maps can't lead to any other folder.
static std::string GetTemplatePath(const std::string& name) {
    // Only a name directly inside the weapon folder counts as a weapon. "weapons/a" is used as it
    // is, but "weapons/a/b" has a second slash and is looked up below the object folder.
    bool isWeapon = name.starts_with(kWeaponFolder) && name.find('/', kWeaponFolder.size()) == std::string::npos;
    if (isWeapon) return name;
    bool isDoor = name == "LeftDoor" || name == "RightDoor";
    // The two doors are in a subfolder, so "LeftDoor" becomes "home/LeftDoor" below the object
    // folder. Their names must match exactly, including case, as they don't pass through
    // CorrectCase.
    return kObjectFolder + (isDoor ? "home/" + name : ResourcesManager::CorrectCase(name));
}

Ref<Template> ResourcesManager::LoadTemplate(const std::string& name) {
    std::string path = GetTemplatePath(name);
    // The check makes a missing template an ordinary null result, which callers test for.
    return Assets::Has(path, &engine::TypeOf<Template>()) ? Assets::Load<Template>(path) : nullptr;
}

/// Adds a loaded template to the catalogue. If it is a weapon, also sets its recoil. If it is a theme, also adds it to
/// the list of themes.
void ResourcesManager::AddToCatalogue(const std::string& name, const Ref<Object>& asset) {
    auto* file = dynamic_cast<Template*>(asset.get());
    // Stops if the asset isn't a template or the name is already listed. If two loads of the same
    // name overlap, the second one therefore can't report its own theme as a duplicate.
    if (!file || !place_objects.try_emplace(name, file).second) return;
    GetObjectByName(name);  // sets the recoil
    Ref<ThemePropsMono> theme = file->get_root()->GetComponent<ThemePropsMono>();
    // If two themes have the same index, the first one stays in `theme_props` and the second is
    // only logged. The second template still remains in `place_objects`.
    if (theme && !theme_props.try_emplace(theme->index, theme->data).second)
        engine::Log::Error("ThemePropsMono 资源有重复配置的 index = {}， 资源={}", theme->index, name);
}

void ResourcesManager::LoadPrefabs(const std::vector<std::string>& names, Callback<> callback) {
    // The counter is shared, because the loads can finish after this function has returned, and
    // every copy of `countFinished` must increase the same number.
    auto finishedCount = std::make_shared<size_t>(0);
    auto countFinished = [this, finishedCount, callback, all = names.size()] {
        // Failed loads count too, so `callback` means that all names were tried, not that all were
        // found. With three names, of which one is already listed and one fails, the count still
        // reaches 3 and `callback` runs once. `names` must not be empty, because only this count
        // leads to the call.
        if (++*finishedCount < all) return;
        resInited = true;
        callback();
    };
    for (const std::string& name : names) {
        if (place_objects.contains(name)) {
            // If all names are already listed, `callback` runs before LoadPrefabs returns.
            countFinished();
            continue;
        }
        LoadPrefabs(name, "", {this, "count", [countFinished](Ref<SceneObject>) { countFinished(); }},
                    {this, "count", countFinished});
    }
}

void ResourcesManager::LoadPrefabs(const std::string& name, const std::string& path,
                                   Callback<Ref<SceneObject>> onLoaded, Callback<> onFailed) {
    // A listed template is passed on immediately, within this call. Callers must expect `onLoaded`
    // to run either now or later.
    if (auto known = place_objects.find(name); known != place_objects.end()) return onLoaded(known->second->get_root());
    auto loaded = [this, name, onLoaded](std::string, Ref<Object> asset, float, std::any) {
        // The template is listed before `onLoaded` runs, so the callback can already find it in
        // the catalogue. An asset of another type isn't listed, and `onLoaded` gets null instead
        // of `onFailed` being called.
        AddToCatalogue(name, asset);
        auto* file = dynamic_cast<Template*>(asset.get());
        onLoaded(file ? file->get_root() : nullptr);
    };
    auto failed = [onFailed](std::string asset, LoadResourceStatus, std::string why, std::any) {
        engine::Log::Warning("Can't load '{}': {}", asset, why);
        onFailed();
    };
    // Without a path, the usual folders apply. Otherwise `path` is put directly in front of
    // `name`, so it must end with a slash.
    GameEntry::Resource->LoadAsset(path.empty() ? GetTemplatePath(name) : path + name, nullptr, 0,
                                   {{this, "loaded", loaded}, {.failure = {this, "failed", failed}}});
}

void ResourcesManager::LoadPrefabsSynch(const std::vector<std::string>& names) {
    // GetObjectByName serves as the test whether the template exists, and sets the recoil of
    // weapons on the way. Names without a template aren't entered.
    for (const std::string& name : names)
        if (!place_objects.contains(name) && GetObjectByName(name)) place_objects[name] = LoadTemplate(name);
    // Any list that isn't empty sets the flag, even if none of its names was found. An empty list
    // leaves it as it was.
    resInited = resInited || !names.empty();
}

void ResourcesManager::UnloadAssetsByNames(const std::vector<std::string>& names) {
    for (const std::string& name : names) {
        auto known = place_objects.find(name);
        if (known == place_objects.end()) continue;
        Ref<SceneObject> root = known->second ? known->second->get_root() : nullptr;
        // The theme must be removed before the catalogue entry, because its index is read from the
        // template's root.
        if (Ref<ThemePropsMono> theme = root ? root->GetComponent<ThemePropsMono>() : nullptr)
            theme_props.erase(theme->index);
        place_objects.erase(known);
    }
}

// Returns the root of the template itself, not a new object in the scene. Changes to the result
// therefore affect the template.
Ref<SceneObject> ResourcesManager::GetObjectByName(std::string name, bool) {
    Ref<Template> file = LoadTemplate(name);
    if (!file) return nullptr;
    Ref<Weapon> weapon = file->get_root()->GetComponent<Weapon>();
    auto recoil = weapon_recoil ? weapon_recoil.Get<std::optional<float>>(name) : std::nullopt;
    // Without a recoil table, or without an entry for this name, the weapon keeps the recoil of
    // its template.
    if (weapon && recoil) weapon->recoil = *recoil;
    return file->get_root();
}

std::vector<std::string> ResourcesManager::GetMapUsedAssetNames(std::shared_ptr<MapWrapper> map) {
    // A null map is an error of the caller and throws. A map whose level can't be read only gives
    // an empty list.
    if (!map) engine::NullReference::Throw(typeid(MapWrapper));
    std::shared_ptr<CustomLevel> level = WorkshopLevelManager::ReadLevel(*map);
    std::vector<std::string> names;
    auto add = [&](const std::string& name) {
        // Keeps each name once, in the order of first use: "Ground", "Spike", "Ground" gives
        // "Ground", "Spike".
        if (!name.empty() && std::ranges::find(names, name) == names.end()) names.push_back(name);
    };
    if (!level) return names;
    for (const SaveableLevelObject& object : level->PlacedObjects) add(object.ObjectID);
    for (const SaveableNpcObject& npc : level->NpcObjects) add(npc.name);
    return names;
}

void ResourcesManager::getFontRes(const std::string& name, Callback<Ref<engine::Font>> action) {
    // An entry that holds null doesn't count as known, so the font is requested again.
    if (auto known = fonts.find(name); known != fonts.end() && known->second) return action(known->second);
    auto loaded = [this, name, action](std::string, Ref<Object> asset, float, std::any) {
        // If the asset isn't a font, null is stored and passed to `action`.
        fonts[name] = dynamic_cast<engine::Font*>(asset.get());
        action(fonts[name]);
    };
    auto failed = [name](std::string, LoadResourceStatus, std::string, std::any) {
        // A failed load stores nothing and doesn't call `action`.
        engine::Log::Error("load font fail {}", name);
    };
    GameEntry::Resource->LoadAsset(name, &engine::TypeOf<engine::Font>(), 0,
                                   {{this, "font", loaded}, {.failure = {this, "failed", failed}}});
}

static std::string GetWeaponName(int weaponNumber) {
    return CSCallback::Get().CallWithoutSelf<std::string>("GetWeaponPathById", weaponNumber);
}

Ref<SceneObject> ResourcesManager::GetObjectById(int id) {
    std::string name = GetWeaponName(id);
    Ref<SceneObject> found = GetObjectByName(name);
    Ref<Weapon> weapon = found ? found->GetComponent<Weapon>() : nullptr;
    // The id in the template must match too, in case the name from Lua leads to a weapon with
    // another id. A weapon without an entry in `weapon_can_use` counts as 0 and is refused, and so
    // is every weapon while that table isn't recorded.
    bool mayUse = weapon && weapon->get_WeaponId() == id && GetNumber(weapon_can_use, name, 0) == 1;
    return mayUse ? found : nullptr;
}

Ref<SceneObject> ResourcesManager::GetBossObjectById(int id) {
    std::string name = GetWeaponName(id);
    // Compares the id with the recorded prefix id instead of the weapon's own id, and doesn't ask
    // `weapon_can_use`. The table is checked first, so nothing is loaded for a wrong id. A name
    // without an entry counts as -1, which no other id matches.
    return GetNumber(weapon_path_to_prefix_id, name, -1) == id ? GetObjectByName(name) : nullptr;
}

}  // namespace brawl::LevelEditor

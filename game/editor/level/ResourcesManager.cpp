#include "game/editor/level/ResourcesManager.h"

#include "engine/assets/Assets.h"
#include "engine/scene/Template.h"
#include "game/arena/weapons/Weapon.h"
#include "game/arena/weapons/WeaponPickUp.h"
#include "game/framework/lua/CSCallback.h"

namespace brawl::LevelEditor {

using engine::Assets;
using engine::LuaTable;
using engine::Template;

static Ref<ResourcesManager> instance;

Ref<ResourcesManager> ResourcesManager::get_Instance() { return instance; }
void ResourcesManager::Created() { instance = this; }
void ResourcesManager::Destruct() { instance = nullptr; }

void ResourcesManager::InitWeaponCategory(int category, std::vector<std::string> names) {
    allWeaponList.try_emplace(category, std::move(names));
}

void ResourcesManager::RecordWeaponPrefixId(LuaTable to) { weapon_path_to_prefix_id = std::move(to); }
void ResourcesManager::RecordWeaponCanUse(LuaTable to) { weapon_can_use = std::move(to); }
void ResourcesManager::RecordWeaponRecoil(LuaTable to) { weapon_recoil = std::move(to); }

int ResourcesManager::Find(const LuaTable& table, const std::string& name, int otherwise) {
    return table ? table.Get<std::optional<int>>(name).value_or(otherwise) : otherwise;
}

/// Weapons have a folder of their own; all else that maps are built from lies together.
Ref<Template> ResourcesManager::Load(const std::string& name) {
    std::string place = "game/artist/level_editor/objects/" + name;
    const engine::Type& type = engine::TypeOf<Template>();
    for (const std::string& asset : {place, name})
        if (Assets::Has(asset, &type)) return Assets::Load<Template>(asset);
    return nullptr;
}

void ResourcesManager::LoadPrefabsSynch(const std::vector<std::string>& names) {
    for (const std::string& name : names)
        if (!place_objects.contains(name) && GetObjectByName(name)) place_objects[name] = Load(name);
    resInited = resInited || !names.empty();
}

void ResourcesManager::UnloadAssetsByNames(const std::vector<std::string>& names) {
    for (const std::string& name : names) place_objects.erase(name);
}

Ref<SceneObject> ResourcesManager::GetObjectByName(std::string name, bool) {
    if (name == "LeftDoor" || name == "RightDoor") name = "home/" + name;
    Ref<Template> file = Load(name);
    if (!file) return nullptr;
    Ref<Weapon> weapon = file->get_root()->GetComponent<Weapon>();
    auto recoil = weapon_recoil ? weapon_recoil.Get<std::optional<float>>(name) : std::nullopt;
    if (weapon && recoil) weapon->recoil = *recoil;
    return file->get_root();
}

static std::string NameOf(int weapon) { return CSCallback::Get().CallPlain<std::string>("GetWeaponPathById", weapon); }

Ref<SceneObject> ResourcesManager::GetObjectById(int id) {
    std::string name = NameOf(id);
    Ref<SceneObject> found = GetObjectByName(name);
    Ref<Weapon> weapon = found ? found->GetComponent<Weapon>() : nullptr;
    bool isIt = weapon && weapon->get_WeaponId() == id && Find(weapon_can_use, name, 0) == 1;
    return isIt ? found : nullptr;
}

Ref<SceneObject> ResourcesManager::GetBossObjectById(int id) {
    std::string name = NameOf(id);
    return Find(weapon_path_to_prefix_id, name, -1) == id ? GetObjectByName(name) : nullptr;
}

}  // namespace brawl::LevelEditor

#pragma once
#include <map>

#include "engine/script/LuaValue.h"
#include "game/Engine.h"

namespace brawl::engine {
class Template;
}

namespace brawl::LevelEditor {

/// The catalogue of what matches and maps are made of, by names such as "weapons/pistol". The scripts fill its tables.
///
/// It keeps templates, never their roots: those change when a file is saved.
class SCRIPT ResourcesManager : public Component {
public:
    SCRIPT static Ref<ResourcesManager> get_Instance();

    std::map<std::string, Ref<engine::Template>, std::less<>> place_objects;
    std::map<int, std::vector<std::string>> allWeaponList;  ///< names by category
    // By name
    SCRIPT engine::LuaTable weapon_path_to_prefix_id;  ///< numbers
    SCRIPT engine::LuaTable weapon_can_use;            ///< 1 = may be used
    SCRIPT engine::LuaTable weapon_recoil;             ///< instead of what the weapon's file says
    SCRIPT bool resInited = false;                     ///< a list was loaded

    void Created() override;
    SCRIPT void Destruct();

    SCRIPT void InitWeaponCategory(int category, std::vector<std::string> names);
    SCRIPT void RecordWeaponPrefixId(engine::LuaTable to);
    SCRIPT void RecordWeaponCanUse(engine::LuaTable to);
    SCRIPT void RecordWeaponRecoil(engine::LuaTable to);

    SCRIPT void LoadPrefabsSynch(const std::vector<std::string>& names);
    SCRIPT void UnloadAssetsByNames(const std::vector<std::string>& names);
    /// Empty when there is none.
    SCRIPT Ref<SceneObject> GetObjectByName(std::string name, bool caseSensetive = true);
    SCRIPT Ref<SceneObject> GetObjectById(int id);
    /// Also those that nobody may find lying around.
    SCRIPT Ref<SceneObject> GetBossObjectById(int id);

    /// The number recorded for a name, or `otherwise`.
    static int Find(const engine::LuaTable& table, const std::string& name, int otherwise);

private:
    Ref<engine::Template> Load(const std::string& name);
};

}  // namespace brawl::LevelEditor

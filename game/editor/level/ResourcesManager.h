#pragma once
#include <map>

#include "engine/script/LuaValue.h"
#include "game/editor/level/ThemeProps.h"

namespace brawl {
class MapWrapper;
}
namespace brawl::engine {
class Font;
class Template;
}  // namespace brawl::engine

namespace brawl::LevelEditor {

/// The catalogue of what matches and maps are made of, by names such as "weapons/pistol". The scripts fill its tables.
///
/// It keeps templates, never their roots: those change when a file is saved.
class SCRIPT ResourcesManager : public Component {
public:
    SCRIPT static Ref<ResourcesManager> get_Instance();

    std::map<std::string, Ref<engine::Template>> place_objects;
    std::map<int, std::vector<std::string>> allWeaponList;  ///< names by category
    std::map<int, ThemeProps> theme_props;                  ///< of the themes that lists brought along
    std::map<std::string, Ref<engine::Font>> fonts;
    // By name
    SCRIPT engine::LuaTable weapon_path_to_prefix_id;                ///< numbers
    SCRIPT engine::LuaTable weapon_can_use;                          ///< 1 = may be used
    SCRIPT engine::LuaTable weapon_recoil;                           ///< instead of what the weapon's file says
    SCRIPT bool resInited = false;                                   ///< a list was loaded
    SCRIPT std::vector<engine::Original> m_NetworkSpawnableObjects;  ///< what online matches may make, by number

    // The maps above, for scripts
    SCRIPT engine::LuaTable get_Place_objects();
    SCRIPT engine::LuaTable get_allWeaponList();
    SCRIPT void set_allWeaponList(engine::LuaTable to);
    SCRIPT engine::LuaTable get_theme_props();
    SCRIPT void set_theme_props(engine::LuaTable to);
    SCRIPT engine::LuaTable get_fonts();
    SCRIPT void set_fonts(engine::LuaTable to);

    SCRIPT std::vector<engine::Original> get_NetworkSpawnableObjects();

    void Created() override;
    SCRIPT void Destruct();

    SCRIPT void InitWeaponCategory(int category, std::vector<std::string> names);
    SCRIPT void RecordWeaponPrefixId(engine::LuaTable to);
    SCRIPT void RecordWeaponCanUse(engine::LuaTable to);
    SCRIPT void RecordWeaponRecoil(engine::LuaTable to);

    /// Over the coming frames; the callback is told when the last one is there, or known to be missing.
    SCRIPT void LoadPrefabs(const std::vector<std::string>& names, Callback<> callback);
    /// One file, from the folder `path` or else from that of the map's objects.
    SCRIPT void LoadPrefabs(const std::string& name, const std::string& path, Callback<Ref<SceneObject>> onLoaded,
                            Callback<> onFailed);
    SCRIPT void LoadPrefabsSynch(const std::vector<std::string>& names);
    SCRIPT void UnloadAssetsByNames(const std::vector<std::string>& names);
    /// Empty when there is none.
    SCRIPT Ref<SceneObject> GetObjectByName(std::string name, bool caseSensetive = true);
    SCRIPT Ref<SceneObject> GetObjectById(int id);
    /// Also those that nobody may find lying around.
    SCRIPT Ref<SceneObject> GetBossObjectById(int id);

    /// What a home-made map is built from; empty when it can't be read.
    SCRIPT std::vector<std::string> GetMapUsedAssetNames(std::shared_ptr<MapWrapper> map);
    SCRIPT void getFontRes(const std::string& name, Callback<Ref<engine::Font>> action);

    // --- Themes, see ResourcesManagerThemes.cpp. The theme -1 is that of the level in hand.
    SCRIPT int GetThemeIndexByName(const std::string& name);
    SCRIPT int GetNumberOfThemes();
    SCRIPT std::string GetThemeName(int theme);
    SCRIPT Ref<Material> GetThemeMaterial(int overrideTheme);
    SCRIPT Ref<SceneObject> GetBackground(int theme);
    SCRIPT std::vector<Ref<SceneObject>> GetRandomVegetationProps(int overrideTheme);
    /// A layer for the top of a block.
    SCRIPT Ref<SceneObject> GetGroundObject();
    SCRIPT void UpdateThemeMaterial(Ref<SceneObject> object);
    SCRIPT void UpdateGroundMaterial(Ref<SceneObject> ground);
    /// Plants for a block, hidden. One seed and theme give the same ones.
    SCRIPT std::vector<Ref<SceneObject>> GenerateRandomThemeProps(Ref<SceneObject> block, int seed, int overrideTheme);
    SCRIPT Ref<SceneObject> AddNewGround(Ref<SceneObject> block);

    /// The number recorded for a name, or `otherwise`.
    static int Find(const engine::LuaTable& table, const std::string& name, int otherwise);

private:
    Ref<engine::Template> Load(const std::string& name);
    void Keep(const std::string& name, const Ref<Object>& asset);
    const ThemeProps* FindTheme(int theme);
};

}  // namespace brawl::LevelEditor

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

/// The catalogue of weapons, objects and themes for matches and custom maps. Their names are for example
/// "weapons/pistol". Scripts fill the tables with weapon settings.
///
/// The catalogue stores references to templates instead of their root objects, because a template gets a new root
/// object when a developer saves its file.
class SCRIPT ResourcesManager : public Component {
public:
    SCRIPT static Ref<ResourcesManager> get_Instance();

    std::map<std::string, Ref<engine::Template>> place_objects;
    std::map<int, std::vector<std::string>> allWeaponList;  ///< names of the weapons in each category
    std::map<int, ThemeProps> theme_props;                  ///< loaded themes by their index
    std::map<std::string, Ref<engine::Font>> fonts;
    // Settings of weapons by their names
    SCRIPT engine::LuaTable weapon_path_to_prefix_id;  ///< number of each weapon
    SCRIPT engine::LuaTable weapon_can_use;            ///< 1 = players can use the weapon
    SCRIPT engine::LuaTable weapon_recoil;             ///< replaces the recoil in the weapon's template
    SCRIPT bool resInited = false;                     ///< true: a list of templates was loaded
    /// Objects that online matches can create. Messages identify them by their index.
    SCRIPT std::vector<engine::Original> m_NetworkSpawnableObjects;

    void Created() override;
    SCRIPT void Destruct();

    SCRIPT void InitWeaponCategory(int category, std::vector<std::string> names);
    SCRIPT void RecordWeaponPrefixId(engine::LuaTable to);
    SCRIPT void RecordWeaponCanUse(engine::LuaTable to);
    SCRIPT void RecordWeaponRecoil(engine::LuaTable to);

    /// Loads templates and adds them to the catalogue.
    SCRIPT void LoadPrefabsSynch(const std::vector<std::string>& names);
    /// Returns the root object of a template, or null if the catalogue doesn't contain it. `caseSensetive` has no
    /// effect. Upper and lower case only matter in the names of weapons and doors.
    SCRIPT Ref<SceneObject> GetObjectByName(std::string name, bool caseSensetive = true);
    /// Corrects upper and lower case in the name of an object, because maps from other programs can use another
    /// spelling. Returns the name unchanged if there is no such object.
    static std::string CorrectCase(const std::string& name);
    /// Returns a weapon by its number, or null if players can't use it.
    SCRIPT Ref<SceneObject> GetObjectById(int id);
    /// Returns a weapon by its number, even if only bosses can use it.
    SCRIPT Ref<SceneObject> GetBossObjectById(int id);

    // --- Themes, see ResourcesManagerThemes.cpp. -1 stands for the theme of the current level.
    SCRIPT int GetThemeIndexByName(const std::string& name);
    SCRIPT int GetNumberOfThemes();
    SCRIPT std::string GetThemeName(int theme);
    SCRIPT Ref<Material> GetThemeMaterial(int overrideTheme);
    SCRIPT Ref<SceneObject> GetBackground(int theme);
    SCRIPT std::vector<Ref<SceneObject>> GetRandomVegetationProps(int overrideTheme);
    /// Creates the top layer for a block of ground, for example grass.
    SCRIPT Ref<SceneObject> GetGroundObject();
    SCRIPT void UpdateThemeMaterial(Ref<SceneObject> object);
    SCRIPT void UpdateGroundMaterial(Ref<SceneObject> ground);
    /// Gives a block of ground the material of the theme, and creates random plants for it. They are inactive at first.
    /// The same seed and theme always create the same plants.
    SCRIPT std::vector<Ref<SceneObject>> GenerateRandomThemeProps(Ref<SceneObject> block, int seed, int overrideTheme);
    /// Adds a top layer to a block of ground.
    SCRIPT Ref<SceneObject> AddNewGround(Ref<SceneObject> block);

    /// Returns the number for a name in a Lua table, or `defaultNumber` if the table doesn't contain the name.
    static int GetNumber(const engine::LuaTable& table, const std::string& name, int defaultNumber);

    // --- Only for external scripts and patches

    // The public maps of this class as Lua tables
    SCRIPT engine::LuaTable get_Place_objects();
    SCRIPT engine::LuaTable get_allWeaponList();
    SCRIPT void set_allWeaponList(engine::LuaTable to);
    SCRIPT engine::LuaTable get_theme_props();
    SCRIPT void set_theme_props(engine::LuaTable to);
    SCRIPT engine::LuaTable get_fonts();
    SCRIPT void set_fonts(engine::LuaTable to);

    /// Loads templates during the next frames. Calls `callback` when all of them have been loaded or couldn't be
    /// loaded, but never if `names` is empty.
    SCRIPT void LoadPrefabs(const std::vector<std::string>& names, Callback<> callback);
    /// Loads one template from the folder `path`. If `path` is empty, `name` is a name from the catalogue.
    SCRIPT void LoadPrefabs(const std::string& name, const std::string& path, Callback<Ref<SceneObject>> onLoaded,
                            Callback<> onFailed);
    SCRIPT void UnloadAssetsByNames(const std::vector<std::string>& names);
    /// Returns the names of all objects and NPCs in a custom map, or an empty list if the map can't be read.
    SCRIPT std::vector<std::string> GetMapUsedAssetNames(std::shared_ptr<MapWrapper> map);
    SCRIPT void getFontRes(const std::string& name, Callback<Ref<engine::Font>> action);
    SCRIPT std::vector<engine::Original> get_NetworkSpawnableObjects();

private:
    Ref<engine::Template> LoadTemplate(const std::string& name);
    void AddToCatalogue(const std::string& name, const Ref<Object>& asset);
    const ThemeProps* FindTheme(int themeIndex);

    static Ref<ResourcesManager> instance;
};

}  // namespace brawl::LevelEditor

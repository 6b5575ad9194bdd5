#pragma once
#include "game/Engine.h"
#include "game/editor/files/CustomLevel.h"

namespace brawl {
class MapWrapper;
}

namespace brawl::LevelEditor {

/// Creates the objects of a custom map for a match or a play test: background, ground, objects, weapons and spawn
/// points. All of them are children of one object.
class SCRIPT WorkshopLevelManager {
public:
    SCRIPT static Ref<SceneObject> current_map_parent;
    SCRIPT static bool is_play_add_object;  ///< true while the objects of a level are being created

    SCRIPT static std::shared_ptr<CustomLevel> get_LastLoadedLevel();
    SCRIPT static void set_LastLoadedLevel(std::shared_ptr<CustomLevel> to);
    /// Sets the level for the editor, which also changes to the theme of the level.
    SCRIPT static void SetNewLoadedLevel(std::shared_ptr<CustomLevel> newLevel);
    SCRIPT static void SetNewLoadedLevel(std::shared_ptr<CustomLevel> newLevel, std::shared_ptr<MapWrapper> wrapper);
    /// Returns the maximum number of objects in a map. The editor allows no more, and if a downloaded map has more, the
    /// others aren't created.
    SCRIPT static int get_MaxObjectCount();
    /// Returns the maximum number of movable objects in a map, such as crates and weapons.
    SCRIPT static int get_MaxMovableObjectCount();
    /// Returns whether an object from the catalogue is movable, so that fighters can push it.
    SCRIPT static bool IsMovable(const std::string& catalogueName);
    /// Loads the level of a custom map. If it can't be read, logs an error and returns null.
    SCRIPT static std::shared_ptr<CustomLevel> ReadLevel(const MapWrapper& map);
    /// Returns the path or number of the current map. The name of the map's object contains it.
    SCRIPT static std::string GetMapData();

    /// Creates the objects of the last loaded level. Returns false if no level was loaded.
    ///
    /// If `isPlaytest` is false, the map is created outside of the view, and the match moves it in later. If the editor
    /// is in play test mode, this function also creates a fighter at the spawn point with the number
    /// `spawnPointNumber`, counted from 1.
    SCRIPT static bool InitCurrentLoadedLevel(bool isPlaytest, int spawnPointNumber);
    SCRIPT static void DestoryMap();

    /// Sets the callback that gets each created object and its record. Scripts use it to start moving platforms, for
    /// example.
    SCRIPT static void SetSpawnLevelObjectAction(Callback<Ref<SceneObject>, SaveableLevelObject> action);
    /// Creates an NPC in the current map. The game asks the scripts to create the NPCs of a map, and they call this
    /// function.
    SCRIPT static Ref<SceneObject> CreateNpcObject(const std::string& name, float posX, float posY);

    // --- Only for external scripts and patches
    SCRIPT static bool IsLargeMapLevel();
    // More callbacks for created objects and weapons. `Set…` removes the other callbacks first.
    SCRIPT static void AddSpawnLevelObjectAction(Callback<Ref<SceneObject>, SaveableLevelObject> action);
    SCRIPT static void SetSpawnWeaponObjectAction(Callback<Ref<SceneObject>, SaveableWeaponObject> action);
    SCRIPT static void AddSpawnWeaponObjectAction(Callback<Ref<SceneObject>, SaveableWeaponObject> action);

private:
    static void SpawnLevelObjects(const Ref<SceneObject>& parent, const CustomLevel& level);
    static void SpawnWeaponObjects(const Ref<SceneObject>& parent, const CustomLevel& level);
    static void SpawnSpawnPoints(const Ref<SceneObject>& parent, const CustomLevel& level);
    static void SpawnTestFighter(const CustomLevel& level, int spawnPointNumber);
    static void SpawnNpcObject(const CustomLevel& level);
};

}  // namespace brawl::LevelEditor

#pragma once
#include "game/Engine.h"
#include "game/editor/files/CustomLevel.h"

namespace brawl {
class MapWrapper;
}

namespace brawl::LevelEditor {

/// Builds a home-made level into the scene: background, ground, things, weapons and places to begin, all below one
/// object.
class SCRIPT WorkshopLevelManager {
public:
    SCRIPT static Ref<SceneObject> current_map_parent;
    SCRIPT static bool is_play_add_object;  ///< while a level is being built

    SCRIPT static std::shared_ptr<CustomLevel> get_LastLoadedLevel();
    SCRIPT static void set_LastLoadedLevel(std::shared_ptr<CustomLevel> to);
    /// For the editor, which takes on its theme.
    SCRIPT static void SetNewLoadedLevel(std::shared_ptr<CustomLevel> newLevel);
    SCRIPT static void SetNewLoadedLevel(std::shared_ptr<CustomLevel> newLevel, std::shared_ptr<MapWrapper> wrapper);
    /// The editor takes no more, and of other maps no more are played.
    SCRIPT static int get_MostThings();
    /// Of those that can be pushed about, by their names in the catalogue.
    SCRIPT static int get_MostLooseThings();
    SCRIPT static bool IsLoose(const std::string& name);
    /// The level that a map names; empty, with a line in the log, when it can't be read.
    SCRIPT static std::shared_ptr<CustomLevel> ReadLevel(const MapWrapper& map);
    /// Which map it is, as the name of its object says.
    SCRIPT static std::string GetMapData();
    SCRIPT static bool IsLargeMapLevel();

    /// Builds the last loaded level; false when there is none. For a match it waits beside the picture. While the
    /// editor tries a level, a fighter begins at place `index`.
    SCRIPT static bool InitCurrentLoadedLevel(bool playtest, int index);
    SCRIPT static void DestoryMap();

    /// Told of each thing that was built, and of its record: scripts set it going.
    SCRIPT static void SetSpawnLevelObjectAction(Callback<Ref<SceneObject>, SaveableLevelObject> action);
    SCRIPT static void AddSpawnLevelObjectAction(Callback<Ref<SceneObject>, SaveableLevelObject> action);
    SCRIPT static void SetSpawnWeaponObjectAction(Callback<Ref<SceneObject>, SaveableWeaponObject> action);
    SCRIPT static void AddSpawnWeaponObjectAction(Callback<Ref<SceneObject>, SaveableWeaponObject> action);
    /// For the scripts, who are asked to make a level's characters.
    SCRIPT static Ref<SceneObject> CreateNpcObject(const std::string& name, float posX, float posY);

private:
    static void SpawnLevelObjects(const Ref<SceneObject>& parent, const CustomLevel& level);
    static void SpawnWeaponObjects(const Ref<SceneObject>& parent, const CustomLevel& level);
    static void SpawnSpawnPoints(const Ref<SceneObject>& parent, const CustomLevel& level);
    static void SpawnTestFighter(const CustomLevel& level, int index);
    static void SpawnNpcObject(const CustomLevel& level);
};

}  // namespace brawl::LevelEditor

#pragma once
#include <map>

#include "game/editor/level/LevelOperationHandler.h"

namespace brawl::LevelEditor {

class MapSizeHandler;

struct SCRIPT MapSettings {
    SCRIPT int Theme = 0;
};

/// The level in the editor: objects, weapons, spawn points, NPCs and settings. Also converts the level to a
/// `CustomLevel` for saving, and loads it from one.
class SCRIPT LevelManager : public Component {
public:
    SCRIPT static Ref<LevelManager> get_Instance();
    void Created() override;
    SCRIPT void Destruct();

    SCRIPT void AddOnClearedAction(Callback<> action);
    SCRIPT void AddOnObjectAddedAction(Callback<> action);

    // --- Markers that show the positions of spawn points and NPCs in the editor
    SCRIPT void AddSpawnPointRefs(const std::vector<Ref<SceneObject>>& points);
    SCRIPT void AddNpcPointRefs(const std::vector<Ref<SceneObject>>& points);

    // --- Objects in the level
    SCRIPT int get_NumberOfPlacedObjects();
    SCRIPT int get_NumberOfWeaponObjects();
    SCRIPT std::vector<std::shared_ptr<LevelObject>> get_PlacedLevelObjects();
    SCRIPT std::vector<std::shared_ptr<WeaponObject>> get_WeaponObjects();
    SCRIPT int get_MapType();
    SCRIPT MapSettings get_CurrentMapSettings();
    SCRIPT Ref<MapSizeHandler> get_MapSize();
    SCRIPT std::shared_ptr<LevelObject> GetLevelObjectByHashCode(int hashCode);
    SCRIPT std::shared_ptr<WeaponObject> GetWeaponObjectByHashCode(int hashCode);
    SCRIPT Ref<SceneObject> GetLevelPlayerByHashCode(int hashCode);
    SCRIPT Ref<SceneObject> GetLevelNpcByHashCode(int hashCode);
    /// Returns whether the level contains this object or weapon. Returns false for ground.
    SCRIPT bool ContainsObject(Ref<SceneObject> object);

    // --- Limits for the number of objects with the same name. Clearing or loading a level removes all limits.
    SCRIPT int GetLevelObjectCount(const std::string& name);
    SCRIPT void SetObjectMaxCount(const std::string& name, int maxNum);
    SCRIPT bool IsMaxCreateCount(const std::string& name);

    // --- Settings
    SCRIPT void SetMapType(int type);
    SCRIPT void SetNewMapTheme(int theme);
    SCRIPT void SetMapThemeByName(const std::string& name);
    SCRIPT void GenerateNewVegetation();

    /// Creates an object from the catalogue that can be seen but does nothing, for example for a preview. Weapons look
    /// as if they were lying on the ground.
    SCRIPT Ref<SceneObject> CreatePreviewObject(const std::string& name);

    // --- Changes to the level. If `is_command` is true, the change isn't recorded in the undo history, for example
    // because the player is undoing another change.

    /// Creates an object from a saved record, but doesn't add it to the level yet. Returns null if the catalogue
    /// doesn't contain it. If the saved scale is 0, uses the scale of the template. `partner` is the original object if
    /// this one is a mirror image.
    SCRIPT std::shared_ptr<LevelObject> MakeObject(const SaveableLevelObject& record,
                                                   std::shared_ptr<LevelObject> partner);
    SCRIPT std::shared_ptr<WeaponObject> MakeWeapon(const SaveableWeaponObject& record,
                                                    std::shared_ptr<WeaponObject> partner);
    /// Adds an object to the level. If `removeComponents` is true, also removes its physics and game components.
    SCRIPT void AddNewPlacedLevelObject(std::shared_ptr<LevelObject> newObject, bool removeComponents, bool is_command);
    SCRIPT void AddNewPlacedLevelWeaponObject(std::shared_ptr<WeaponObject> newObject, bool is_command);
    SCRIPT bool RemovePlacedLevelObject(Ref<SceneObject> objectToRemove, bool is_command);
    /// Removes all objects, and moves the markers back to their default positions. `newMap` has no effect.
    SCRIPT void ClearLevel(bool newMap, bool is_command);
    /// Returns all objects in the level and the positions of the markers, so that they can be restored later.
    std::shared_ptr<RemovedObjects> TakeLevelSnapshot();
    /// Puts removed objects back into the level. Objects whose template was deleted in the meantime stay invisible, but
    /// are saved with the level.
    void Restore(const RemovedObjects& removed);
    /// Removes physics and game components from an object, so that it stays in its place. Keeps components that the
    /// editor needs.
    SCRIPT void StripObject(Ref<SceneObject> obj);
    /// Adds a collider to an object with a sprite if it has none, so that players can click it. Logs an error if there
    /// is neither a collider nor a sprite.
    SCRIPT void CheckPlaceObjectCollider(Ref<SceneObject> obj);

    // --- Record a change in the undo history. Must be called right after the change.
    SCRIPT void AddMoveObjectCommand(Ref<SceneObject> optObject);
    SCRIPT void AddRotateObjectCommand(Ref<SceneObject> optObject);
    SCRIPT void AddScaleObjectCommand(Ref<SceneObject> optObject);
    SCRIPT void ChangeExtendInfoCommand(Ref<SceneObject> optObject);

    // --- Saving and loading, see LevelManagerRecords.cpp
    SCRIPT std::shared_ptr<CustomLevel> CreateCurrentLevelData();
    /// Returns the level for saving. In contrast to CreateCurrentLevelData, this includes unknown objects from the
    /// loaded file. They can belong to a mod that isn't installed, and must not get lost.
    std::shared_ptr<CustomLevel> CreateLevelToSave();
    SCRIPT int get_NumberOfUnknownObjects();
    /// Returns how many objects would be missing in a match, because there are too many in one place, or too many
    /// movable ones in the whole level.
    SCRIPT int get_NumberOfExcessObjects();
    SCRIPT std::vector<SaveableLevelObject> get_GetSaveableLevelObjects();
    SCRIPT std::vector<SaveableWeaponObject> get_GetSaveableLevelWeaponObjects();
    SCRIPT std::vector<SaveableNpcObject> get_GetSaveableNpcObjects();
    SCRIPT std::vector<SerializableVector2> get_SpawnPoints();
    SCRIPT static std::string CreateLevelImage();
    /// Creates the objects of the last loaded level in the editor.
    SCRIPT void PopulateLevel();

    std::map<std::string, int> m_objectMaxCountList;

    // --- Only for external scripts and patches
    /// Adds a callback that gets each object and its record when a level is loaded into the editor. `Set…` removes the
    /// other callbacks first.
    SCRIPT static void SetPopulateLevelObjectAction(Callback<Ref<SceneObject>, SaveableLevelObject> action);
    SCRIPT static void AddPopulateLevelObjectAction(Callback<Ref<SceneObject>, SaveableLevelObject> action);
    SCRIPT static void SetPopulateWeaponObjectAction(Callback<Ref<SceneObject>, SaveableWeaponObject> action);
    SCRIPT static void AddPopulateWeaponObjectAction(Callback<Ref<SceneObject>, SaveableWeaponObject> action);

private:
    void PopulateLoadedMap(const CustomLevel& level);
    void AddOjectCount(const std::string& name);
    void SubObjectCount(const std::string& name);
    void Record(LevelOperationHandler::OperationCommandType type, LevelOperationHandler::ObjectType kind,
                const std::string& name, int hashCode, const Ref<SceneObject>& object,
                std::shared_ptr<RemovedObjects> removed = nullptr);
    std::pair<std::shared_ptr<LevelObject>, LevelOperationHandler::OperationCommand> CreateChangeCommand(
        LevelOperationHandler::OperationCommandType type, const Ref<SceneObject>& object);
    template <class T>
    bool RemoveFromList(std::vector<std::shared_ptr<T>>& list, const Ref<SceneObject>& object, bool is_command);
    /// Creates the scene object for a saved record. Returns null if the catalogue doesn't contain it.
    Ref<SceneObject> CreateSceneObject(const SaveableLevelObject& record);
    Ref<SceneObject> CreateSceneObject(const SaveableWeaponObject& record);
    /// Creates a level object for a scene object that was created from this record. Scripts may have changed the scene
    /// object since then.
    std::shared_ptr<LevelObject> MakeObjectFromScene(const Ref<SceneObject>& visible, const SaveableLevelObject& record,
                                                     std::shared_ptr<LevelObject> partner);

    static Ref<LevelManager> instance;
    MapSettings m_MapSettings;
    int mapType = 0;
    std::vector<std::shared_ptr<LevelObject>> m_PlacedLevelObjects;
    std::vector<std::shared_ptr<WeaponObject>> m_PlacedWeaponObjects;
    std::vector<NpcObject> m_npcObjectPoints;
    // Saved objects that the catalogue doesn't contain.
    CustomLevel unknownRecords;
    std::vector<Ref<SceneObject>> m_SpawnPoints;
    std::vector<Vector3> spawn_points_default;
    std::map<std::string, int> m_objectCountMap;
    CallbackList<> m_OnClearedAction, m_OnObjectAddedAction;
};

}  // namespace brawl::LevelEditor

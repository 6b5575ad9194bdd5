#pragma once
#include <map>

#include "game/editor/level/LevelOperationHandler.h"

namespace brawl::LevelEditor {

class MapSizeHandler;

struct SCRIPT MapSettings {
    SCRIPT int Theme = 0;
};

/// The level being edited: what is placed, where people begin, and how it becomes a `CustomLevel` and comes from one.
class SCRIPT LevelManager : public Component {
public:
    SCRIPT static Ref<LevelManager> get_Instance();
    void Created() override;
    SCRIPT void Destruct();

    SCRIPT void AddOnClearedAction(Callback<> action);
    SCRIPT void AddOnObjectAddedAction(Callback<> action);
    /// Told of each thing that a record brings into the editor.
    SCRIPT static void SetPopulateLevelObjectAction(Callback<Ref<SceneObject>, SaveableLevelObject> action);
    SCRIPT static void AddPopulateLevelObjectAction(Callback<Ref<SceneObject>, SaveableLevelObject> action);
    SCRIPT static void SetPopulateWeaponObjectAction(Callback<Ref<SceneObject>, SaveableWeaponObject> action);
    SCRIPT static void AddPopulateWeaponObjectAction(Callback<Ref<SceneObject>, SaveableWeaponObject> action);

    // --- Markers of the editor's scene
    SCRIPT void AddSpawnPointRefs(const std::vector<Ref<SceneObject>>& points);
    SCRIPT void AddNpcPointRefs(const std::vector<Ref<SceneObject>>& points);

    // --- What there is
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
    /// A placed thing that is no ground.
    SCRIPT bool ContainsObject(Ref<SceneObject> object);

    // --- Limits, by name; a clear and a load forget them
    SCRIPT int GetLevelObjectCount(const std::string& name);
    SCRIPT void SetObjectMaxCount(const std::string& name, int maxNum);
    SCRIPT bool IsMaxCreateCount(const std::string& name);

    // --- Settings
    SCRIPT void SetMapType(int type);
    SCRIPT void SetNewMapTheme(int theme);
    SCRIPT void SetMapThemeByName(const std::string& name);
    SCRIPT void GenerateNewVegetation();

    /// How a thing of the catalogue looks: a copy that does nothing. Weapons lie there.
    SCRIPT Ref<SceneObject> MakeModel(const std::string& name);

    // --- Changes. `is_command`: the history itself makes them, and records nothing
    /// Makes a thing of the catalogue as the record says; empty when there is no such thing. Without a scale it gets
    /// that of its template.
    SCRIPT std::shared_ptr<LevelObject> MakeObject(const SaveableLevelObject& record,
                                                   std::shared_ptr<LevelObject> partner);
    SCRIPT std::shared_ptr<WeaponObject> MakeWeapon(const SaveableWeaponObject& record,
                                                    std::shared_ptr<WeaponObject> partner);
    SCRIPT void AddNewPlacedLevelObject(std::shared_ptr<LevelObject> newObject, bool strip, bool is_command);
    SCRIPT void AddNewPlacedLevelWeaponObject(std::shared_ptr<WeaponObject> newObject, bool is_command);
    SCRIPT bool RemovePlacedLevelObject(Ref<SceneObject> objectToRemove, bool is_command);
    SCRIPT void ClearLevel(bool newMap, bool is_command);
    /// Everything that is placed, and where the markers stand.
    std::shared_ptr<RemovedThings> TakeSnapshot();
    /// Undoes a removal or a clear.
    void Restore(const RemovedThings& removed);
    /// Stands still from now on, and keeps what only the editor needs.
    SCRIPT void StripObject(Ref<SceneObject> obj);
    /// Something to click at.
    SCRIPT void CheckPlaceObjectCollider(Ref<SceneObject> obj);

    // --- To be told right after the change
    SCRIPT void AddMoveObjectCommand(Ref<SceneObject> optObject);
    SCRIPT void AddRotateObjectCommand(Ref<SceneObject> optObject);
    SCRIPT void AddScaleObjectCommand(Ref<SceneObject> optObject);
    SCRIPT void ChangeExtendInfoCommand(Ref<SceneObject> optObject);

    // --- The level as a record, see LevelManagerRecords.cpp
    SCRIPT std::shared_ptr<CustomLevel> CreateCurrentLevelData();
    /// The same, with what was loaded and nobody knows here, as without its mod: that stays in the map as it was.
    std::shared_ptr<CustomLevel> CreateLevelToSave();
    SCRIPT int get_NumberOfUnknownThings();
    SCRIPT std::vector<SaveableLevelObject> get_GetSaveableLevelObjects();
    SCRIPT std::vector<SaveableWeaponObject> get_GetSaveableLevelWeaponObjects();
    SCRIPT std::vector<SaveableNpcObject> get_GetSaveableNpcObjects();
    SCRIPT std::vector<SerializableVector2> get_SpawnPoints();
    SCRIPT static std::string CreateLevelImage();
    /// Fills the editor from the level that was loaded last.
    SCRIPT void PopulateLevel();

    std::map<std::string, int> m_objectMaxCountList;

private:
    void PopulateLoadedMap(const CustomLevel& level);
    void AddOjectCount(const std::string& name);
    void SubObjectCount(const std::string& name);
    void Record(LevelOperationHandler::OperationCommandType type, LevelOperationHandler::ObjectType of,
                const std::string& name, int hashCode, const Ref<SceneObject>& object,
                std::shared_ptr<RemovedThings> removed = nullptr);
    std::pair<std::shared_ptr<LevelObject>, LevelOperationHandler::OperationCommand> Changed(
        LevelOperationHandler::OperationCommandType type, const Ref<SceneObject>& object);
    template <class T>
    bool RemoveFrom(std::vector<std::shared_ptr<T>>& list, const Ref<SceneObject>& object, bool is_command);
    /// What is seen of a record; empty when the catalogue doesn't have it.
    Ref<SceneObject> Build(const SaveableLevelObject& record);
    Ref<SceneObject> Build(const SaveableWeaponObject& record);

    MapSettings m_MapSettings;
    int mapType = 0;
    std::vector<std::shared_ptr<LevelObject>> m_PlacedLevelObjects;
    std::vector<std::shared_ptr<WeaponObject>> m_PlacedWeaponObjects;
    std::vector<NpcObject> m_npcObjectPoints;
    CustomLevel unknown;
    std::vector<Ref<SceneObject>> m_SpawnPoints;
    std::vector<Vector3> spawn_points_default;
    std::map<std::string, int> m_objectCountMap;
    CallbackList<> m_OnClearedAction, m_OnObjectAddedAction;
};

}  // namespace brawl::LevelEditor

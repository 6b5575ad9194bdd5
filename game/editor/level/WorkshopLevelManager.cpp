/*
 * Keeps the selected custom level and turns its records into scene objects. SetNewLoadedLevel
 * stores the level, and InitCurrentLoadedLevel then builds a copy of it below a new parent object:
 * background, placed objects, weapons, spawn points or a test fighter, and finally NPCs. The
 * level, its wrapper, the map's parent and the callbacks are static, so there is one current map
 * at a time. Callbacks must be registered before the map is built, because they run while each
 * object or weapon is created. DestoryMap removes the parent but keeps the level, so the same
 * level can be built again.
 */
#include "game/editor/level/WorkshopLevelManager.h"

#include "engine/console/Log.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "game/arena/weapons/Weapon.h"
#include "game/arena/weapons/WeaponPickUp.h"
#include "game/editor/creator/LevelToolsHandler.h"
#include "game/editor/creator/ThemeHandler.h"
#include "game/editor/creator/WorkshopStateHandler.h"
#include "game/editor/files/WorkshopMapsLoader.h"
#include "game/editor/level/LevelLimits.h"
#include "game/editor/level/LevelManager.h"
#include "game/editor/level/MapClock.h"
#include "game/editor/level/PlacedObjects.h"
#include "game/editor/level/ResourcesManager.h"
#include "game/fighter/core/CharacterActions.h"
#include "game/fighter/core/CharacterPrefab.h"
#include "game/fighter/core/Controller.h"
#include "game/framework/lua/CSCallback.h"
#include "game/framework/lua/ISceneManager.h"
#include "game/framework/util/SceneMarkers.h"
#include "game/match/flow/ControllerHandler.h"
#include "game/match/maps/MapInfo.h"
#include "game/match/maps/MapWrapper.h"

namespace brawl::LevelEditor {

// Parent of the map that was built last, or null after DestoryMap. Building another map replaces
// this reference without destroying the earlier parent, so call DestoryMap first if the old map
// has to go.
Ref<SceneObject> WorkshopLevelManager::current_map_parent;
// True only while InitCurrentLoadedLevel creates objects, so that other code can tell these
// objects from ones that are added later.
bool WorkshopLevelManager::is_play_add_object = false;

static std::shared_ptr<CustomLevel> lastLoadedLevel;
// Tells where the level came from. Here it only serves GetMapData.
static std::shared_ptr<MapWrapper> m_MapWrapper;
static CallbackList<Ref<SceneObject>, SaveableLevelObject> spawnObjectActions;
static CallbackList<Ref<SceneObject>, SaveableWeaponObject> spawnWeaponActions;

// --- Selecting a level

int WorkshopLevelManager::get_MaxObjectCount() { return 2000; }

std::shared_ptr<CustomLevel> WorkshopLevelManager::get_LastLoadedLevel() { return lastLoadedLevel; }
void WorkshopLevelManager::set_LastLoadedLevel(std::shared_ptr<CustomLevel> to) { lastLoadedLevel = std::move(to); }

// For a level without a source, such as a new one. The empty wrapper replaces the one of the
// previous level, so GetMapData no longer reports the old path or number. Unlike the overload
// below, this one doesn't accept null.
void WorkshopLevelManager::SetNewLoadedLevel(std::shared_ptr<CustomLevel> newLevel) {
    if (!newLevel) engine::NullReference::Throw(typeid(CustomLevel));
    SetNewLoadedLevel(newLevel, std::make_shared<MapWrapper>());
    if (ThemeHandler::get_Instance()) ThemeHandler::get_Instance()->SetNewBackground(newLevel->Theme);
    LevelToolsHandler::SetNewToolState(LevelToolsHandler::ToolState::None);
}

void WorkshopLevelManager::SetNewLoadedLevel(std::shared_ptr<CustomLevel> newLevel,
                                             std::shared_ptr<MapWrapper> wrapper) {
    std::shared_ptr<CustomLevel> validLevel = newLevel ? CopyWithoutInvalidObjects(*newLevel) : nullptr;
    // If there is no cleaned copy, the caller's own object is stored, and later changes to it also
    // affect this level. Null clears the selection, and InitCurrentLoadedLevel then returns false.
    lastLoadedLevel = validLevel ? validLevel : std::move(newLevel);
    m_MapWrapper = std::move(wrapper);
}

// Only reads the level and doesn't select it. The result is null for other map types, and for
// online maps while there is no loader.
std::shared_ptr<CustomLevel> WorkshopLevelManager::ReadLevel(const MapWrapper& map) {
    switch (static_cast<MapType>(map.MapType)) {
        case MapType::CustomLocal:
        case MapType::CustomFolder: return WorkshopMapsLoader::LoadLevelBinFile(map.path);
        case MapType::CustomOnline: {
            Ref<WorkshopMapsLoader> loader = WorkshopMapsLoader::get_Instance();
            return loader ? loader->GetWorkshopMapOnDisk(static_cast<uint64_t>(map.mapId)) : nullptr;
        }
        default: return nullptr;
    }
}

// The result becomes part of the map parent's name. For type 2 and mapId 42, the parent is called
// "Map_Custom 42".
std::string WorkshopLevelManager::GetMapData() {
    if (!m_MapWrapper || m_MapWrapper->MapType == 0) return "Hej";
    if (m_MapWrapper->MapType == 1) return m_MapWrapper->path;
    return m_MapWrapper->MapType == 2 ? std::to_string(m_MapWrapper->mapId) : "Invalid MapType";
}

bool WorkshopLevelManager::IsLargeMapLevel() { return lastLoadedLevel && lastLoadedLevel->MapType == 1; }

// --- Creating the objects of the level

/// Returns 600, because a frame with 600 crates that push each other takes 14 ms on a busy computer. The limit is 20
/// ms.
int WorkshopLevelManager::get_MaxMovableObjectCount() { return 600; }

// Weapons count as movable even without a body of their own, because a map contains their drops
// instead. For other objects, a kinematic body doesn't count, since forces don't move it. Unknown
// names are not movable.
bool WorkshopLevelManager::IsMovable(const std::string& catalogueName) {
    Ref<SceneObject> original = ResourcesManager::get_Instance()->GetObjectByName(catalogueName, false);
    if (original && original->GetComponent<Weapon>()) return true;
    Ref<Rigidbody> body = original ? original->GetComponentInChildren<Rigidbody>(true) : nullptr;
    return body && !body->isKinematic;
}

bool WorkshopLevelManager::InitCurrentLoadedLevel(bool isPlaytest, int spawnPointNumber) {
    if (!lastLoadedLevel) return false;
    // Works on a copy, because the limit below removes objects. The stored level stays complete
    // for the next time it is built.
    CustomLevel level = *lastLoadedLevel;
    LogUnknownObjects(level);
    if (size_t removedCount = LimitCrowdedObjects(level))
        engine::Log::Warning("Ignored {} objects of the map, because there are too many in one place", removedCount);
    // Must be set before the NPCs are created, because CreateNpcObject returns null without a
    // parent.
    Ref<SceneObject> parent = current_map_parent = Scene::New("Map_Custom " + GetMapData());
    parent->AddComponent<MapClock>();
    if (Ref<SceneObject> background = ResourcesManager::get_Instance()->GetBackground(level.Theme))
        Scene::Copy(background, parent)->set_position({10, 0, 0});

    // The destructor resets the flag on every way out of the function, even if a callback throws
    // an exception.
    struct CreationScope {
        CreationScope() { is_play_add_object = true; }
        ~CreationScope() { is_play_add_object = false; }
    } creationScope;
    SpawnLevelObjects(parent, level);
    SpawnWeaponObjects(parent, level);
    // SpawnSpawnPoints fetches this component from the parent to fill its list, so it must be
    // added before that call.
    parent->AddComponent<MapInfo>();  // marks the object as a map, so that it can be found and removed later
    if (WorkshopStateHandler::get_IsPlayTestingMode())
        SpawnTestFighter(level, spawnPointNumber);
    else
        SpawnSpawnPoints(parent, level);
    SpawnNpcObject(level);
    // Must stay the last step. Objects are placed at the positions from their records while the
    // parent is at the origin, and then move along with it. A crate at z = 5 ends up at z = -35.
    if (!isPlaytest) parent->set_position({0, 0, -40});
    return true;
}

/// Creates an invisible body for an object of a mod that isn't installed. In online matches, it gets the number of this
/// object. Otherwise, the following objects would have other numbers than on devices with the mod.
static void CreatePlaceholder(const Ref<SceneObject>& parent, const SaveableLevelObject& record) {
    Ref<SceneObject> placeholder = Scene::New(record.ObjectID, parent);
    placeholder->set_position(record.GetPosition());
    // A kinematic body isn't moved by gravity, so the placeholder stays at the position of the
    // record.
    placeholder->AddComponent<Rigidbody>()->isKinematic = true;
}

// Creates the objects in the order of their records. Keep this order, because the numbers of
// objects in online matches depend on it.
void WorkshopLevelManager::SpawnLevelObjects(const Ref<SceneObject>& parent, const CustomLevel& level) {
    ResourcesManager& catalogue = *ResourcesManager::get_Instance();
    for (const SaveableLevelObject& record : level.PlacedObjects) {
        Ref<SceneObject> original = catalogue.GetObjectByName(record.ObjectID, false);
        if (!original) {
            // A record with the number -1 is skipped entirely, because no other device refers to
            // it by number.
            if (record.NetworkID != -1) CreatePlaceholder(parent, record);
            continue;
        }
        Ref<SceneObject> object = Scene::CopyAndPrepare(original, parent, [&](SceneObject& copy) {
            copy.set_pose({record.GetPosition(), Quaternion::Euler(record.GetEulerAngles())});
            // A scale of zero in all three axes means that the record has none, so the copy keeps
            // the scale of its template.
            if (record.GetLocalScale() != Vector3::zero) copy.set_localScale(record.GetPositiveScale());
        });
        if (LevelObjectPropertiesFactory::GetObjectPropertiesFor(record.ObjectID).HasEditorCollider)
            Scene::Destroy(object->GetComponent<Collider>());
        // Runs before plants and the top layer exist, so callbacks see the object without them.
        spawnObjectActions(object, record);
        // In a play test, the LevelManager also has to know the object, so that it is removed with
        // the others after the test.
        if (WorkshopStateHandler::get_IsPlayTestingMode())
            LevelManager::get_Instance()->AddNewPlacedLevelObject(
                std::make_shared<LevelObject>(object, record.ObjectID, nullptr, INT_MIN), false, false);
        // Only records with a valid seed are decorated. Others get neither plants nor a top layer.
        if (!record.get_HasValidSeed()) continue;
        // The returned list isn't needed, because the plants are already children of the object.
        // The seed from the record gives every device the same plants.
        catalogue.GenerateRandomThemeProps(object, record.PropsSeed, level.Theme);
        // Takes no theme but looks up the current one, so the level must already be selected at
        // this point.
        catalogue.AddNewGround(object);
    }
}

void WorkshopLevelManager::SpawnWeaponObjects(const Ref<SceneObject>& parent, const CustomLevel& level) {
    ResourcesManager& catalogue = *ResourcesManager::get_Instance();
    const engine::LuaTable& usable = catalogue.weapon_can_use;
    for (const SaveableWeaponObject& record : level.PlacedWeapons) {
        Ref<SceneObject> original = catalogue.GetObjectByName(record.weapon_name, false);
        // The default of 0 also skips weapons that the table doesn't list, without a message. If
        // there is no table, no weapon is filtered.
        Ref<Weapon> weapon = original ? original->GetComponent<Weapon>() : nullptr;
        // Skip weapons that only bosses can use.
        if (usable && ResourcesManager::GetNumber(usable, record.weapon_name, 0) != 1) continue;
        if (!weapon) {
            engine::Log::Error(
                "WorkshopLevelManager.SpawnWeaponObjects can load asset or miss Weapon Component! "
                "weapon_name={}",
                record.weapon_name);
            continue;
        }
        // Places the drop that belongs to the weapon, not the weapon itself. The drop is then
        // named after the record, so that it can be identified by its catalogue name.
        Ref<SceneObject> drop = Scene::CopyAt(weapon->weaponDrop, record.GetPosition(), {}, parent);
        drop->set_name(record.weapon_name);
        drop->SetActive(true);
        // The weapon stays in its place until a fighter picks it up.
        if (Ref<WeaponPickUp> pickUp = drop->GetComponent<WeaponPickUp>()) {
            pickUp->flyUpAfter = std::numeric_limits<float>::infinity();
            pickUp->InitGroundWeapon();
        }
        // Otherwise, the drop would disappear after some time, although the map should offer it
        // until somebody takes it.
        Scene::Destroy(drop->GetComponent<RemoveAfterSeconds>());
        spawnWeaponActions(drop, record);
        if (WorkshopStateHandler::get_IsPlayTestingMode())
            LevelManager::get_Instance()->AddNewPlacedLevelWeaponObject(
                std::make_shared<WeaponObject>(drop, record.weapon_name, nullptr), false);
    }
}

void WorkshopLevelManager::SpawnSpawnPoints(const Ref<SceneObject>& parent, const CustomLevel& level) {
    constexpr size_t kPlayers = 4;
    Ref<MapInfo> info = parent->GetComponent<MapInfo>();
    for (size_t i = 0; i < kPlayers; ++i) {  // the level may contain fewer than four spawn points
        SerializableVector2 point;
        // Reuses points in turn: with three points, place 3 gets point 3 % 3 = 0. The check for an
        // empty list also prevents a division by zero, and all places then share the default
        // point.
        if (!level.SpawnPoints.empty()) point = level.SpawnPoints[i % level.SpawnPoints.size()];
        Ref<SceneObject> place = Scene::New("SpawnPoint" + std::to_string(i), parent);
        place->set_position(point.GetPosition());
        info->spawnPoints.push_back(place);
    }
}

void WorkshopLevelManager::SpawnTestFighter(const CustomLevel& level, int spawnPointNumber) {
    // Spawn points are counted from 1. With three points, number 2 selects index 1, while 0 and 4
    // fall back to index 0.
    bool exists = spawnPointNumber >= 1 && spawnPointNumber <= static_cast<int>(level.SpawnPoints.size());
    SerializableVector2 point =
        level.SpawnPoints.empty() ? SerializableVector2() : level.SpawnPoints[exists ? spawnPointNumber - 1 : 0];
    // The fighter isn't a child of the map's parent, so destroying this parent doesn't remove it.
    Ref<SceneObject> fighter = Scene::CopyAt(CharacterPrefab::get_Prefab(), point.GetPosition());
    Ref<Controller> controller = fighter->GetComponent<Controller>();
    controller->TakeLocalControl(CharacterActions::CreateWithAnyBindings());
    if (Ref<ControllerHandler> players = ControllerHandler::get_Instance()) players->SetTestPlayer(controller);
    CSCallback::CallIfDefined("CreateStandaloneChar", fighter);
    auto placed = std::make_shared<LevelObject>(fighter, fighter->get_name(), nullptr, INT_MIN);
    // Add the fighter to the level, so that it is removed together with the other objects after the test.
    LevelManager::get_Instance()->AddNewPlacedLevelObject(placed, false, false);
}

void WorkshopLevelManager::SpawnNpcObject(const CustomLevel& level) {
    for (const SaveableNpcObject& npc : level.NpcObjects)
        Corvale::ISceneManager::Get().CreateNpcObject(npc.name, npc.PositionX, npc.PositionY);
}

Ref<SceneObject> WorkshopLevelManager::CreateNpcObject(const std::string& name, float posX, float posY) {
    Ref<SceneObject> original = ResourcesManager::get_Instance()->GetObjectByName(name, false);
    if (!original || !current_map_parent) return nullptr;
    // The horizontal position of a map is the z axis of the scene. posX = 3 and posY = 5 give the
    // position {0, 5, 3}.
    Ref<SceneObject> npc = Scene::CopyAt(original, {0, posY, posX}, {}, current_map_parent);
    npc->set_name(original->get_name());
    return npc;
}

void WorkshopLevelManager::DestoryMap() {
    if (current_map_parent) Scene::Destroy(current_map_parent);
    // Makes a second call harmless, and stops CreateNpcObject from adding NPCs to a destroyed map.
    current_map_parent = nullptr;
}

// --- Callbacks

void WorkshopLevelManager::SetSpawnLevelObjectAction(Callback<Ref<SceneObject>, SaveableLevelObject> action) {
    // Also removes callbacks from AddSpawnLevelObjectAction, so anything that should run in
    // addition must be added after this call.
    spawnObjectActions.Clear();
    spawnObjectActions.Add(std::move(action));
}
void WorkshopLevelManager::AddSpawnLevelObjectAction(Callback<Ref<SceneObject>, SaveableLevelObject> action) {
    spawnObjectActions.Add(std::move(action));
}
void WorkshopLevelManager::SetSpawnWeaponObjectAction(Callback<Ref<SceneObject>, SaveableWeaponObject> action) {
    // Replaces all weapon callbacks in the same way. The callbacks for level objects are a
    // separate list and stay registered.
    spawnWeaponActions.Clear();
    spawnWeaponActions.Add(std::move(action));
}
void WorkshopLevelManager::AddSpawnWeaponObjectAction(Callback<Ref<SceneObject>, SaveableWeaponObject> action) {
    spawnWeaponActions.Add(std::move(action));
}

}  // namespace brawl::LevelEditor

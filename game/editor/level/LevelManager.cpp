/*
 * Keeps the list of objects and weapons that are placed in a level, and creates, finds, counts,
 * removes and restores them. A saved record becomes a scene object without game logic, is wrapped
 * in a LevelObject or WeaponObject, and enters the level through one of the two functions that add
 * to the lists. Lists, counters and scene objects must change together, since limits and lookups
 * depend on them. Changes by the player are also sent to the undo history, and with is_command
 * set, adding, removing and clearing record nothing. Removed entries stay alive in the history,
 * and Restore builds new scene objects for them.
 */
#include "game/editor/level/LevelManager.h"

#include "engine/console/Log.h"
#include "engine/physics/Collider.h"
#include "engine/physics/ConstantForce.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Rigidbody.h"
#include "engine/render/SpriteRenderer.h"
#include "game/arena/triggers/Switches.h"
#include "game/arena/weapons/Weapon.h"
#include "game/arena/weapons/WeaponPickUp.h"
#include "game/editor/creator/LevelCreator.h"
#include "game/editor/level/EditObjects.h"
#include "game/editor/level/LevelTransformController.h"
#include "game/editor/level/ResourcesManager.h"
#include "game/editor/level/WorkshopLevelManager.h"
#include "game/framework/util/RemoveComponents.h"
#include "game/framework/util/SceneMarkers.h"
#include "game/match/maps/MapInfo.h"

namespace brawl::LevelEditor {

using engine::Log;
using Type = LevelOperationHandler::OperationCommandType;
using Kind = LevelOperationHandler::ObjectType;

Ref<LevelManager> LevelManager::instance;

Ref<LevelManager> LevelManager::get_Instance() { return instance; }
void LevelManager::Created() { instance = this; }
void LevelManager::Destruct() { instance = nullptr; }
void LevelManager::AddOnClearedAction(Callback<> action) { m_OnClearedAction.Add(std::move(action)); }
void LevelManager::AddOnObjectAddedAction(Callback<> action) { m_OnObjectAddedAction.Add(std::move(action)); }

// --- Markers

void LevelManager::AddSpawnPointRefs(const std::vector<Ref<SceneObject>>& points) {
    // The default positions have the same order as the markers. ClearLevel pairs them by index, so
    // both lists must always be replaced together.
    m_SpawnPoints = points;
    spawn_points_default.clear();
    for (const Ref<SceneObject>& point : points) spawn_points_default.push_back(point->get_position());
}

void LevelManager::AddNpcPointRefs(const std::vector<Ref<SceneObject>>& points) {
    m_npcObjectPoints.clear();
    for (const Ref<SceneObject>& point : points) {
        NpcObject npc;
        npc.m_object = point;
        // ClearLevel calls ResetPosition on these entries, so the markers must be at their initial
        // positions when they are passed in.
        npc.m_defaultPosition = point->get_position();
        m_npcObjectPoints.push_back(npc);
    }
}

// --- Objects in the level

int LevelManager::get_NumberOfPlacedObjects() { return static_cast<int>(m_PlacedLevelObjects.size()); }
int LevelManager::get_NumberOfWeaponObjects() { return static_cast<int>(m_PlacedWeaponObjects.size()); }
// The returned list is a copy, but its entries are shared with the level. Adding to or erasing
// from the copy has no effect here, whereas changes to an entry do.
std::vector<std::shared_ptr<LevelObject>> LevelManager::get_PlacedLevelObjects() { return m_PlacedLevelObjects; }
std::vector<std::shared_ptr<WeaponObject>> LevelManager::get_WeaponObjects() { return m_PlacedWeaponObjects; }
int LevelManager::get_MapType() { return mapType; }
MapSettings LevelManager::get_CurrentMapSettings() { return m_MapSettings; }

static bool HasId(const Ref<SceneObject>& object, int hashCode) {
    return object && object->get_instanceId() == hashCode;
}

// Accepts two numbers for the same entry. Restore gives an entry a new scene object and leaves its
// HashCode as it was, so commands in the undo history still find it by HashCode, while callers
// that hold the scene object find it by the current instance ID.
template <class T>
static std::shared_ptr<T> FindPlaced(const std::vector<std::shared_ptr<T>>& list, int hashCode) {
    for (const std::shared_ptr<T>& object : list)
        if (object->HashCode == hashCode || HasId(object->VisibleObject, hashCode)) return object;
    return nullptr;
}

std::shared_ptr<LevelObject> LevelManager::GetLevelObjectByHashCode(int hashCode) {
    return FindPlaced(m_PlacedLevelObjects, hashCode);
}
std::shared_ptr<WeaponObject> LevelManager::GetWeaponObjectByHashCode(int hashCode) {
    return FindPlaced(m_PlacedWeaponObjects, hashCode);
}
// Markers are compared by instance ID alone. Clearing and restoring a level only move them and
// don't create them again, so their IDs stay valid.
Ref<SceneObject> LevelManager::GetLevelPlayerByHashCode(int hashCode) {
    for (const Ref<SceneObject>& point : m_SpawnPoints)
        if (HasId(point, hashCode)) return point;
    return nullptr;
}
Ref<SceneObject> LevelManager::GetLevelNpcByHashCode(int hashCode) {
    for (const NpcObject& npc : m_npcObjectPoints)
        if (HasId(npc.m_object, hashCode)) return npc.m_object;
    return nullptr;
}

// Ground is in the list of placed objects, but this function returns false for it. Use
// GetLevelObjectByHashCode to find ground too.
bool LevelManager::ContainsObject(Ref<SceneObject> object) {
    if (!object) return false;
    if (auto placed = GetLevelObjectByHashCode(object->get_instanceId())) return !LevelObject::IsGround(placed->Id);
    return bool(GetWeaponObjectByHashCode(object->get_instanceId()));
}

// --- Limits

int LevelManager::GetLevelObjectCount(const std::string& name) {
    auto count = m_objectCountMap.find(name);
    return count == m_objectCountMap.end() ? 0 : count->second;
}
void LevelManager::SetObjectMaxCount(const std::string& name, int maxNum) { m_objectMaxCountList[name] = maxNum; }
// A name without a limit can be placed without restriction. With a limit of 2, the result is true
// as soon as two objects are placed. The functions that add objects don't check this themselves,
// so callers have to ask first.
bool LevelManager::IsMaxCreateCount(const std::string& name) {
    auto limit = m_objectMaxCountList.find(name);
    return limit != m_objectMaxCountList.end() && GetLevelObjectCount(name) >= limit->second;
}
void LevelManager::AddOjectCount(const std::string& name) { ++m_objectCountMap[name]; }

// A count that drops to 0 stays in the map and is no error. Errors are logged for a name that was
// never counted and for a count below 0, since both mean that additions and removals don't match.
void LevelManager::SubObjectCount(const std::string& name) {
    auto count = m_objectCountMap.find(name);
    if (count == m_objectCountMap.end())
        Log::Error("LevelManager.SubObjectCount 没找到对象：{}", name);
    else if (--count->second < 0)
        Log::Error("LevelManager.SubObjectCount 扣减数量小于0，对象：{}", name);
}

// --- Settings

void LevelManager::SetMapType(int type) { mapType = type; }
// Only stores the theme. Ground that is already placed keeps its appearance until ApplyTheme runs
// for it, for example through GenerateNewVegetation.
void LevelManager::SetNewMapTheme(int theme) {
    m_MapSettings.Theme = theme;
    Log::Info("New Theme Is Set! {}", theme);
}
void LevelManager::SetMapThemeByName(const std::string& name) {
    SetNewMapTheme(ResourcesManager::get_Instance()->GetThemeIndexByName(name));
}

/// Gives ground the appearance of the current theme. Ground without a seed has no plants and no grass.
static void ApplyTheme(LevelObject& object) {
    // Uses the stored seed again instead of drawing a new one, so that restoring or loading ground
    // doesn't count as new vegetation. Objects that have no vegetation and aren't ground stay
    // unchanged.
    if (object.get_HasVegetation()) {
        object.AddVegetationProps(object.VegetationSeed);
        object.InitGround();
    } else if (LevelObject::IsGround(object.Id)) {
        ResourcesManager::get_Instance()->UpdateThemeMaterial(object.VisibleObject);
    }
}

void LevelManager::GenerateNewVegetation() {
    for (const auto& object : m_PlacedLevelObjects) {
        if (!object->get_HasVegetation()) {
            ApplyTheme(*object);
            continue;
        }
        // Each piece of ground gets its own seed. This isn't recorded in the undo history.
        int seed = LevelCreator::GenerateNewSeed();
        Log::Info("New Seed: {}", seed);
        object->AddVegetationProps(seed);
        object->UpdateGround();
    }
}

// --- Creating objects

/// Prepares a new object for the editor. Shows parts that appear with a delay in a match, and removes game components.
static void PrepareForEditor(LevelManager& level, SceneObject& copy) {
    // This must come before StripObject, which can destroy the component and with it the reference
    // to the delayed part.
    if (Ref<EnableAfterFrame> later = copy.GetComponent<EnableAfterFrame>())
        if (later->obj) later->obj->SetActive(true);
    level.StripObject(&copy);
    copy.SetActive(true);
}

// A weapon is represented by a copy of its drop rather than of the weapon itself. Returns null if
// the name is unknown or the weapon has no drop. The caller owns the new scene object, which isn't
// in the lists yet.
Ref<SceneObject> LevelManager::CreatePreviewObject(const std::string& name) {
    Ref<SceneObject> original = ResourcesManager::get_Instance()->GetObjectByName(name, false);
    Ref<Weapon> weapon = original ? original->GetComponent<Weapon>() : nullptr;
    if (!weapon)
        return original ? Scene::CopyAndPrepare(original, nullptr, [&](auto& copy) { PrepareForEditor(*this, copy); })
                        : nullptr;
    Ref<SceneObject> drop = weapon->weaponDrop;
    if (!drop) return nullptr;
    drop = Scene::Copy(drop);
    drop->SetActive(true);  // activation gives it the appearance of the weapon
    // Stripping comes last here, because activation needs the components that set the appearance.
    PrepareForEditor(*this, *drop);
    return drop;
}

// Only builds the scene object, and neither registers nor counts it. Returns null if the catalogue
// doesn't contain the name, for which callers must be prepared.
Ref<SceneObject> LevelManager::CreateSceneObject(const SaveableLevelObject& record) {
    Ref<SceneObject> original = ResourcesManager::get_Instance()->GetObjectByName(record.ObjectID, false);
    if (!original) return nullptr;
    Ref<SceneObject> object = Scene::CopyAndPrepare(original, nullptr, [&](SceneObject& copy) {
        PrepareForEditor(*this, copy);
        // Ground begins at scale 1 instead of the scale of its original. A saved scale replaces
        // this below, and a saved scale of zero means that none is stored, so the scale set up to
        // that point remains.
        if (LevelObject::IsGround(record.ObjectID)) copy.set_localScale(Vector3::one);
        if (Ref<LevelTransformController> handle = copy.GetComponent<LevelTransformController>()) handle->Initialized();
        copy.set_pose({record.GetPosition(), Quaternion::Euler(record.GetEulerAngles())});
        if (record.GetLocalScale() != Vector3::zero) copy.set_localScale(record.GetPositiveScale());
    });
    // The manager is an IEditComponent, so StripObject has kept it. Objects without saved settings
    // keep the values of their original.
    Ref<EditObjectManager> behaviours = object->GetComponent<EditObjectManager>();
    if (behaviours && record.extendInfo) behaviours->SetInfo(record.extendInfo);
    CheckPlaceObjectCollider(object);
    return object;
}

Ref<SceneObject> LevelManager::CreateSceneObject(const SaveableWeaponObject& record) {
    const std::string& name = record.weapon_name;
    Ref<SceneObject> original = ResourcesManager::get_Instance()->GetObjectByName(name, false);
    if (!original || !original->GetComponent<Weapon>()) {
        Log::Error("WorkshopLevelManager.SpawnWeaponObjects can load asset or miss Weapon Component! weapon_name={}",
                   name);
        return nullptr;
    }
    Ref<SceneObject> object = CreatePreviewObject(name);
    if (!object) {
        Log::Error("GetComponent<Weapon>().weaponDrop == null, weapon_name={}", name);
        return nullptr;
    }
    // Only the position is taken from the record. The name is set because the object is a copy of
    // the drop, not of the weapon that the catalogue lists under this name.
    object->set_position(record.GetPosition());
    object->set_name(name);
    return object;
}

// The result isn't part of the level until it is passed to AddNewPlacedLevelObject. Without a
// scene object there is no entry, so callers must check for null.
std::shared_ptr<LevelObject> LevelManager::MakeObject(const SaveableLevelObject& record,
                                                      std::shared_ptr<LevelObject> partner) {
    Ref<SceneObject> visible = CreateSceneObject(record);
    return visible ? MakeObjectFromScene(visible, record, std::move(partner)) : nullptr;
}

// Wraps a scene object that already exists. The record must be the one it was created from,
// because the comparisons below decide whether the saved values still apply.
std::shared_ptr<LevelObject> LevelManager::MakeObjectFromScene(const Ref<SceneObject>& visible,
                                                               const SaveableLevelObject& record,
                                                               std::shared_ptr<LevelObject> partner) {
    auto object = std::make_shared<LevelObject>(visible, record.ObjectID, std::move(partner), record.PropsSeed);
    // Keep the saved angles and scale if no script has changed them. The scene object may return different angles for
    // the same rotation, and its scale is always positive.
    Vector3 angles = record.GetEulerAngles(), scale = record.GetLocalScale();
    if (visible->get_rotation() == Quaternion::Euler(angles)) object->SetRotation(angles);
    if (scale != Vector3::zero && visible->get_localScale() == record.GetPositiveScale()) object->SetScale(scale);
    ApplyTheme(*object);
    return object;
}

std::shared_ptr<WeaponObject> LevelManager::MakeWeapon(const SaveableWeaponObject& record,
                                                       std::shared_ptr<WeaponObject> partner) {
    Ref<SceneObject> visible = CreateSceneObject(record);
    return visible ? std::make_shared<WeaponObject>(visible, record.weapon_name, std::move(partner)) : nullptr;
}

// Keeps engine components and those derived from IEditComponent, and destroys all others on the
// object and its children. Joints and forces are removed before the rigid bodies they act on.
// Without rigid bodies, physics no longer moves the object while it is edited.
void LevelManager::StripObject(Ref<SceneObject> obj) {
    for (const Ref<Component>& component : obj->GetComponentsInChildren<Component>(true)) {
        bool isGameComponent = component && !component->get_type().name.starts_with("engine.");
        if (isGameComponent && !dynamic_cast<IEditComponent*>(component.get())) Scene::DestroyNow(component);
    }
    RemoveComponents<engine::Joint>(*obj);
    RemoveComponents<ConstantForce>(*obj);
    RemoveComponents<Rigidbody>(*obj);
}

// Inactive children count as well, so a disabled part with a collider is enough. Otherwise the
// first sprite found gets a box. An object with neither is only reported and stays in use without
// a collider.
void LevelManager::CheckPlaceObjectCollider(Ref<SceneObject> obj) {
    if (obj->GetComponentInChildren<Collider>(true)) return;
    if (Ref<engine::SpriteRenderer> sprite = obj->GetComponentInChildren<engine::SpriteRenderer>())
        sprite->get_object()->AddComponent<BoxCollider>();
    else
        Log::Error("编辑对象没有绑定碰撞体，请根据实际情况处理，name={}", obj->get_name());
}

// --- Adding and removing

void LevelManager::AddNewPlacedLevelObject(std::shared_ptr<LevelObject> newObject, bool removeComponents,
                                           bool is_command) {
    if (!newObject) engine::NullReference::Throw(typeid(LevelObject));
    Ref<SceneObject> visible = newObject->VisibleObject;
    // Recorded with the transform the object has now, so it must already be at its place when it
    // is added.
    if (!is_command) Record(Type::kAddObject, Kind::kObject, newObject->Id, newObject->HashCode, visible);
    m_PlacedLevelObjects.push_back(newObject);
    AddOjectCount(newObject->Id);
    if (removeComponents) StripObject(visible);
    if (Ref<PropSpecialBehaviourBase> behaviour = visible->GetComponent<PropSpecialBehaviourBase>()) behaviour->Exit();
    // Called after the list and the counter have changed, so listeners already see the new object.
    m_OnObjectAddedAction();
}

void LevelManager::AddNewPlacedLevelWeaponObject(std::shared_ptr<WeaponObject> newObject, bool is_command) {
    if (!newObject) engine::NullReference::Throw(typeid(WeaponObject));
    if (!is_command)
        Record(Type::kAddObject, Kind::kWeapon, newObject->WeaponName, newObject->HashCode, newObject->VisibleObject);
    m_PlacedWeaponObjects.push_back(newObject);
    AddOjectCount(newObject->WeaponName);
    m_OnObjectAddedAction();
}

static const std::string& GetCatalogueName(const LevelObject& object) { return object.Id; }
static const std::string& GetCatalogueName(const WeaponObject& weapon) { return weapon.WeaponName; }
// Each entry has exactly one of the two pointers set. Restore uses this to choose the list into
// which the entry returns.
static RemovedObjects::Entry CreateRemovedEntry(std::shared_ptr<LevelObject> object, size_t index) {
    return {std::move(object), nullptr, index};
}
static RemovedObjects::Entry CreateRemovedEntry(std::shared_ptr<WeaponObject> weapon, size_t index) {
    return {nullptr, std::move(weapon), index};
}

/// Removes an object from a list. If a player removes a mirror image, also removes the original object. A single undo
/// restores both.
template <class T>
bool LevelManager::RemoveFromList(std::vector<std::shared_ptr<T>>& list, const Ref<SceneObject>& object,
                                  bool is_command) {
    std::shared_ptr<T> placed = FindPlaced(list, object->get_instanceId());
    if (!placed) return false;
    auto removed = std::make_shared<RemovedObjects>();
    // The command must be recorded before the removal, since Record reads the transform of the
    // living scene object. It shares the still empty container, which is filled by the removals
    // below.
    if (!is_command)
        Record(Type::kRemoveObject, std::is_same_v<T, LevelObject> ? Kind::kObject : Kind::kWeapon,
               GetCatalogueName(*placed), placed->HashCode, object, removed);
    // The index is the position at the moment of removal. If the original is at 2 and its image at
    // 3, the original is stored with 2, and the image then also with 2, as it has moved up.
    // Restore works backwards: it inserts the image at 2 and then the original at 2, which pushes
    // the image back to 3.
    auto removeFromList = [&](const std::shared_ptr<T>& removedObject) {
        auto found = std::ranges::find(list, removedObject);
        // The partner may have been removed earlier, although the image still refers to it.
        if (found == list.end()) return;
        removed->entries.push_back(CreateRemovedEntry(removedObject, found - list.begin()));
        list.erase(found);
        SubObjectCount(GetCatalogueName(*removedObject));
        Scene::DestroyNow(removedObject->VisibleObject);
    };
    if (!is_command && placed->MirrorObject) removeFromList(placed->MirrorObject);
    removeFromList(placed);
    return true;
}

// Tries level objects first and then weapons. Objects named "Barriers" or "Map" aren't in the
// lists, but are no reason for an error message.
bool LevelManager::RemovePlacedLevelObject(Ref<SceneObject> objectToRemove, bool is_command) {
    if (!objectToRemove) return false;
    if (RemoveFromList(m_PlacedLevelObjects, objectToRemove, is_command)) return true;
    if (RemoveFromList(m_PlacedWeaponObjects, objectToRemove, is_command)) return true;
    const std::string& name = objectToRemove->get_name();
    if (name != "Barriers" && name != "Map") Log::Error("Could not find object: {}", name);
    return false;
}

// Stores references to the entries, not copies. They outlive ClearLevel because the snapshot
// shares their ownership, while their scene objects are destroyed and must be created again by
// Restore.
std::shared_ptr<RemovedObjects> LevelManager::TakeLevelSnapshot() {
    auto all = std::make_shared<RemovedObjects>();
    all->isAll = true;
    // Store the last object first, because `Restore` begins at the end of the list.
    for (size_t i = m_PlacedWeaponObjects.size(); i-- > 0;)
        all->entries.push_back(CreateRemovedEntry(m_PlacedWeaponObjects[i], i));
    for (size_t i = m_PlacedLevelObjects.size(); i-- > 0;)
        all->entries.push_back(CreateRemovedEntry(m_PlacedLevelObjects[i], i));
    for (const Ref<SceneObject>& point : m_SpawnPoints) all->spawns.push_back(point->get_position());
    for (const NpcObject& npc : m_npcObjectPoints) all->npcs.push_back(npc.m_object->get_position());
    all->limits = m_objectMaxCountList;
    all->unknown = unknownRecords;
    return all;
}

void LevelManager::Restore(const RemovedObjects& removed) {
    // Must happen before the entries are restored. Those that can't be created are appended to
    // these records, and a later assignment would discard them.
    if (removed.isAll) unknownRecords = removed.unknown;
    auto restore = [&](auto& list, auto& unknownList, const auto& object, size_t index) {
        auto record = object->GetRecord();
        object->VisibleObject = CreateSceneObject(record);
        if (!object->VisibleObject) {
            // Keep the record, so that the object stays in the map when it is saved. The next record may not belong to
            // its mirror partner.
            record.HasMirrorObject = false;
            // Such an entry is neither in the list nor counted, so it doesn't use up the limit for
            // its name.
            unknownList.push_back(record);
            return;
        }
        // The old index can be beyond the end of the list, because unknown objects aren't in it.
        list.insert(list.begin() + static_cast<ptrdiff_t>(std::min(index, list.size())), object);
        AddOjectCount(GetCatalogueName(*object));
    };
    // Runs from the last removal to the first, so that each index refers to the list as it was at
    // that removal. For a snapshot, this means level objects from first to last, followed by the
    // weapons.
    for (size_t i = removed.entries.size(); i-- > 0;) {
        const auto& [object, weapon, index] = removed.entries[i];
        if (weapon) restore(m_PlacedWeaponObjects, unknownRecords.PlacedWeapons, weapon, index);
        if (object) restore(m_PlacedLevelObjects, unknownRecords.PlacedObjects, object, index);
        // The scene object is new and has the appearance of its original, so ground needs its
        // theme and plants again.
        if (object && object->VisibleObject) ApplyTheme(*object);
        if (weapon ? weapon->VisibleObject : object->VisibleObject) m_OnObjectAddedAction();
    }
    if (!removed.isAll) return;
    m_objectMaxCountList = removed.limits;
    // Positions are assigned by index. This relies on the marker lists having the same order and
    // length as when the snapshot was taken.
    for (size_t i = 0; i < removed.spawns.size(); ++i) m_SpawnPoints[i]->set_position(removed.spawns[i]);
    for (size_t i = 0; i < removed.npcs.size(); ++i) m_npcObjectPoints[i].m_object->set_position(removed.npcs[i]);
}

// The first parameter has no effect. The snapshot must be taken before anything is cleared, as it
// reads the lists, limits and marker positions. The map type and the theme are kept.
void LevelManager::ClearLevel(bool, bool is_command) {
    if (!is_command) Record(Type::kClear, Kind::kObject, "", 0, nullptr, TakeLevelSnapshot());
    m_objectCountMap.clear();
    m_objectMaxCountList.clear();
    for (const auto& object : m_PlacedLevelObjects)
        if (object->VisibleObject) Scene::DestroyNow(object->VisibleObject);
    for (const auto& weapon : m_PlacedWeaponObjects)
        if (weapon->VisibleObject) Scene::DestroyNow(weapon->VisibleObject);
    m_PlacedLevelObjects.clear();
    m_PlacedWeaponObjects.clear();
    unknownRecords = {};
    for (const Ref<WeaponPickUp>& weapon : Scene::FindAll<WeaponPickUp>()) Scene::Destroy(weapon->get_object());
    RemoveOnLevelChange::DestroyMarkedObjects();
    for (const Ref<MapInfo>& map : Scene::FindAll<MapInfo>()) Scene::Destroy(map->get_object());
    // Listeners run when the lists are already empty, but before the markers return to their
    // default positions.
    m_OnClearedAction();
    for (size_t i = 0; i < m_SpawnPoints.size(); ++i)
        if (m_SpawnPoints[i]) m_SpawnPoints[i]->set_position(spawn_points_default[i]);
    for (NpcObject& npc : m_npcObjectPoints) npc.ResetPosition();
    if (Ref<LevelCreator> creator = LevelCreator::get_Instance()) creator->DeleteSelectObject();
}

// --- Undo history

void LevelManager::Record(Type type, Kind kind, const std::string& name, int hashCode, const Ref<SceneObject>& object,
                          std::shared_ptr<RemovedObjects> removed) {
    Ref<LevelOperationHandler> history = LevelOperationHandler::get_Instance();
    // While is_play_add_object is set, additions and removals aren't recorded, but clearing the
    // level still is.
    if (!history || (type != Type::kClear && WorkshopLevelManager::is_play_add_object)) return;
    LevelOperationHandler::OperationCommand command(type, kind, hashCode, name);
    if (object) {
        command.scale = object->get_localScale();
        command.position = object->get_position();
        command.rotation = object->get_rotation();
    }
    command.removed = std::move(removed);
    history->AddCommand(std::move(command));
}

/// Returns a command for the undo history, with the current values of an object that was just changed. Returns null as
/// the first value if the level doesn't contain the object.
std::pair<std::shared_ptr<LevelObject>, LevelOperationHandler::OperationCommand> LevelManager::CreateChangeCommand(
    Type type, const Ref<SceneObject>& object) {
    auto placed = object ? GetLevelObjectByHashCode(object->get_instanceId()) : nullptr;
    if (!placed) return {};
    // The values before and after the change are both filled with the current state. Each caller
    // then replaces the one old value that its change affects, so undo leaves the others as they
    // are.
    Vector3 scale = object->get_localScale(), position = object->get_position();
    Quaternion rotation = object->get_rotation();
    return {placed,
            {type, Kind::kObject, placed->HashCode, placed->Id, scale, position, rotation, placed->ExtendInfo, scale,
             position, rotation, placed->ExtendInfo}};
}

// Call this after the object has moved. The entry still holds the old position, which must be read
// before SetPosition overwrites it. If the entry has y 2 and z 3 and the object is now at (1, 5,
// 3), undo leads to (1, 2, 3) and redo to (1, 5, 3). The x coordinate is taken from the scene
// object, so undo doesn't change it.
void LevelManager::AddMoveObjectCommand(Ref<SceneObject> optObject) {
    auto [placed, command] = CreateChangeCommand(Type::kMoveObject, optObject);
    if (!placed) return;
    Vector3 previous = placed->GetRecord().GetPosition();
    command.position = {command.position.x, previous.y, previous.z};
    placed->SetPosition(command.next_position);
    LevelOperationHandler::get_Instance()->AddCommand(command);
}

void LevelManager::AddRotateObjectCommand(Ref<SceneObject> optObject) {
    auto [placed, command] = CreateChangeCommand(Type::kRotateObject, optObject);
    if (!placed) return;
    // Angles are stored beside the rotation because different angles can describe the same
    // rotation, such as 10 and 370 degrees. Undo can thus return the exact angles of the entry.
    command.angles = placed->Rotation;
    command.rotation = Quaternion::Euler(placed->Rotation);
    command.next_angles = command.next_rotation.get_eulerAngles();
    placed->SetRotation(*command.next_angles);
    LevelOperationHandler::get_Instance()->AddCommand(command);
}

void LevelManager::AddScaleObjectCommand(Ref<SceneObject> optObject) {
    auto [placed, command] = CreateChangeCommand(Type::kScaleObject, optObject);
    if (!placed) return;
    // The old scale comes from the record, because the scene object already has the new one and
    // doesn't show negative values.
    command.scale = placed->GetRecord().GetLocalScale();
    placed->SetScale(command.next_scale);
    LevelOperationHandler::get_Instance()->AddCommand(command);
}

void LevelManager::ChangeExtendInfoCommand(Ref<SceneObject> optObject) {
    auto [placed, command] = CreateChangeCommand(Type::kChangeEditExtendInfo, optObject);
    Ref<EditObjectManager> behaviours = placed ? optObject->GetComponent<EditObjectManager>() : nullptr;
    if (!behaviours) return;
    // GetInfo creates a new settings object, so the old one, which the command already holds for
    // undo, isn't overwritten. The entry and the command share the new one. Objects without an
    // EditObjectManager have returned above, and nothing is recorded for them.
    placed->ExtendInfo = command.next_extendInfo = behaviours->GetInfo();
    LevelOperationHandler::get_Instance()->AddCommand(command);
}

}  // namespace brawl::LevelEditor

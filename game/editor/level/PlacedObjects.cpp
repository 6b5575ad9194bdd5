/*
 * Keeps the editor's own values for placed objects, weapons and markers, and turns them into
 * records for level files. The constructors copy the values from the scene object. After that, the
 * setters must be called when the scene object changes, because the records are built from the
 * stored values alone. Network ids come from one counter that objects and weapons share, and only
 * GetSaveableObject takes numbers from it, while GetRecord leaves it alone.
 */
#include "game/editor/level/PlacedObjects.h"

#include "engine/console/Log.h"
#include "game/editor/level/EditObjects.h"
#include "game/editor/level/ResourcesManager.h"

namespace brawl::LevelEditor {

// --- Properties

LevelObjectProperties::LevelObjectProperties(bool snapFaces, bool overlap, bool EditorCollider)
    : GenerateSnapFaces(snapFaces), CanOverlap(overlap), HasEditorCollider(EditorCollider) {}

// The cast to unsigned char is needed because std::tolower is undefined for negative values, which
// letters outside ASCII can have.
static std::string Lower(std::string name) {
    for (char& letter : name) letter = static_cast<char>(std::tolower(static_cast<unsigned char>(letter)));
    return name;
}

// Ignores case, so "Spike" and "spike" get the same rules. Names without a rule of their own get
// the default: edges to snap to, no overlap and no editor collider.
LevelObjectProperties LevelObjectPropertiesFactory::GetObjectPropertiesFor(const std::string& objectName) {
    std::string name = Lower(objectName);
    if (name == "spike") return {true, true, true};
    if (name == "weapon") return {false, false, false};
    return get_DefaultProperties();
}

LevelObjectProperties LevelObjectPropertiesFactory::get_DefaultProperties() { return {true, false, false}; }

// --- Objects

int LevelObject::NetworkIDSetter = 0;

// `obj` must not be null. The properties are looked up with the corrected `Id`, so `Id` must stay
// declared before `ObjectProperties` in the class, because members are initialized in the order of
// their declaration.
LevelObject::LevelObject(Ref<SceneObject> obj, std::string objectID, std::shared_ptr<LevelObject> mirrorObj,
                         int savedSeed)
    : HashCode(obj->get_instanceId()),
      VisibleObject(obj),
      Id(ResourcesManager::CorrectCase(objectID)),
      VegetationSeed(savedSeed),
      MirrorObject(std::move(mirrorObj)),
      ObjectProperties(LevelObjectPropertiesFactory::GetObjectPropertiesFor(Id)),
      ExtendInfo(std::make_shared<SaveableLevelObjectEx>()),
      m_IsNetworkObject(obj->GetComponent<NetworkComponentTAG>()) {
    SetPosition(obj->get_position());
    SetRotation(obj->get_eulerAngles());
    SetScale(obj->get_localScale());
    // Replaces the empty settings from the initializer list if the object has an
    // EditObjectManager. Otherwise they stay, so `ExtendInfo` isn't left null for simple objects.
    SetExtendInfo(obj);
}

bool LevelObject::IsGround(std::string name) { return Lower(std::move(name)) == "ground"; }
// INT_MIN stands for "no plants". Every other number is a valid seed, also 0 and negative ones.
bool LevelObject::get_HasVegetation() { return VegetationSeed != INT_MIN; }
bool LevelObject::HasMirrorObject() { return bool(MirrorObject); }
// Drops x, because the level lies in the y-z plane: (0, 3, 7) is stored as (3, 7).
void LevelObject::SetPosition(Vector3 position) { Position = {position.y, position.z}; }
void LevelObject::SetRotation(Vector3 euler) { Rotation = euler; }
// Swaps y and z: a scale of (1, 2, 3) is stored as (1, 3, 2). Code that reads `Scale` must swap
// them back.
void LevelObject::SetScale(Vector3 scale) { Scale = {scale.x, scale.z, scale.y}; }

void LevelObject::SetExtendInfo(Ref<SceneObject> obj) {
    if (Ref<EditObjectManager> behaviours = obj->GetComponent<EditObjectManager>()) ExtendInfo = behaviours->GetInfo();
}

void LevelObject::ClearVegetationProps() {
    for (const Ref<SceneObject>& plant : m_SpawnedProps)
        if (plant) Scene::Destroy(plant);
    m_SpawnedProps.clear();
}

// The old plants are removed first, so a seed of INT_MIN clears the object and adds nothing.
void LevelObject::AddVegetationProps(int seed) {
    ClearVegetationProps();
    VegetationSeed = seed;
    if (get_HasVegetation())
        m_SpawnedProps = ResourcesManager::get_Instance()->GenerateRandomThemeProps(VisibleObject, seed, -1);
}

void LevelObject::InitGround() { m_AttachedGround = ResourcesManager::get_Instance()->AddNewGround(VisibleObject); }
void LevelObject::UpdateGround() { ResourcesManager::get_Instance()->UpdateGroundMaterial(m_AttachedGround); }

SaveableLevelObject LevelObject::GetSaveableObject() {
    // Each call uses up a number, so saving twice gives the object two different ids. If the
    // counter is at 4, this object gets 4 and the next synchronized object or weapon gets 5. Other
    // objects keep the id they have.
    if (m_IsNetworkObject) NetworkID = NetworkIDSetter++;
    return GetRecord();
}

SaveableLevelObject LevelObject::GetRecord() const {
    SaveableLevelObject record;
    record.PositionX = Position.x;
    record.PositionY = Position.y;
    record.RotationX = Rotation.x;
    record.RotationY = Rotation.y;
    record.RotationZ = Rotation.z;
    record.ScaleX = Scale.x;
    record.ScaleY = Scale.y;
    record.ScaleZ = Scale.z;
    record.ObjectID = Id;
    record.HasMirrorObject = bool(MirrorObject);
    record.PropsSeed = VegetationSeed;
    record.NetworkID = NetworkID;
    // A copy, so that later changes of the object don't affect this record.
    if (ExtendInfo) record.extendInfo = std::make_shared<SaveableLevelObjectEx>(*ExtendInfo);
    return record;
}

// --- Weapons and NPCs

WeaponObject::WeaponObject(Ref<SceneObject> gun, std::string name, std::shared_ptr<WeaponObject> mirror)
    : HashCode(gun->get_instanceId()),
      VisibleObject(gun),
      WeaponName(std::move(name)),
      MirrorObject(std::move(mirror)),
      ObjectProperties(LevelObjectPropertiesFactory::get_DefaultProperties()) {
    SetPosition(gun->get_position());
}

bool WeaponObject::HasMirrorObject() { return bool(MirrorObject); }
void WeaponObject::SetPosition(Vector3 position) { Position = {position.y, position.z}; }

SaveableWeaponObject WeaponObject::GetSaveableObject() {
    SaveableWeaponObject record = GetRecord();
    // The new id is written only to the record. Unlike LevelObject, the weapon doesn't remember
    // it.
    record.NetworkID = LevelObject::NetworkIDSetter++;
    return record;
}
SaveableWeaponObject WeaponObject::GetRecord() const {
    return {Position.x, Position.y, WeaponName, bool(MirrorObject)};
}

NpcObject::NpcObject() = default;
void NpcObject::ResetPosition() {
    if (m_object) m_object->set_position(m_defaultPosition);
}

// Takes only y and z from the record. `m_defaultPosition` isn't touched, so ResetPosition can
// still move the marker back.
void NpcObject::SetPosition(const SaveableNpcObject& npcPoint) {
    Vector3 at = npcPoint.GetPosition();
    if (m_object) m_object->set_position({-5, at.y, at.z});  // in front of other objects
}

}  // namespace brawl::LevelEditor

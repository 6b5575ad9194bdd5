#pragma once
#include <climits>

#include "game/Engine.h"
#include "game/editor/files/CustomLevel.h"
#include "game/editor/level/SpecialBehaviours.h"

namespace brawl::LevelEditor {

/// Rules for objects in the editor. They depend on the name of the template.
class LevelObjectProperties {
public:
    LevelObjectProperties(bool snapFaces, bool overlap, bool EditorCollider);

    bool GenerateSnapFaces;  ///< other objects can snap to its edges
    bool CanOverlap;
    bool HasEditorCollider;  ///< the collider of its root object exists only in the editor
};

class LevelObjectPropertiesFactory {
public:
    static LevelObjectProperties GetObjectPropertiesFor(const std::string& objectName);
    static LevelObjectProperties get_DefaultProperties();
};

/// Marks templates whose objects are synchronized in online matches.
class NetworkComponentTAG : public IEditComponent {};

/// An object in the edited level, with all values that are saved.
class SCRIPT LevelObject {
public:
    static int NetworkIDSetter;  ///< network id for the next synchronized object

    LevelObject(Ref<SceneObject> obj, std::string objectID, std::shared_ptr<LevelObject> mirrorObj, int savedSeed);

    /// Identifies the object in the undo history. This is the id of its first scene object, even if an undo has created
    /// a new one.
    SCRIPT int HashCode = 0;
    SCRIPT Ref<SceneObject> VisibleObject;
    SCRIPT std::string Id;    ///< name of its template
    SCRIPT Vector2 Position;  ///< y and z
    SCRIPT Vector3 Rotation;
    SCRIPT Vector3 Scale;  ///< scale along the x, z and y axes
    SCRIPT int VegetationSeed = INT_MIN;
    /// The original object, if this one is a mirror image.
    SCRIPT std::shared_ptr<LevelObject> MirrorObject;
    SCRIPT int NetworkID = -1;
    LevelObjectProperties ObjectProperties;
    SCRIPT std::shared_ptr<SaveableLevelObjectEx> ExtendInfo;

    /// Returns whether this is the name of ground. Players draw ground as a rectangle, and can build on it. Maps from
    /// other programs can contain the name in small letters.
    SCRIPT static bool IsGround(std::string name);

    SCRIPT bool get_HasVegetation();
    SCRIPT bool HasMirrorObject();
    SCRIPT void SetPosition(Vector3 position);
    SCRIPT void SetRotation(Vector3 euler);
    SCRIPT void SetScale(Vector3 scale);
    SCRIPT void SetExtendInfo(Ref<SceneObject> obj);
    SCRIPT void AddVegetationProps(int seed);  ///< replaces the plants on the object
    SCRIPT void InitGround();                  ///< adds the top layer of ground, for example grass
    SCRIPT void UpdateGround();                ///< gives the top layer the material of the current theme
    /// Returns the record for saving the object. If the object is synchronized in online matches, first gives it a new
    /// network id.
    SaveableLevelObject GetSaveableObject();
    SaveableLevelObject GetRecord() const;

private:
    void ClearVegetationProps();

    bool m_IsNetworkObject = false;
    std::vector<Ref<SceneObject>> m_SpawnedProps;
    Ref<SceneObject> m_AttachedGround;
};

class SCRIPT WeaponObject {
public:
    WeaponObject(Ref<SceneObject> gun, std::string name, std::shared_ptr<WeaponObject> mirror);

    SCRIPT int HashCode = 0;
    SCRIPT Ref<SceneObject> VisibleObject;
    SCRIPT std::string WeaponName;
    SCRIPT Vector2 Position;  ///< y and z
    SCRIPT std::shared_ptr<WeaponObject> MirrorObject;
    LevelObjectProperties ObjectProperties;

    SCRIPT bool HasMirrorObject();
    void SetPosition(Vector3 position);
    /// Returns the record for saving the weapon, and gives it a new network id first.
    SaveableWeaponObject GetSaveableObject();
    SaveableWeaponObject GetRecord() const;
};

/// A marker in the editor's scene that shows where an NPC, a door or the flag will be.
class SCRIPT NpcObject {
public:
    SCRIPT NpcObject();
    SCRIPT Ref<SceneObject> m_object;
    SCRIPT Vector3 m_defaultPosition;

    SCRIPT void ResetPosition();
    void SetPosition(const SaveableNpcObject& npcPoint);
};

}  // namespace brawl::LevelEditor

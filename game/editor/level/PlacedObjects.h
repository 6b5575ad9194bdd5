#pragma once
#include <climits>

#include "game/Engine.h"
#include "game/editor/files/CustomLevel.h"
#include "game/editor/level/SpecialBehaviours.h"

namespace brawl::LevelEditor {

/// How the editor treats an object, by the name of its template.
class LevelObjectProperties {
public:
    LevelObjectProperties(bool snapFaces, bool overlap, bool EditorCollider);

    bool GenerateSnapFaces;  ///< others snap to its edges
    bool CanOverlap;
    bool HasEditorCollider;  ///< the collider on its root is for the editor only
};

class LevelObjectPropertiesFactory {
public:
    static LevelObjectProperties GetObjectPropertiesFor(const std::string& objectName);
    static LevelObjectProperties get_DefaultProperties();
};

/// On templates whose objects online matches keep in step.
class NetworkComponentTAG : public IEditComponent {};

/// An object placed in the editor, with what is saved of it. The record knows its source when it is a mirror image.
class SCRIPT LevelObject {
public:
    static int NetworkIDSetter;  ///< the number that the next synchronised thing gets

    LevelObject(Ref<SceneObject> obj, std::string objectID, std::shared_ptr<LevelObject> mirrorObj, int savedSeed);

    SCRIPT int HashCode = 0;  ///< which scene object it was made for
    SCRIPT Ref<SceneObject> VisibleObject;
    SCRIPT std::string Id;    ///< its template
    SCRIPT Vector2 Position;  ///< height, z
    SCRIPT Vector3 Rotation;
    SCRIPT Vector3 Scale;  ///< along x, z and y
    SCRIPT int VegetationSeed = INT_MIN;
    SCRIPT std::shared_ptr<LevelObject> MirrorObject;
    SCRIPT int NetworkID = -1;
    LevelObjectProperties ObjectProperties;
    SCRIPT std::shared_ptr<SaveableLevelObjectEx> ExtendInfo;

    static bool IsGround(std::string name);  ///< which is drawn, and may lie under everything

    SCRIPT bool get_HasVegetation();
    SCRIPT bool HasMirrorObject();
    SCRIPT void SetPosition(Vector3 position);
    SCRIPT void SetRotation(Vector3 euler);
    SCRIPT void SetScale(Vector3 scale);
    SCRIPT void SetExtendInfo(Ref<SceneObject> obj);
    SCRIPT void AddVegetationProps(int seed);
    SCRIPT void InitGround();
    SCRIPT void UpdateGround();
    SaveableLevelObject GetSaveableObject();  ///< takes a number when it is synchronised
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
    SCRIPT Vector2 Position;  ///< height, z
    SCRIPT std::shared_ptr<WeaponObject> MirrorObject;
    LevelObjectProperties ObjectProperties;

    SCRIPT bool HasMirrorObject();
    SaveableWeaponObject GetSaveableObject();
};

/// A place for a character, which the editor's scene brings along.
class SCRIPT NpcObject {
public:
    SCRIPT NpcObject();
    SCRIPT Ref<SceneObject> m_object;
    SCRIPT Vector3 m_defaultPosition;

    SCRIPT void ResetPosition();
    void SetPosition(const SaveableNpcObject& npcPoint);
};

}  // namespace brawl::LevelEditor

#pragma once

#include <climits>
#include <memory>
#include <string>
#include <vector>

#include "engine/types/Script.h"
#include "engine/types/Vector.h"

/// The data of a custom map. It is used for saving, loading, play tests and undo.
///
/// Maps lie in the plane of the world's y and z axes. The records store these coordinates in different orders: objects
/// and weapons as (y, z), spawn points and NPCs as (z, y). Functions such as `GetPosition` and `SetPosition` use world
/// coordinates. The names of the fields and their order must not change, because they are part of the file format.
namespace brawl::LevelEditor {

struct SCRIPT SerializableVector2 {
    float X = 0;  // world z
    float Y = 0;  // world y

    engine::Vector3 GetPosition() const;
    void SetPosition(engine::Vector3 position);
    operator engine::Vector2() const;
    bool operator==(const SerializableVector2&) const = default;
};

/// Settings for objects that move, rotate or disappear automatically. A speed, distance or `hideClampTime` of 0
/// disables the behavior.
struct SCRIPT SaveableLevelObjectEx {
    SCRIPT float autoRotateSpeed = 0;  // degrees per second
    // Horizontal movement. The distance is in units, the speed in units per second, and the waiting times before the
    // first and after each movement are in seconds.
    SCRIPT float moveHDistance = 0;
    SCRIPT float moveHSpeed = 0;
    SCRIPT float moveHWaitStart = 0;
    SCRIPT float moveHWaitEnd = 0;
    // What happens after the movement: 0 = destroy the object, 1 = restart, 2 = reverse, other values = stop.
    SCRIPT int moveHEndType = 0;
    // Vertical movement, with the same units.
    SCRIPT float moveVDistance = 0;
    SCRIPT float moveVSpeed = 0;
    SCRIPT float moveVWaitStart = 0;
    SCRIPT float moveVWaitEnd = 0;
    SCRIPT int moveVEndType = 0;
    SCRIPT float hideClampTime = 0;  // seconds between disappearing and reappearing

    bool operator==(const SaveableLevelObjectEx&) const = default;
};

struct SCRIPT SaveableLevelObject {
    float PositionX = 0;  // world y
    float PositionY = 0;  // world z
    float RotationX = 0;  // degrees
    float RotationY = 0;
    float RotationZ = 0;
    float ScaleX = 0;
    float ScaleY = 0;              // size along the world's z axis
    float ScaleZ = 0;              // size along the world's y axis
    std::string ObjectID;          // name in the editor's catalogue
    bool HasMirrorObject = false;  // true: the next record is the mirror partner
    int PropsSeed = INT_MIN;       // random seed for the plants on it; INT_MIN = no plants
    int NetworkID = -1;            // number in online matches; -1 = not synchronized
    // Copies of this record share this object. Replace it instead of changing it.
    std::shared_ptr<SaveableLevelObjectEx> extendInfo;

    SCRIPT engine::Vector3 GetPosition() const;
    SCRIPT engine::Vector3 GetEulerAngles() const;
    SCRIPT engine::Vector3 GetLocalScale() const;
    /// Returns the scale without negative signs. The height of ground is negative if the player drew it from bottom to
    /// top. Records that were written as text may have no scale. In this case, returns (1, 1, 1).
    engine::Vector3 GetPositiveScale() const;
    void SetPosition(engine::Vector3 position);
    void SetEulerAngles(engine::Vector3 angles);
    void SetLocalScale(engine::Vector3 scale);
    SCRIPT bool get_HasValidSeed() const;

    /// Compares all values, including those in `extendInfo`.
    bool operator==(const SaveableLevelObject& other) const;
};

struct SCRIPT SaveableWeaponObject {
    float PositionX = 0;  // world y
    float PositionY = 0;  // world z
    std::string weapon_name;
    bool HasMirrorObject = false;
    int NetworkID = -1;

    engine::Vector3 GetPosition() const;
    void SetPosition(engine::Vector3 position);
    bool operator==(const SaveableWeaponObject&) const = default;
};

struct SCRIPT SaveableNpcObject {
    float PositionX = 0;  // world z
    float PositionY = 0;  // world y
    std::string name;     // name of the template and of the placed NPC

    engine::Vector3 GetPosition() const;
    void SetPosition(engine::Vector3 position);
    bool operator==(const SaveableNpcObject&) const = default;
};

class SCRIPT CustomLevel {
public:
    /// Creates an empty level with four spawn points at the origin.
    SCRIPT CustomLevel();

    SCRIPT std::vector<SerializableVector2> SpawnPoints;  // in the order of the players
    SCRIPT std::vector<SaveableLevelObject> PlacedObjects;
    SCRIPT std::vector<SaveableWeaponObject> PlacedWeapons;
    SCRIPT std::vector<SaveableNpcObject> NpcObjects;
    SCRIPT float MapSize = 0;
    SCRIPT int Theme = 0;
    SCRIPT std::string Version;
    SCRIPT int MapType = 0;  // 1 = a large map

    bool operator==(const CustomLevel&) const = default;
    /// Returns whether both levels are equal, apart from `MapSize`, which only concerns a frame in the editor.
    SCRIPT bool HasSameContent(std::shared_ptr<CustomLevel> other) const;
};

}  // namespace brawl::LevelEditor

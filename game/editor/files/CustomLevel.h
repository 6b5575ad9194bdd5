#pragma once

#include <climits>
#include <memory>
#include <string>
#include <vector>

#include "engine/types/Script.h"
#include "engine/types/Vector.h"

/// One custom map as it is stored, edited and played. Saving, loading, play tests and undo all speak these records.
///
/// The arena is the world's y-z plane, and the records disagree about the order of its two coordinates: objects and
/// weapons keep (y, z), spawn points and characters (z, y). The names and their order belong to the level file.
namespace brawl::LevelEditor {

struct SCRIPT SerializableVector2 {
    float X = 0;  // world z
    float Y = 0;  // world y

    operator engine::Vector2() const;
    bool operator==(const SerializableVector2&) const = default;
};

/// How an object moves by itself. Zero means: not at all.
struct SCRIPT SaveableLevelObjectEx {
    SCRIPT float autoRotateSpeed = 0;  // degrees per second
    SCRIPT float moveHDistance = 0;    // along the floor; units, units per second, and seconds of rest
    SCRIPT float moveHSpeed = 0;
    SCRIPT float moveHWaitStart = 0;
    SCRIPT float moveHWaitEnd = 0;
    SCRIPT int moveHEndType = 0;     // at the end: 0 destroy the object, 1 restart, 2 reverse, else stop
    SCRIPT float moveVDistance = 0;  // up and down, the same way
    SCRIPT float moveVSpeed = 0;
    SCRIPT float moveVWaitStart = 0;
    SCRIPT float moveVWaitEnd = 0;
    SCRIPT int moveVEndType = 0;
    SCRIPT float hideClampTime = 0;  // seconds between hiding and showing

    bool operator==(const SaveableLevelObjectEx&) const = default;
};

struct SCRIPT SaveableLevelObject {
    float PositionX = 0;  // world y
    float PositionY = 0;  // world z
    float RotationX = 0;  // degrees
    float RotationY = 0;
    float RotationZ = 0;
    float ScaleX = 0;
    float ScaleY = 0;              // of the world's z
    float ScaleZ = 0;              // of the world's y
    std::string ObjectID;          // in the catalogue
    bool HasMirrorObject = false;  // the next record is this one's mirror image
    int PropsSeed = INT_MIN;       // of the plants on it; INT_MIN = none
    int NetworkID = -1;            // among the synchronised things of the map; -1 = not synchronised
    std::shared_ptr<SaveableLevelObjectEx> extendInfo;  // shared by copies: replace it, don't edit it

    SCRIPT engine::Vector3 GetPosition() const;
    SCRIPT engine::Vector3 GetEulerAngles() const;
    SCRIPT engine::Vector3 GetLocalScale() const;
    /// Ground that was drawn upwards keeps a negative height, but isn't upside down.
    engine::Vector3 GetSeenScale() const;
    SCRIPT bool get_HasValidSeed() const;

    /// Compares the settings by value too.
    bool operator==(const SaveableLevelObject& other) const;
};

struct SCRIPT SaveableWeaponObject {
    float PositionX = 0;  // world y
    float PositionY = 0;  // world z
    std::string weapon_name;
    bool HasMirrorObject = false;
    int NetworkID = -1;

    bool operator==(const SaveableWeaponObject&) const = default;
};

struct SCRIPT SaveableNpcObject {
    float PositionX = 0;  // world z
    float PositionY = 0;  // world y
    std::string name;     // of the template, and of the placed character

    bool operator==(const SaveableNpcObject&) const = default;
};

class SCRIPT CustomLevel {
public:
    /// Four spawn points at the origin and nothing else.
    SCRIPT CustomLevel();

    SCRIPT std::vector<SerializableVector2> SpawnPoints;  // the first player's first
    SCRIPT std::vector<SaveableLevelObject> PlacedObjects;
    SCRIPT std::vector<SaveableWeaponObject> PlacedWeapons;
    SCRIPT std::vector<SaveableNpcObject> NpcObjects;
    SCRIPT float MapSize = 0;
    SCRIPT int Theme = 0;
    SCRIPT std::string Version;
    SCRIPT int MapType = 0;  // 1 = a large map

    bool operator==(const CustomLevel&) const = default;
    SCRIPT bool IsLike(std::shared_ptr<CustomLevel> other) const;
};

}  // namespace brawl::LevelEditor

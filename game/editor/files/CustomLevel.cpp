/*
 * Translates the stored fields of level records to world vectors and back, and compares records
 * and whole levels by value. The field order differs between the record types, so each getter and
 * its setter must keep the same mapping. World x has no position field: the getters return 0 for
 * it, and the setters drop it.
 */
#include "game/editor/files/CustomLevel.h"

#include <cmath>

#include <tuple>

namespace brawl::LevelEditor {

// --- World coordinates

SerializableVector2::operator engine::Vector2() const { return {X, Y}; }
engine::Vector3 SerializableVector2::GetPosition() const { return {0, Y, X}; }
void SerializableVector2::SetPosition(engine::Vector3 position) { X = position.z, Y = position.y; }

engine::Vector3 SaveableLevelObject::GetPosition() const { return {0, PositionX, PositionY}; }
void SaveableLevelObject::SetPosition(engine::Vector3 position) { PositionX = position.y, PositionY = position.z; }

engine::Vector3 SaveableLevelObject::GetEulerAngles() const { return {RotationX, RotationY, RotationZ}; }
void SaveableLevelObject::SetEulerAngles(engine::Vector3 angles) {
    RotationX = angles.x, RotationY = angles.y, RotationZ = angles.z;
}

engine::Vector3 SaveableLevelObject::GetLocalScale() const { return {ScaleX, ScaleZ, ScaleY}; }
// Falls back to (1, 1, 1) only if all three fields are zero. ScaleX 2, ScaleY 1 and ScaleZ -3 give
// (2, 3, 1), and a single zero stays zero.
engine::Vector3 SaveableLevelObject::GetPositiveScale() const {
    if (GetLocalScale() == engine::Vector3()) return {1, 1, 1};
    return {std::abs(ScaleX), std::abs(ScaleZ), std::abs(ScaleY)};
}
void SaveableLevelObject::SetLocalScale(engine::Vector3 scale) { ScaleX = scale.x, ScaleZ = scale.y, ScaleY = scale.z; }

engine::Vector3 SaveableWeaponObject::GetPosition() const { return {0, PositionX, PositionY}; }
void SaveableWeaponObject::SetPosition(engine::Vector3 position) { PositionX = position.y, PositionY = position.z; }

engine::Vector3 SaveableNpcObject::GetPosition() const { return {0, PositionY, PositionX}; }
void SaveableNpcObject::SetPosition(engine::Vector3 position) { PositionX = position.z, PositionY = position.y; }

// --- Other functions

bool SaveableLevelObject::get_HasValidSeed() const { return PropsSeed != INT_MIN; }

// Equal settings can lie in different objects, so the contents of `extendInfo` are compared and
// not the pointers. A new field must also be added to the tie, or changes to it go unnoticed.
bool SaveableLevelObject::operator==(const SaveableLevelObject& other) const {
    auto plain = [](const SaveableLevelObject& o) {
        return std::tie(o.PositionX, o.PositionY, o.RotationX, o.RotationY, o.RotationZ, o.ScaleX, o.ScaleY, o.ScaleZ,
                        o.ObjectID, o.HasMirrorObject, o.PropsSeed, o.NetworkID);
    };
    if (!extendInfo || !other.extendInfo) return !extendInfo && !other.extendInfo && plain(*this) == plain(other);
    return *extendInfo == *other.extendInfo && plain(*this) == plain(other);
}

CustomLevel::CustomLevel() : SpawnPoints(4) {}

// Gives a copy the same `MapSize`, so that the full comparison can't fail because of it, for
// example with sizes 10 and 12.
bool CustomLevel::HasSameContent(std::shared_ptr<CustomLevel> other) const {
    if (!other) return false;
    CustomLevel copy = *other;
    copy.MapSize = MapSize;
    return *this == copy;
}

}  // namespace brawl::LevelEditor

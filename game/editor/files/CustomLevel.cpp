#include "game/editor/files/CustomLevel.h"

#include <cmath>

#include <tuple>

namespace brawl::LevelEditor {

SerializableVector2::operator engine::Vector2() const { return {X, Y}; }

engine::Vector3 SaveableLevelObject::GetPosition() const { return {0, PositionX, PositionY}; }

engine::Vector3 SaveableLevelObject::GetEulerAngles() const { return {RotationX, RotationY, RotationZ}; }

engine::Vector3 SaveableLevelObject::GetLocalScale() const { return {ScaleX, ScaleZ, ScaleY}; }
engine::Vector3 SaveableLevelObject::GetPositiveScale() const {
    return {std::abs(ScaleX), std::abs(ScaleZ), std::abs(ScaleY)};
}

bool SaveableLevelObject::get_HasValidSeed() const { return PropsSeed != INT_MIN; }

bool SaveableLevelObject::operator==(const SaveableLevelObject& other) const {
    auto plain = [](const SaveableLevelObject& o) {
        return std::tie(o.PositionX, o.PositionY, o.RotationX, o.RotationY, o.RotationZ, o.ScaleX, o.ScaleY, o.ScaleZ,
                        o.ObjectID, o.HasMirrorObject, o.PropsSeed, o.NetworkID);
    };
    if (!extendInfo || !other.extendInfo) return !extendInfo && !other.extendInfo && plain(*this) == plain(other);
    return *extendInfo == *other.extendInfo && plain(*this) == plain(other);
}

CustomLevel::CustomLevel() : SpawnPoints(4) {}
bool CustomLevel::HasSameContent(std::shared_ptr<CustomLevel> other) const { return other && *this == *other; }

}  // namespace brawl::LevelEditor

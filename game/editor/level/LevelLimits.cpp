#include "game/editor/level/LevelLimits.h"

#include <fmt/ranges.h>

#include <set>

#include "engine/console/Log.h"
#include "game/editor/level/ResourcesManager.h"
#include "game/editor/level/WorkshopLevelManager.h"

namespace brawl::LevelEditor {

std::shared_ptr<CustomLevel> CopyWithoutInvalidObjects(const CustomLevel& level) {
    constexpr float kMaxValue = 1000;  // for positions, sizes and speeds
    auto isInRange = [](auto... numbers) { return ((std::abs(numbers) <= kMaxValue) && ...); };
    auto validLevel = std::make_shared<CustomLevel>(level);
    int remainingObjects = WorkshopLevelManager::get_MaxObjectCount();
    size_t removedCount = std::erase_if(validLevel->PlacedObjects, [&](const SaveableLevelObject& o) {
        SaveableLevelObjectEx movement = o.extendInfo ? *o.extendInfo : SaveableLevelObjectEx();
        return !isInRange(o.PositionX, o.PositionY, o.ScaleX, o.ScaleY, o.ScaleZ) ||
               !isInRange(movement.moveHDistance, movement.moveHSpeed, movement.moveVDistance, movement.moveVSpeed,
                          movement.autoRotateSpeed) ||
               remainingObjects-- <= 0;
    });
    auto isInvalid = [&](const auto& record) {
        return !isInRange(record.PositionX, record.PositionY) || remainingObjects-- <= 0;
    };
    removedCount +=
        std::erase_if(validLevel->PlacedWeapons, isInvalid) + std::erase_if(validLevel->NpcObjects, isInvalid);
    removedCount +=
        std::erase_if(validLevel->SpawnPoints, [&](const SerializableVector2& at) { return !isInRange(at.X, at.Y); });
    if (removedCount == 0) return nullptr;
    engine::Log::Warning("Ignored {} objects of the map: they are too far away, or the map has more than {} objects",
                         removedCount, WorkshopLevelManager::get_MaxObjectCount());
    // The next record was the mirror partner, but it may have been removed.
    for (SaveableLevelObject& object : validLevel->PlacedObjects) object.HasMirrorObject = false;
    for (SaveableWeaponObject& weapon : validLevel->PlacedWeapons) weapon.HasMirrorObject = false;
    return validLevel;
}

/// Removes objects that are too close together. If many objects are in one place, each of them touches all others in
/// every physics step, and the game stops. The same happens if there are more movable objects than fit next to each
/// other into the view. The editor shows a hint when a map exceeds these limits.
size_t LimitCrowdedObjects(CustomLevel& level) {
    struct OccupiedArea {
        Vector3 position, size;
    };
    struct Limits {
        size_t maxInOnePlace;
        float largestSize;    // size of the largest object at scale 1
        float remainingArea;  // area that further objects can cover
        std::vector<OccupiedArea> placed{};
    };
    Limits movableLimits{.maxInOnePlace = 10,
                         .largestSize = 1,
                         .remainingArea = static_cast<float>(WorkshopLevelManager::get_MaxMovableObjectCount())};
    Limits fixedLimits{.maxInOnePlace = 100, .largestSize = 3, .remainingArea = HUGE_VALF};
    auto isOverLimit = [&](bool isMovable, OccupiedArea at) {
        Limits& limits = isMovable ? movableLimits : fixedLimits;
        float area = std::max(at.size.y * at.size.z, 1.0f);
        auto overlappingCount = std::ranges::count_if(limits.placed, [&](const OccupiedArea& other) {
            return 2 * std::abs(other.position.y - at.position.y) <= other.size.y * limits.largestSize &&
                   2 * std::abs(other.position.z - at.position.z) <= other.size.z * limits.largestSize;
        });
        if (area > limits.remainingArea || static_cast<size_t>(overlappingCount) >= limits.maxInOnePlace) return true;
        limits.remainingArea -= area;
        limits.placed.push_back(at);
        return false;
    };
    size_t removedCount = std::erase_if(level.PlacedObjects, [&](const SaveableLevelObject& o) {
        // In online matches, all devices must remove the same objects. The editor has numbered the movable objects, so
        // their number also tells whether an object of a missing mod is movable.
        bool isKnown = bool(ResourcesManager::get_Instance()->GetObjectByName(o.ObjectID, false));
        bool isMovable = isKnown ? WorkshopLevelManager::IsMovable(o.ObjectID) : o.NetworkID != -1;
        return isOverLimit(isMovable, {o.GetPosition(), o.GetPositiveScale()});
    });
    removedCount += std::erase_if(level.PlacedWeapons, [&](const SaveableWeaponObject& weapon) {
        return isOverLimit(WorkshopLevelManager::IsMovable(weapon.weapon_name), {weapon.GetPosition(), Vector3::one});
    });
    removedCount += std::erase_if(level.NpcObjects, [&](const SaveableNpcObject& npc) {
        return isOverLimit(WorkshopLevelManager::IsMovable(npc.name), {npc.GetPosition(), Vector3::one});
    });
    return removedCount;
}

void LogUnknownObjects(const CustomLevel& level) {
    std::set<std::string> unknown;
    auto checkName = [&](const std::string& name) {
        if (!ResourcesManager::get_Instance()->GetObjectByName(name)) unknown.insert("'" + name + "'");
    };
    for (const SaveableLevelObject& object : level.PlacedObjects) checkName(object.ObjectID);
    for (const SaveableWeaponObject& weapon : level.PlacedWeapons) checkName(weapon.weapon_name);
    for (const SaveableNpcObject& npc : level.NpcObjects) checkName(npc.name);
    if (!unknown.empty())
        engine::Log::Warning("Ignored unknown objects of the map, perhaps from a mod that isn't installed: {}",
                             fmt::join(unknown, ", "));
}

}  // namespace brawl::LevelEditor

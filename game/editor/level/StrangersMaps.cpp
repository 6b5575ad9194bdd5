#include "game/editor/level/StrangersMaps.h"

#include <set>

#include "engine/console/Log.h"
#include "game/editor/level/ResourcesManager.h"
#include "game/editor/level/WorkshopLevelManager.h"

namespace brawl::LevelEditor {

std::shared_ptr<CustomLevel> LeaveOutOddities(const CustomLevel& level) {
    constexpr float kReach = 1000;
    auto isNear = [](auto... numbers) { return ((std::abs(numbers) <= kReach) && ...); };
    auto sound = std::make_shared<CustomLevel>(level);
    int room = WorkshopLevelManager::get_MostThings();
    size_t left = std::erase_if(sound->PlacedObjects, [&](const SaveableLevelObject& o) {
        SaveableLevelObjectEx way = o.extendInfo ? *o.extendInfo : SaveableLevelObjectEx();
        return !isNear(o.PositionX, o.PositionY, o.ScaleX, o.ScaleY, o.ScaleZ) ||
               !isNear(way.moveHDistance, way.moveHSpeed, way.moveVDistance, way.moveVSpeed, way.autoRotateSpeed) ||
               room-- <= 0;
    });
    auto isOdd = [&](const auto& thing) { return !isNear(thing.PositionX, thing.PositionY) || room-- <= 0; };
    left += std::erase_if(sound->PlacedWeapons, isOdd) + std::erase_if(sound->NpcObjects, isOdd);
    left += std::erase_if(sound->SpawnPoints, [&](const SerializableVector2& at) { return !isNear(at.X, at.Y); });
    if (left == 0) return nullptr;
    engine::Log::Warning("{} things of the map are left out: too far away, or more than {}", left,
                         WorkshopLevelManager::get_MostThings());
    // The next record was the mirror image, but it may have been removed.
    for (SaveableLevelObject& object : sound->PlacedObjects) object.HasMirrorObject = false;
    for (SaveableWeaponObject& weapon : sound->PlacedWeapons) weapon.HasMirrorObject = false;
    return sound;
}

/// If many objects are in one place, each of them touches all others in every physics step. The same happens if there
/// are more movable objects than fit next to each other into the view. Both would stop the game. Maps from the editor
/// stay far below these limits.
void ThinOut(CustomLevel& level) {
    struct Spot {
        float y, z, height, length;
    };
    struct Kind {
        size_t most;  // maximum number of objects in one place
        float size;   // size of the largest object at scale 1
        float room;   // maximum area of all objects together
        std::vector<Spot> placed{};
    };
    Kind loose{.most = 10, .size = 1, .room = static_cast<float>(WorkshopLevelManager::get_MostLooseThings())};
    Kind fixed{.most = 100, .size = 3, .room = HUGE_VALF};
    std::map<std::string, bool> known;
    auto isTooMuch = [&](const std::string& name, Spot at) {
        if (!known.contains(name)) known[name] = WorkshopLevelManager::IsLoose(name);
        Kind& kind = known[name] ? loose : fixed;
        float area = std::max(at.height * at.length, 1.0f);
        auto there = std::ranges::count_if(kind.placed, [&](const Spot& other) {
            return 2 * std::abs(other.y - at.y) <= other.height * kind.size &&
                   2 * std::abs(other.z - at.z) <= other.length * kind.size;
        });
        if (area > kind.room || static_cast<size_t>(there) >= kind.most) return true;
        kind.room -= area;
        kind.placed.push_back(at);
        return false;
    };
    size_t left = std::erase_if(level.PlacedObjects, [&](const SaveableLevelObject& o) {
        return isTooMuch(o.ObjectID, {o.PositionX, o.PositionY, std::abs(o.ScaleZ), std::abs(o.ScaleY)});
    });
    left += std::erase_if(level.PlacedWeapons, [&](const SaveableWeaponObject& weapon) {
        return isTooMuch(weapon.weapon_name, {weapon.PositionX, weapon.PositionY, 1, 1});
    });
    left += std::erase_if(level.NpcObjects, [&](const SaveableNpcObject& npc) {
        return isTooMuch(npc.name, {npc.PositionY, npc.PositionX, 1, 1});
    });
    if (left) engine::Log::Warning("{} things of the map are left out: there are too many, or they lie in heaps", left);
}

void TellWhatIsUnknown(const CustomLevel& level) {
    std::set<std::string> unknown;
    auto look = [&](const std::string& name) {
        if (!ResourcesManager::get_Instance()->GetObjectByName(name)) unknown.insert("'" + name + "'");
    };
    for (const SaveableLevelObject& object : level.PlacedObjects) look(object.ObjectID);
    for (const SaveableWeaponObject& weapon : level.PlacedWeapons) look(weapon.weapon_name);
    for (const SaveableNpcObject& npc : level.NpcObjects) look(npc.name);
    if (!unknown.empty()) engine::Log::Warning("The map lacks what nobody knows here: {}", fmt::join(unknown, ", "));
}

}  // namespace brawl::LevelEditor

/*
 * Builds levels with fixed values, which the tests compare with stored files and whose indexes and
 * numbers they rely on, so a change here also affects those files.
 */
#include "tests/editor/SampleLevels.h"

#include <cfloat>

namespace brawl::LevelEditor {

CustomLevel CreateEmptyLevel() { return {}; }

CustomLevel CreateArenaLevel() {
    CustomLevel level;
    level.SpawnPoints[0] = {-7, 4};
    level.SpawnPoints[3] = {7.25f, -0.1f};

    SaveableLevelObject ground;
    ground.PositionX = 4;
    ground.PositionY = 7;
    ground.ScaleX = 1;
    ground.ScaleY = 3;
    ground.ScaleZ = 2;
    ground.ObjectID = "GROUND";
    ground.NetworkID = 1;
    // The copy keeps all of the ground's fields that aren't set below, such as its name and scale,
    // and moves from 7 to -7.
    SaveableLevelObject mirrored = ground;
    mirrored.PositionY = -7;
    mirrored.RotationX = 60;
    mirrored.RotationY = mirrored.RotationZ = 180;
    mirrored.HasMirrorObject = true;
    mirrored.PropsSeed = 0;
    mirrored.NetworkID = 0;
    SaveableLevelObject moving;
    // A tiny value, the largest float and a name outside of ASCII show whether a format loses
    // precision or characters.
    moving.PositionX = 1e-30f;
    moving.PositionY = FLT_MAX;
    moving.ObjectID = "平台";
    moving.extendInfo = std::make_shared<SaveableLevelObjectEx>(
        SaveableLevelObjectEx{90, 3, 1.5f, 0.1f, 0.2f, 2, 4, 2.5f, 0.3f, 0.4f, -1, 5});
    // The object with HasMirrorObject must stand directly before its mirror image.
    level.PlacedObjects = {mirrored, ground, moving};

    level.PlacedWeapons = {{2, -1, "guns/pistol", true, 2}, {2, 1, "guns/pistol"}};
    level.NpcObjects = {{-7, 4, "NPC"}};
    level.MapSize = 12.5f;
    level.Theme = 3;
    level.Version = "1.0.7";
    level.MapType = 1;
    return level;
}

CustomLevel CreateLevelWithObjects(int objectCount) {
    CustomLevel level;
    for (int i = 0; i < objectCount; i++) {
        SaveableLevelObject& object = level.PlacedObjects.emplace_back();
        object.PositionX = float(i) * 0.25f;
        object.PositionY = float(-i);
        object.RotationX = float(i % 360);
        object.ScaleX = object.ScaleY = object.ScaleZ = 1;
        // The names repeat after seven objects, so object 7 is called "object0" again and the file
        // contains equal texts.
        object.ObjectID = "object" + std::to_string(i % 7);
        object.PropsSeed = object.NetworkID = i;
    }
    level.MapSize = 10;
    return level;
}

}  // namespace brawl::LevelEditor

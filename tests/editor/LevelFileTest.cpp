/*
 * Checks that levels survive the way through the binary level format and the text format, and that
 * files of another program are read and written alike. The sample functions build the expected
 * levels in memory, and the tests compare them with stored files or with the result of writing and
 * reading. Invalid input is made by changing a few bytes of a valid file, so that each case breaks
 * one thing. Broken files must throw, while single harmful records are dropped with a remark and
 * the rest of the level is kept.
 */
#include "game/editor/files/LevelFile.h"

#include <gmock/gmock.h>

#include <cmath>
#include <cstring>
#include <limits>

#include "game/editor/files/LevelText.h"
#include "tests/editor/SampleLevels.h"

namespace brawl::LevelEditor {
namespace {

using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;
using testing::ThrowsMessage;

const std::string kLevelFolder = std::string(TEST_DATA_DIR) + "/levels/";

// Replaces the first occurrence only. The callers pass new bytes of the same length as the old
// ones, because the names in the file are preceded by their length. If the old bytes are missing,
// the expectation names them and replace then throws std::out_of_range.
std::string ReplaceBytes(std::string bytes, std::string_view oldBytes, std::string_view newBytes) {
    size_t at = bytes.find(oldBytes);
    EXPECT_NE(at, std::string::npos) << oldBytes;
    return bytes.replace(at, oldBytes.size(), newBytes);
}

// Gives the bytes in this machine's memory order. On a little-endian machine, the int32_t 3
// becomes 03 00 00 00, as it is stored in the level files.
template <class T>
std::string ToBytes(T value) {
    return std::string(reinterpret_cast<const char*>(&value), sizeof(T));
}

TEST(LevelFileTest, ReadsFilesFromAnotherProgram) {
    EXPECT_EQ(*LoadLevelFile(kLevelFolder + "empty.bin"), CreateEmptyLevel());
    EXPECT_EQ(*LoadLevelFile(kLevelFolder + "arena.bin"), CreateArenaLevel());
    // In many.bin, the array of the object list has unused elements at its end, and the NPC list is null.
    EXPECT_EQ(*LoadLevelFile(kLevelFolder + "many.bin"), CreateLevelWithObjects(40));
}

TEST(LevelFileTest, WritesTheSameBytesAsAnotherProgram) {
    // The game and the other program use different ids for nested objects. The bytes must be the same up to the first
    // of these ids.
    for (const char* name : {"empty", "arena"}) {
        std::string theirs = ReadFile(kLevelFolder + name + ".bin");
        std::string ours = WriteLevel(*ReadLevel(theirs));
        // The last four bytes are -8 as a little-endian number, the first id that may differ. If
        // the pattern is missing, find returns npos and the whole files are compared.
        size_t firstPoint = theirs.find("\x05\xf8\xff\xff\xff");
        EXPECT_EQ(ours.substr(0, firstPoint), theirs.substr(0, firstPoint));
    }
}

TEST(LevelFileTest, LevelsAreUnchangedAfterWritingAndReading) {
    // With 300 objects, seeds and network ids go up to 299 and no longer fit in one byte.
    for (const CustomLevel& level : {CreateEmptyLevel(), CreateArenaLevel(), CreateLevelWithObjects(300)}) {
        EXPECT_EQ(*ReadLevel(WriteLevel(level)), level);
        EXPECT_EQ(LevelFromText(LevelToText(level)), level);
    }
}

TEST(LevelFileTest, ConvertsCoordinatesFromAndToWorldAxes) {
    CustomLevel arena = CreateArenaLevel();
    SaveableLevelObject& object = arena.PlacedObjects[0];
    // The level is flat, so the world's x is 0. Objects and weapons store the height first:
    // PositionX 4 and PositionY -7 become (0, 4, -7). NPCs and spawn points store it second, so
    // {-7, 4} gives the same position.
    EXPECT_EQ(object.GetPosition(), engine::Vector3(0, 4, -7));
    EXPECT_EQ(object.GetEulerAngles(), engine::Vector3(60, 180, 180));
    // Scale swaps its last two axes: ScaleX 1, ScaleY 3 and ScaleZ 2 are returned as (1, 2, 3).
    EXPECT_EQ(object.GetLocalScale(), engine::Vector3(1, 2, 3));
    EXPECT_EQ(arena.PlacedWeapons[0].GetPosition(), engine::Vector3(0, 2, -1));
    EXPECT_EQ(arena.NpcObjects[0].GetPosition(), engine::Vector3(0, 4, -7));
    EXPECT_EQ(arena.SpawnPoints[0].GetPosition(), engine::Vector3(0, 4, -7));
    EXPECT_EQ(engine::Vector2(arena.SpawnPoints[0]), engine::Vector2(-7, 4));

    object.SetEulerAngles({10, 20, 30});
    EXPECT_EQ(object.GetEulerAngles(), engine::Vector3(10, 20, 30));
    object.SetLocalScale({4, 5, 6});
    EXPECT_EQ(object.GetLocalScale(), engine::Vector3(4, 5, 6));
    // The coordinates 8 and 9 differ, so a setter that doesn't match its getter is noticed for
    // each kind of record.
    auto expectPositionIsStored = [](auto& record) {
        record.SetPosition({0, 8, 9});
        EXPECT_EQ(record.GetPosition(), engine::Vector3(0, 8, 9));
    };
    expectPositionIsStored(object);
    expectPositionIsStored(arena.PlacedWeapons[0]);
    expectPositionIsStored(arena.NpcObjects[0]);
    expectPositionIsStored(arena.SpawnPoints[0]);
    // Seed 0 counts as valid. The second object keeps its default seed, which doesn't.
    EXPECT_TRUE(arena.PlacedObjects[0].get_HasValidSeed());
    EXPECT_FALSE(arena.PlacedObjects[1].get_HasValidSeed());
}

TEST(LevelFileTest, FindsFieldsByName) {
    // If a field in the file has an unknown name, it is ignored. The missing field of the record is then 0, and doesn't
    // have its default value.
    std::string file = ReplaceBytes(ReadFile(kLevelFolder + "arena.bin"), "PropsSeed", "PlantSeed");
    // The second object is used because its seed isn't 0 in the file; the first one has 0 anyway.
    // NetworkID is still 1, so the renamed field doesn't shift the others.
    EXPECT_EQ(ReadLevel(file)->PlacedObjects[1].PropsSeed, 0);
    EXPECT_EQ(ReadLevel(file)->PlacedObjects[1].NetworkID, 1);

    file = ReplaceBytes(ReadFile(kLevelFolder + "arena.bin"), "NpcObjects", "NpcSubject");
    EXPECT_THAT(ReadLevel(file)->NpcObjects, IsEmpty());

    // Files may contain any version number of the library in which the other program declares the records.
    file = ReplaceBytes(ReadFile(kLevelFolder + "arena.bin"), "Version=0.0.0.0", "Version=1.2.3.4");
    EXPECT_EQ(*ReadLevel(file), CreateArenaLevel());
}

TEST(LevelFileTest, RefusesInvalidFiles) {
    std::string validFile = ReadFile(kLevelFolder + "arena.bin");
    // The replaced type names have the same length as the originals, so only the names are wrong
    // and not the structure. In the last case, the text GROUND gets number 0x16 instead of 0x15,
    // which something else in the file already has.
    struct {
        std::string file;
        const char* reason;
    } cases[] = {
        {"", "too early"},
        {"hello", "isn't a level file"},
        {validFile.substr(0, validFile.size() / 2), "too early"},
        {ReplaceBytes(validFile, "\x1fLevelEditor.SaveableLevelObject\x0d", "\x1fSystem.Diagnostics.Process.Info\x0d"),
         "don't belong in a level"},
        {ReplaceBytes(validFile, "\x17LevelEditor.CustomLevel", "\x17LevelEditor.OtherLevels"),
         "don't belong in a level"},
        {ReplaceBytes(validFile, ToBytes(int32_t(0x15)) + "\x06GROUND", ToBytes(int32_t(0x16)) + "\x06GROUND"),
         "same number"},
    };
    for (const auto& [file, reason] : cases) {
        EXPECT_THAT([&] { ReadLevel(file); }, ThrowsMessage<LevelFileError>(HasSubstr(reason)));
    }
}

TEST(LevelFileTest, ListsCannotBeLongerThanTheirArrays) {
    // Change the field _size of the object list. In the file, it is followed by the field _version, and both are 3.
    std::string threeAsBytes = ToBytes(int32_t(3));
    std::string file = ReplaceBytes(ReadFile(kLevelFolder + "arena.bin"), threeAsBytes + threeAsBytes,
                                    ToBytes(int32_t(1'000'000'000)) + threeAsBytes);
    // The count of 1,000,000,000 is limited by the array that the file really contains, so the
    // three objects come back.
    EXPECT_EQ(*ReadLevel(file), CreateArenaLevel());
    file = ReplaceBytes(ReadFile(kLevelFolder + "arena.bin"), threeAsBytes + threeAsBytes,
                        ToBytes(int32_t(-3)) + threeAsBytes);
    // A negative count gives an empty list instead of an error.
    EXPECT_THAT(ReadLevel(file)->PlacedObjects, IsEmpty());
}

TEST(LevelFileTest, IgnoresHarmfulRecords) {
    CustomLevel level = CreateArenaLevel();
    std::vector<std::string> remarks;
    ReadLevel(WriteLevel(level), &remarks);
    EXPECT_THAT(remarks, IsEmpty());

    level.PlacedWeapons.back().HasMirrorObject = true;  // no mirror image follows, because this is the last record
    EXPECT_FALSE(ReadLevel(WriteLevel(level))->PlacedWeapons.back().HasMirrorObject);

    // The mirror image of a record is the one after it, so removing object 1 also takes the image
    // of object 0. Two objects, one weapon and one NPC are dropped, which makes four remarks.
    // Clearing a mirror flag adds none, although two records lose theirs here.
    level.PlacedObjects[1].ObjectID = "../../secrets";
    level.PlacedObjects[2].extendInfo->moveVSpeed = std::numeric_limits<float>::quiet_NaN();
    level.PlacedWeapons[0].weapon_name = "/etc/passwd";
    level.NpcObjects[0].PositionX = std::numeric_limits<float>::infinity();
    level.NpcObjects.push_back({0, 0, "home/..door"});
    auto read = ReadLevel(WriteLevel(level), &remarks);
    EXPECT_THAT(remarks, SizeIs(4));
    ASSERT_THAT(read->PlacedObjects, SizeIs(1));
    EXPECT_FALSE(read->PlacedObjects[0].HasMirrorObject);  // its mirror image was removed
    EXPECT_THAT(read->PlacedWeapons, SizeIs(1));
    EXPECT_THAT(read->NpcObjects, SizeIs(1));
}

TEST(LevelTextTest, BuiltInMapsAreValid) {
    int count = 0;
    // The path is relative, so the tests must be started in the folder that contains "content".
    // The count at the end keeps the test from passing when no map was found.
    for (const auto& file : std::filesystem::directory_iterator("content/maps")) {
        SCOPED_TRACE(file.path());
        CustomLevel level = LevelFromText(ReadFile(file.path()));
        std::vector<std::string> remarks;
        // The level goes from text to the binary format and back, and must come out equal and
        // without remarks.
        EXPECT_EQ(*ReadLevel(ConvertToLevelFile(LevelToText(level)), &remarks), level);
        EXPECT_THAT(remarks, IsEmpty());
        EXPECT_THAT(level.SpawnPoints, SizeIs(4));
        count++;
    }
    EXPECT_GT(count, 0);
}

TEST(LevelTextTest, TextsCanBeginWithALineBreakOrAByteOrderMark) {
    for (const char* text : {"\n{\"Theme\": 1}", "\xEF\xBB\xBF{\"Theme\": 1}"})
        EXPECT_EQ(ReadLevel(ConvertToLevelFile(text))->Theme, 1);
}

TEST(LevelTextTest, ErrorMessagesContainTheLocation) {
    // List positions in messages count from 1, so the second object is PlacedObjects[2]. The
    // largest 64-bit number must be refused and printed with all its digits, not wrapped or
    // rounded.
    struct {
        const char* text;
        const char* message;
    } cases[] = {
        {R"({"PlacedObjects": [{}, {"PositonX": 1}]})",
         R"(level.PlacedObjects[2]: unknown field "PositonX"; the fields are PositionX, )"},
        {R"({"Theme": "wood"})", R"(level.Theme: expected a whole number, not "wood")"},
        {R"({"Theme": 1.5})", "level.Theme: expected a whole number, not 1.5"},
        {R"({"Theme": 18446744073709551615})", "level.Theme: expected a whole number, not 18446744073709551615"},
        {R"({"NpcObjects": {}})", "level.NpcObjects: expected a list, not an object"},
        {R"({"Theme": 1)", "parse error"},
    };
    for (const auto& [text, message] : cases) {
        // The matcher accepts any std::exception, so the cases check the message and not the exact
        // type.
        EXPECT_THAT([&] { LevelFromText(text); }, ThrowsMessage<std::exception>(HasSubstr(message))) << text;
    }
}

}  // namespace
}  // namespace brawl::LevelEditor

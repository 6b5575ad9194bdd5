/*
 * Stores, loads, lists and deletes editor maps in a test folder and checks the files that result.
 * Maps get there through StoreLevel or the base fixture's CreateMapFolder, and come back through
 * the loader or as raw bytes. Failures take two forms that the tests keep apart: storing and
 * deleting throw an exception, while loading returns null and logs an error. The fixture's
 * loggedLines and loggedErrors hold the messages to compare. The last tests copy the built-in maps
 * and use the loader from Lua.
 */
#include "game/editor/files/WorkshopMapsLoader.h"

#include <fstream>

#include "engine/scene/Scene.h"
#include "engine/script/Lua.h"
#include "game/editor/files/LevelEditorHome.h"
#include "game/editor/files/LevelFile.h"
#include "game/editor/files/LevelText.h"
#include "game/editor/files/Utility.h"
#include "tests/editor/MapsTest.h"
#include "tests/editor/SampleLevels.h"

namespace brawl::LevelEditor {
namespace {

namespace fs = std::filesystem;
using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

class WorkshopMapsLoaderTest : public MapsTest {
protected:
    // The loader is a plain member and belongs to no scene object here, so the fixture calls
    // Created() itself before a test uses it.
    WorkshopMapsLoaderTest() { loader.Created(); }

    WorkshopMapsLoader loader;
};

// A folder can be given with or without a slash at its end. "maps/a" gets one added, and "maps/a/"
// doesn't get a second one.
TEST_F(WorkshopMapsLoaderTest, JoinsPathsWithOneSeparator) {
    EXPECT_EQ(Utility::GetBinFilePath("maps/a"), "maps/a/Level.bin");
    EXPECT_EQ(Utility::GetPngFilePath("maps/a/"), "maps/a/ScreenShot.png");
}

TEST_F(WorkshopMapsLoaderTest, StoresAndLoadsAMap) {
    std::string folder = Utility::get_LocalMapsPath() + "castle";
    WorkshopMapsLoader::StoreLevel(folder, CreateArenaLevel());
    auto map = loader.LoadLevelData(folder, "castle");
    ASSERT_TRUE(map);
    EXPECT_EQ(*map->levelData, CreateArenaLevel());
    EXPECT_EQ(map->levelName, "castle");
    EXPECT_FALSE(map->isNew);
    EXPECT_THAT(map->imageData, IsEmpty());
    // StoreLevel refuses a level with 20,000 objects by throwing, so callers must expect storing
    // to fail.
    EXPECT_THROW(WorkshopMapsLoader::StoreLevel(folder, CreateLevelWithObjects(20'000)), std::runtime_error);
    EXPECT_EQ(*WorkshopMapsLoader::LoadLevelBinFile(folder), CreateArenaLevel());  // the old level is still there
    EXPECT_EQ(map->GetLastWriteDateStr(), WorkshopMapsLoader::GetFileWriteDate(folder));
    EXPECT_THAT(map->GetLastWriteDateStr(), testing::MatchesRegex("20[0-9][0-9]-[01][0-9]-[0-3][0-9]"));
    EXPECT_THAT(loggedLines, AllOf(Contains("loadedLevel.MapType=1"), Contains("Loaded Level: " + folder)));

    // Until here the folder had no picture, which gave empty imageData and no error.
    // CreateMapFolder now writes the same folder again, this time with a picture.
    CreateMapFolder("castle", WriteLevel(CreateEmptyLevel()), kPicture);
    EXPECT_EQ(loader.LoadLevelData(folder, "castle")->imageData, kPicture);
}

TEST_F(WorkshopMapsLoaderTest, AFailedSaveKeepsTheOldMapAndCreatesNoFolder) {
    std::string root = Utility::get_LocalMapsPath();
    // The level is refused although a picture comes with it. This must happen before the folder is
    // created, or an empty map would appear among the player's maps.
    EXPECT_THROW(WorkshopMapsLoader::StoreLevel(root + "new", CreateLevelWithObjects(20'000), kPicture),
                 std::runtime_error);
    EXPECT_FALSE(fs::exists(root + "new"));

    CreateMapFolder("castle", WriteLevel(CreateArenaLevel()), "old picture");
    // The folder exists this time. If the picture were written before the level is checked, the
    // old level would end up with a new picture.
    EXPECT_THROW(WorkshopMapsLoader::StoreLevel(root + "castle", CreateLevelWithObjects(20'000), kPicture),
                 std::runtime_error);
    EXPECT_EQ(ReadFile(root + "castle/ScreenShot.png"), "old picture");
    // A directory can't be opened as a file for writing. The level below is valid, so the
    // exception is a system_error from the file system and not the runtime_error for refused
    // levels. The old level survives only if Level.bin isn't replaced before the picture has been
    // written.
    fs::create_directory(root + "castle/.ScreenShot.png.new");  // makes writing the picture fail
    EXPECT_THROW(WorkshopMapsLoader::StoreLevel(root + "castle", CreateEmptyLevel(), kPicture), std::system_error);
    EXPECT_EQ(*WorkshopMapsLoader::LoadLevelBinFile(root + "castle"), CreateArenaLevel());
}

TEST_F(WorkshopMapsLoaderTest, LogsAnErrorIfAMapCannotBeRead) {
    EXPECT_FALSE(WorkshopMapsLoader::LoadLevelBinFile(testFolder / "nowhere"));
    EXPECT_FALSE(WorkshopMapsLoader::LoadLevelBinFile(CreateMapFolder("broken", "no level", kPicture)));
    // A path of 5000 characters is longer than Linux permits, so even the search for the file
    // fails with an error. The loader must return null here too instead of letting an exception
    // out.
    EXPECT_FALSE(WorkshopMapsLoader::LoadLevelBinFile(std::string(5000, 'x')));
    EXPECT_FALSE(loader.LoadLevelInternal(testFolder / "nowhere.bin"));
    // ElementsAre compares the whole list in order, so each of the four calls must log exactly one
    // error.
    EXPECT_THAT(loggedErrors,
                ElementsAre("加载地图失败，没有找到地图路径：" + (testFolder / "nowhere").string(),
                            HasSubstr("An error occured while trying to load workshop maps: "),
                            HasSubstr("加载地图失败"), HasSubstr("WorkshopMapsLoader::LoadLevelInternal exception: ")));
}

TEST_F(WorkshopMapsLoaderTest, IgnoresInvalidPictures) {
    engine::Ref<engine::Sprite> good = WorkshopMapsLoader::LoadLevelPicture(CreateMapFolder("good", "", kPicture));
    ASSERT_TRUE(good);
    EXPECT_EQ(good->get_texture()->get_width(), 64);
    engine::Scene::Destroy(good);
    // This is a valid PNG, but it is refused because of its width of 1281 pixels.
    std::string wide = engine::Picture(1281, 1).EncodePng();
    // The cases are text that is no picture, the first 50 bytes of a real PNG, the wide picture
    // and an empty string. The printed size tells which one failed.
    for (const std::string& picture : {std::string("no picture"), kPicture.substr(0, 50), wide, std::string()})
        EXPECT_FALSE(WorkshopMapsLoader::LoadLevelPicture(CreateMapFolder("bad", "", picture))) << picture.size();
}

TEST_F(WorkshopMapsLoaderTest, FindsDownloadedMapsByNumber) {
    fs::path folder = fs::path(Utility::get_WorkshopMapsPath()) / "42";
    fs::create_directories(folder);
    // The temporary stream is closed at the end of the statement, so the file is complete when the
    // loader reads it. Its name doesn't matter as long as the folder has no Level.bin.
    std::ofstream(folder / "a map") << WriteLevel(CreateEmptyLevel());
    EXPECT_EQ(*loader.GetWorkshopMapOnDisk(42), CreateEmptyLevel());
    // Both files are in the folder now, and Level.bin takes precedence over the other one.
    std::ofstream(folder / "Level.bin") << WriteLevel(CreateArenaLevel());
    EXPECT_EQ(*loader.GetWorkshopMapOnDisk(42), CreateArenaLevel());

    EXPECT_FALSE(loader.GetWorkshopMapOnDisk(43));
    EXPECT_THAT(loggedErrors, ElementsAre("Could NOt Find Map: 43 On Disk, Has it been removed faulty by the user?"));
}

TEST_F(WorkshopMapsLoaderTest, DeletesOnlyMapFolders) {
    std::string castle = CreateMapFolder("castle", "", "");
    CreateMapFolder("tower", "", "");
    std::string root = Utility::get_LocalMapsPath();
    // Each entry consists of the path and the name of a folder, joined by "|".
    EXPECT_THAT(WorkshopMapsLoader::GetDirectories(root),
                UnorderedElementsAre(castle + "|castle", root + "tower|tower"));

    // An empty path is ignored without an exception, unlike the paths below.
    WorkshopMapsLoader::DeleteMapFiles("");
    // None of these paths names a single map. For example, "castle/.." leads back to the root, so
    // deleting it would remove the tower as well. Comparing the text alone wouldn't catch this,
    // because the path starts like that of a real map.
    for (const std::string& path : {root, root + ".", root + "castle/..", root + "../", testFolder.string()}) {
        EXPECT_THROW(WorkshopMapsLoader::DeleteMapFiles(path), std::runtime_error) << path;
        EXPECT_THROW(WorkshopMapsLoader::StoreLevel(path, CreateEmptyLevel()), std::runtime_error) << path;
    }
    EXPECT_THROW(loader.DeleteTempLevel(""), std::runtime_error);
    // This name climbs out of its folder and resolves to CustomLevels itself instead of a level in
    // it.
    EXPECT_THROW(loader.DeleteTempLevel("../CustomLevels/castle/.."), std::runtime_error);
    EXPECT_TRUE(fs::exists(castle));

    WorkshopMapsLoader::DeleteMapFiles(castle);
    EXPECT_FALSE(fs::exists(castle));
    // Deleting a folder that is already gone does nothing, and the other map stays.
    WorkshopMapsLoader::DeleteMapFiles(castle);
    EXPECT_TRUE(fs::exists(root + "tower"));
    loader.DeleteTempLevel("temp");  // doesn't exist, which isn't an error
    EXPECT_THAT(loggedErrors, IsEmpty());
}

TEST_F(WorkshopMapsLoaderTest, CopiesTheBuiltInMapsToThePlayersFolder) {
    engine::TextAsset homeLevel, homePicture, editorLevel, editorPicture;
    homeLevel.Read(LevelToText(CreateArenaLevel()));
    homePicture.Read("home picture");
    editorLevel.Read("editor level");
    editorPicture.Read("editor picture");
    LevelEditorHome home;
    home.bin = &homeLevel;
    home.image = &homePicture;
    home.editBin = &editorLevel;
    home.editImg = &editorPicture;
    // The player already has a map called "home", which SetDefaultHome must overwrite.
    CreateMapFolder("home", "what the player made of it", "");

    home.SetDefaultHome();
    fs::path root = Utility::get_LocalMapsPath();
    // The asset contains the home level as text, but the file must contain the binary form that
    // WriteLevel creates. The editor level is copied unchanged, which shows because "editor level"
    // isn't a level at all.
    EXPECT_EQ(ReadFile(root / "home/Level.bin"), WriteLevel(CreateArenaLevel()));
    EXPECT_EQ(ReadFile(root / "home/ScreenShot.png"), "home picture");
    EXPECT_EQ(ReadFile(root / "editor/Level.bin"), "editor level");
    EXPECT_EQ(ReadFile(root / "editor/ScreenShot.png"), "editor picture");
}

TEST_F(WorkshopMapsLoaderTest, ScriptsCanReadMaps) {
    CreateMapFolder("castle", WriteLevel(CreateArenaLevel()), kPicture);
    engine::Lua lua;
    lua.get_globals().Set("loader", engine::Ref<WorkshopMapsLoader>(&loader));
    // Lua counts from 1, so PlacedObjects[3] is the last of the three objects. A null pointer
    // arrives as nil, both for a missing extendInfo and for a map that can't be loaded. Static
    // methods are called on the class with a dot, and LoadLevelData on the object with a colon.
    // DownLoadNotice must return before it calls its callback; no frame runs afterwards, so the
    // routine is still unfinished.
    lua.Run(R"(
        local folder = game.LevelEditor.Utility.LocalMapsPath .. "castle"
        local level = game.LevelEditor.WorkshopMapsLoader.LoadLevelBinFile(folder)
        assert(#level.PlacedObjects == 3 and level.PlacedObjects[1].ObjectID == "GROUND")
        assert(level.PlacedObjects[1]:GetPosition().z == -7)
        assert(level.PlacedObjects[1].extendInfo == nil and level.PlacedObjects[3].extendInfo.moveHSpeed == 1.5)
        assert(level.SpawnPoints[1].Y == 4)
        assert(loader:LoadLevelData(folder, "castle").levelData.Theme == 3)
        assert(game.LevelEditor.WorkshopMapsLoader.LoadLevelBinFile("nowhere") == nil)

        local called
        local routine = game.HttpClient.DownLoadNotice("nowhere:", function(text) called = text end)
        assert(routine and not routine.done and called == nil)
    )");
}

}  // namespace
}  // namespace brawl::LevelEditor

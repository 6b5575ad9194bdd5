/*
 * Packs a level and a picture into a zip archive and checks that UnpackMap returns both unchanged
 * or refuses the package with a fitting reason. PackMap accepts any content, so the tests also use
 * it to build the invalid packages.
 */
#include "game/editor/files/MapPackage.h"

#include <gmock/gmock.h>

#include "game/editor/files/LevelFile.h"
#include "tests/editor/SampleLevels.h"

namespace brawl::LevelEditor {
namespace {

using testing::HasSubstr;
using testing::ThrowsMessage;

using namespace std::literals;

// The suffix s keeps the zero bytes, at the first of which a plain literal would end. The header
// gives 640 (0x0280) by 360 (0x0168) pixels.
const std::string kPicture = "\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\2\x80\0\0\1\x68 and so on"s;

TEST(MapPackageTest, UnpacksBothFiles) {
    MapPackage map{WriteLevel(CreateArenaLevel()), kPicture};
    MapPackage unpacked = UnpackMap(PackMap(map));
    EXPECT_EQ(unpacked.level, map.level);
    EXPECT_EQ(unpacked.picture, map.picture);
}

TEST(MapPackageTest, ReadsPackagesOfOtherPrograms) {
    // This file was created with the command-line tool zip.
    std::string package = ReadFile(std::string(TEST_DATA_DIR) + "/levels/arena.zip");
    EXPECT_EQ(*ReadLevel(UnpackMap(package).level), CreateArenaLevel());
}

TEST(MapPackageTest, RefusesInvalidPackages) {
    std::string level = WriteLevel(CreateArenaLevel());
    std::string damaged = PackMap({level, kPicture});
    damaged[100] ^= 1;
    // The first 16 bytes of the picture end just before its width, so the added bytes make it 2049
    // by 1 pixels. That is refused for its width, not its area. 20 << 20 is 20,971,520 bytes.
    struct {
        std::string package;
        const char* reason;
    } cases[] = {
        {"", "Map package"},
        {"<html>404</html>", "Not a zip archive"},
        {PackMap({"no level", kPicture}), "isn't a level file"},
        {PackMap({level, "<html>"}), "isn't a PNG picture"},
        {PackMap({level, kPicture.substr(0, 16) + "\0\0\x08\x01\0\0\0\1"s}), "too many pixels"},
        {PackMap({std::string(20 << 20, '\0'), kPicture}), "Level.bin is too large"},
        {PackMap({level, kPicture + std::string(20 << 20, '\0')}), "ScreenShot.png is too large"},
        {damaged, "damaged"},
    };
    for (const auto& [package, reason] : cases) {
        EXPECT_THAT([&] { UnpackMap(package); }, ThrowsMessage<std::exception>(HasSubstr(reason)));
    }
}

}  // namespace
}  // namespace brawl::LevelEditor

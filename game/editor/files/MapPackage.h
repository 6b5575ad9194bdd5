#pragma once

#include <string>
#include <string_view>

namespace brawl::LevelEditor {

/// The two files of a map. Players exchange them in a zip archive with the entries "Level.bin" and "ScreenShot.png".
struct MapPackage {
    std::string level;
    std::string picture;
};

/// Maximum width and height of a map's picture in pixels. The game itself creates pictures of 640 x 360 pixels. The
/// limit saves memory, because a menu can show a hundred maps.
constexpr int kMaxPictureSize = 1280;

std::string PackMap(const MapPackage& map);

/// Unpacks a map, which can come from an unknown player. Throws std::runtime_error if a file is too large, if the level
/// is invalid, or if the picture isn't a PNG file or has too many pixels.
MapPackage UnpackMap(std::string_view archiveBytes);

}  // namespace brawl::LevelEditor

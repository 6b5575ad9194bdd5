#pragma once

#include <string>
#include <string_view>

namespace brawl::LevelEditor {

/// The two files of a map folder as they travel between players: a zip archive with the entries "Level.bin" and
/// "ScreenShot.png".
struct MapPackage {
    std::string level;
    std::string picture;
};

/// Pixels either way. Our own are 640 by 360; a list may hold a hundred.
constexpr int kWidestPicture = 1280;

std::string PackMap(const MapPackage& map);

/// The package may come from anybody. Both files are unpacked up to a fixed size and looked at: the level must read as
/// one, the picture must begin as a PNG of at most `kWidestPicture` does. Throws std::runtime_error otherwise.
MapPackage UnpackMap(std::string_view archive);

}  // namespace brawl::LevelEditor

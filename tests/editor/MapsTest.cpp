#include "tests/editor/MapsTest.h"

#include <fstream>
#include <iterator>

#include "engine/console/Log.h"
#include "engine/render/Picture.h"
#include "engine/scene/Application.h"
#include "game/editor/files/Utility.h"

namespace brawl {

namespace fs = std::filesystem;

namespace {

/// The variable is inside of this function, because the game reads it before this file's global variables are
/// initialized.
fs::path& GetPlayerFolder() {
    static fs::path folder;
    return folder;
}

}  // namespace

// Replaces the engine's function, so that the tests don't change the player's files.
std::string engine::Application::get_persistentPath() { return GetPlayerFolder(); }

const std::string kPicture = engine::Picture(64, 36).EncodePng();

MapsTest::MapsTest() {
    GetPlayerFolder() = testFolder;
    logListener = engine::Log::AddListener([this](engine::LogLevel level, const std::string& text, const std::string&) {
        loggedLines.push_back(text);
        if (level >= engine::LogLevel::Error) loggedErrors.push_back(text);
    });
}

MapsTest::~MapsTest() { engine::Log::RemoveListener(logListener); }

std::string MapsTest::CreateMapFolder(const std::string& mapName, const std::string& levelFile,
                                      const std::string& pictureFile) {
    std::string folder = LevelEditor::Utility::get_LocalMapsPath() + mapName;
    WriteFile(folder + "/Level.bin", levelFile);
    WriteFile(folder + "/ScreenShot.png", pictureFile);
    return folder;
}

std::string MapsTest::ReadFile(const fs::path& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

}  // namespace brawl

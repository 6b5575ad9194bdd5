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

fs::path playerFolder;

}  // namespace

// Replaces the engine's function, so that the tests don't change the player's files.
std::string engine::Application::get_persistentPath() { return playerFolder; }

const std::string kPicture = engine::Picture(64, 36).EncodePng();

MapsTest::MapsTest() {
    playerFolder = files;
    listener = engine::Log::AddListener([this](engine::LogLevel level, const std::string& text, const std::string&) {
        lines.push_back(text);
        if (level >= engine::LogLevel::Error) errors.push_back(text);
    });
}

MapsTest::~MapsTest() { engine::Log::RemoveListener(listener); }

std::string MapsTest::CreateMapFolder(const std::string& name, const std::string& level, const std::string& picture) {
    std::string folder = LevelEditor::Utility::get_LocalMapsPath() + name;
    Write(folder + "/Level.bin", level);
    Write(folder + "/ScreenShot.png", picture);
    return folder;
}

std::string MapsTest::Read(const fs::path& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

}  // namespace brawl

#pragma once

#include <gmock/gmock.h>

#include <vector>

#include "tests/TemporaryFolder.h"

namespace brawl {

/// Gives each test its own folder for the player's files, and collects all logged lines.
class MapsTest : public testing::Test {
protected:
    MapsTest();
    ~MapsTest() override;

    /// Creates a map of the player with these files. Returns the path of the map's folder.
    std::string CreateMapFolder(const std::string& name, const std::string& level, const std::string& picture);
    static std::string Read(const std::filesystem::path& path);

    TemporaryFolder files{"maps"};
    std::vector<std::string> errors;
    std::vector<std::string> lines;  // all logged lines, including errors

private:
    int listener;
};

/// The content of a small PNG file.
extern const std::string kPicture;

}  // namespace brawl

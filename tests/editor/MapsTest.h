#pragma once

#include <gmock/gmock.h>

#include <vector>

#include "tests/TemporaryFolder.h"

namespace brawl {

/// Gives each test its own folder for the player's files, and stores all logged lines.
class MapsTest : public testing::Test {
protected:
    MapsTest();
    ~MapsTest() override;

    /// Creates a map of the player with these files. Returns the path of the map's folder.
    std::string CreateMapFolder(const std::string& mapName, const std::string& levelFile,
                                const std::string& pictureFile);
    static std::string ReadFile(const std::filesystem::path& path);

    TemporaryFolder testFolder{"maps"};
    std::vector<std::string> loggedErrors;
    std::vector<std::string> loggedLines;  // including errors

private:
    int logListener;
};

/// The content of a small PNG file.
extern const std::string kPicture;

}  // namespace brawl

#pragma once

#include <gmock/gmock.h>

#include <vector>

#include "tests/Folder.h"

namespace brawl {

/// A test with the player's files in a folder of its own, and the lines that were logged.
class MapsTest : public testing::Test {
protected:
    MapsTest();
    ~MapsTest() override;

    /// Makes a map folder of this name among the player's maps and returns its path.
    std::string MakeMap(const std::string& name, const std::string& level, const std::string& picture);
    static std::string Read(const std::filesystem::path& path);

    Folder files{"maps"};
    std::vector<std::string> errors;
    std::vector<std::string> lines;  // errors included

private:
    int listener;
};

/// A small PNG.
extern const std::string kPicture;

}  // namespace brawl

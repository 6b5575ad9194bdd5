#pragma once
#include <string>

#include "engine/types/Script.h"

namespace brawl {

/// The folders of the program, for scripts. All paths except `dataPath` end with "/".
class SCRIPT HotLoadPath {
public:
    SCRIPT static const std::string dataPath;
    SCRIPT static const std::string streamingAssetsPath;
    SCRIPT static const std::string PlatformKey;
    SCRIPT static const std::string WritePath;
    SCRIPT static const std::string LocalBasePath;
    SCRIPT static const std::string LocalDataPath;
    SCRIPT static const std::string LocalTempPath;

    /// Writes the paths to the log, which helps to find files on a player's computer.
    static void LogPaths();
};

}  // namespace brawl

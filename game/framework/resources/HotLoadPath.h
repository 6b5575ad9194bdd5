#pragma once
#include <string>

#include "engine/types/Script.h"

namespace brawl {

/// The program's folders, as scripts know them. All but the first end in "/".
class SCRIPT HotLoadPath {
public:
    SCRIPT static const std::string dataPath;
    SCRIPT static const std::string streamingAssetsPath;
    SCRIPT static const std::string PlatformKey;
    SCRIPT static const std::string WritePath;
    SCRIPT static const std::string LocalBasePath;
    SCRIPT static const std::string LocalDataPath;
    SCRIPT static const std::string LocalTempPath;

    /// Writes them into the log, for those who look for files on a player's machine.
    static void Tell();
};

}  // namespace brawl

#include "game/framework/resources/HotLoadPath.h"

#include "engine/console/Log.h"
#include "engine/scene/Application.h"

namespace brawl {

using engine::Application;

const std::string HotLoadPath::dataPath = Application::get_dataPath();
const std::string HotLoadPath::streamingAssetsPath = Application::get_dataPath() + "/content/";
const std::string HotLoadPath::PlatformKey = "Android";  // for scripts: the name of this platform's folder on a server
const std::string HotLoadPath::WritePath = Application::get_persistentPath() + "/";
const std::string HotLoadPath::LocalBasePath = WritePath;
const std::string HotLoadPath::LocalDataPath = LocalBasePath + "Data/";
const std::string HotLoadPath::LocalTempPath = Application::get_cachePath() + "/";

void HotLoadPath::LogPaths() {
    engine::Log::Info("streamingAssetsPath:{}", streamingAssetsPath);
    engine::Log::Info("LocalBasePath:{}", LocalBasePath);
    engine::Log::Info("LocalDataPath:{}", LocalDataPath);
    engine::Log::Info("LocalTempPath:{}", LocalTempPath);
}

}  // namespace brawl

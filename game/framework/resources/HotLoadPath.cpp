#include "game/framework/resources/HotLoadPath.h"

#include "engine/scene/Application.h"
#include "game/hotpatch/module/DLog.h"

namespace brawl {

using engine::Application;
using HotPatch::DLog;

const std::string HotLoadPath::dataPath = Application::get_dataPath();
const std::string HotLoadPath::streamingAssetsPath = Application::get_dataPath() + "/content/";
const std::string HotLoadPath::PlatformKey = "Android";  // for scripts: the name of this platform's folder on a server
const std::string HotLoadPath::WritePath = Application::get_persistentPath() + "/";
const std::string HotLoadPath::LocalBasePath = WritePath;
const std::string HotLoadPath::LocalDataPath = LocalBasePath + "Data/";
const std::string HotLoadPath::LocalTempPath = Application::get_cachePath() + "/";

void HotLoadPath::LogPaths() {
    DLog::LogFormat("streamingAssetsPath:{0}", {streamingAssetsPath});
    DLog::LogFormat("LocalBasePath:{0}", {LocalBasePath});
    DLog::LogFormat("LocalDataPath:{0}", {LocalDataPath});
    DLog::LogFormat("LocalTempPath:{0}", {LocalTempPath});
}

}  // namespace brawl

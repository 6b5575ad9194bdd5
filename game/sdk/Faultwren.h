#pragma once
#include <string>
#include <vector>

#include "engine/console/Log.h"
#include "game/sdk/JavaClass.h"

namespace brawl::Tovakit::Ventrel3d {

/// Sends information to the publisher's service for crash reports.
class Faultwren {
public:
    static void setProjectInfo(const std::string& projectID, const std::string& appKey);
    static void setVersion(const std::string& engineVersion, const std::string& resVersion);
    static void setUserInfo(const std::string& server_name, const std::string& uid, const std::string& username);
    static std::string postScriptDump(const std::string& title, const std::string& content);
    static std::string postV3d(const std::string& title, const std::string& content);
    static std::string postMessage(const std::string& title, const std::string& msg);
    static std::string postUserInfo(const std::string& account, const std::string& uid, const std::string& user_name,
                                    const std::string& server_name);
    static std::string postUserInfo(const std::string& uid, const std::string& user_name,
                                    const std::string& server_name);
    static void start();
    /// Starts to report all errors that appear in the log.
    static void startWren4CS();

    static void callSdkApiReturnVoid(const std::string& apiName, const std::vector<JavaValue>& args);
    static std::string callSdkApiReturnString(const std::string& apiName, const std::vector<JavaValue>& args);
};

/// Reports the errors in the log. The same error is reported only once. New errors are ignored while a report is being
/// sent, because they could cause an endless loop.
class Wren4CS {
public:
    static void start();
    static void stop();
    static void HandleLog(engine::LogLevel type, const std::string& logString, const std::string& stackTrace);

private:
    static int listener;
};

}  // namespace brawl::Tovakit::Ventrel3d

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
    static void setVersion(const std::string& engineVersion, const std::string& contentVersion);
    static void setUserInfo(const std::string& serverName, const std::string& userId, const std::string& userName);
    static std::string postScriptDump(const std::string& title, const std::string& content);
    static std::string postV3d(const std::string& title, const std::string& content);
    static std::string postMessage(const std::string& title, const std::string& message);
    static std::string postUserInfo(const std::string& account, const std::string& userId, const std::string& userName,
                                    const std::string& serverName);
    static std::string postUserInfo(const std::string& userId, const std::string& userName,
                                    const std::string& serverName);
    static void start();
    /// Starts to report the errors that appear in the log, see Wren4CS.
    static void startWren4CS();

    static void callSdkApiReturnVoid(const std::string& methodName, const std::vector<JavaValue>& arguments);
    static std::string callSdkApiReturnString(const std::string& methodName, const std::vector<JavaValue>& arguments);
};

/// Reports the errors in the log: at most 20 in one run of the game, and each only once. New errors are ignored while a
/// report is being sent, because they could cause an endless loop.
class Wren4CS {
public:
    static void start();
    static void stop();
    static void HandleLog(engine::LogLevel type, const std::string& message, const std::string& stackTrace);

private:
    static int listener;
};

}  // namespace brawl::Tovakit::Ventrel3d

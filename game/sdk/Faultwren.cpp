#include "game/sdk/Faultwren.h"

#include <set>

namespace brawl::Tovakit::Ventrel3d {

using engine::Log;
using engine::LogLevel;

static constexpr const char* kClass = "com.tessaly.faultwren.Faultwren4V3D";

void Faultwren::callSdkApiReturnVoid(const std::string& methodName, const std::vector<JavaValue>& arguments) {
    JavaClass(kClass).Call(methodName, arguments);
}

std::string Faultwren::callSdkApiReturnString(const std::string& methodName, const std::vector<JavaValue>& arguments) {
    return std::get<std::string>(JavaClass(kClass).Call(methodName, arguments));
}

void Faultwren::setProjectInfo(const std::string& projectID, const std::string& appKey) {
    callSdkApiReturnVoid("setProjectInfo", {projectID, appKey});
}

void Faultwren::setVersion(const std::string& engineVersion, const std::string& contentVersion) {
    callSdkApiReturnVoid("setVersion", {engineVersion, contentVersion});
}

void Faultwren::setUserInfo(const std::string& serverName, const std::string& userId, const std::string& userName) {
    callSdkApiReturnVoid("setUserInfo", {serverName, userId, userName});
}

std::string Faultwren::postScriptDump(const std::string& title, const std::string& content) {
    return callSdkApiReturnString("postScriptDump", {title, content});
}

std::string Faultwren::postV3d(const std::string& title, const std::string& content) {
    return callSdkApiReturnString("postV3d", {title, content});
}

std::string Faultwren::postMessage(const std::string& title, const std::string& message) {
    return callSdkApiReturnString("postMessage", {title, message});
}

std::string Faultwren::postUserInfo(const std::string& account, const std::string& userId, const std::string& userName,
                                    const std::string& serverName) {
    return callSdkApiReturnString("postUserInfo", {account, userId, userName, serverName});
}

std::string Faultwren::postUserInfo(const std::string& userId, const std::string& userName,
                                    const std::string& serverName) {
    return callSdkApiReturnString("postUserInfo", {userId, userName, serverName});
}

void Faultwren::start() {}
void Faultwren::startWren4CS() { Wren4CS::start(); }

int Wren4CS::listener = 0;

void Wren4CS::start() {
    if (listener != 0) return;
    listener = Log::AddListener(
        [](LogLevel type, const std::string& text, const std::string& stack) { HandleLog(type, text, stack); });
}

void Wren4CS::stop() {
    Log::RemoveListener(listener);
    listener = 0;
}

void Wren4CS::HandleLog(LogLevel type, const std::string& message, const std::string& stackTrace) {
    static constexpr size_t kMaxReports = 20;  // maximum number of reports in one run of the game
    static std::set<std::string> reported;
    static bool isReporting = false;
    if (type == LogLevel::Info || type == LogLevel::Warning || isReporting) return;
    if (reported.size() >= kMaxReports || !reported.insert(message).second) return;
    isReporting = true;
    try {
        Faultwren::postScriptDump(message.substr(0, message.find('\n')), message + "\n" + stackTrace);
    } catch (const std::exception& error) {
        Log::Warning("Can't write an error report: {}", error.what());
    }
    isReporting = false;
}

}  // namespace brawl::Tovakit::Ventrel3d

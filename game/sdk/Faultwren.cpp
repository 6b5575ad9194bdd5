#include "game/sdk/Faultwren.h"

#include <set>

namespace brawl::Tovakit::Ventrel3d {

using engine::Log;
using engine::LogLevel;

static constexpr const char* kClass = "com.tessaly.faultwren.Faultwren4V3D";

void Faultwren::callSdkApiReturnVoid(const std::string& apiName, const std::vector<JavaValue>& args) {
    JavaClass(kClass).Call(apiName, args);
}

std::string Faultwren::callSdkApiReturnString(const std::string& apiName, const std::vector<JavaValue>& args) {
    return std::get<std::string>(JavaClass(kClass).Call(apiName, args));
}

void Faultwren::setProjectInfo(const std::string& projectID, const std::string& appKey) {
    callSdkApiReturnVoid("setProjectInfo", {projectID, appKey});
}

void Faultwren::setVersion(const std::string& engineVersion, const std::string& resVersion) {
    callSdkApiReturnVoid("setVersion", {engineVersion, resVersion});
}

void Faultwren::setUserInfo(const std::string& server_name, const std::string& uid, const std::string& username) {
    callSdkApiReturnVoid("setUserInfo", {server_name, uid, username});
}

std::string Faultwren::postScriptDump(const std::string& title, const std::string& content) {
    return callSdkApiReturnString("postScriptDump", {title, content});
}

std::string Faultwren::postV3d(const std::string& title, const std::string& content) {
    return callSdkApiReturnString("postV3d", {title, content});
}

std::string Faultwren::postMessage(const std::string& title, const std::string& msg) {
    return callSdkApiReturnString("postMessage", {title, msg});
}

std::string Faultwren::postUserInfo(const std::string& account, const std::string& uid, const std::string& user_name,
                                    const std::string& server_name) {
    return callSdkApiReturnString("postUserInfo", {account, uid, user_name, server_name});
}

std::string Faultwren::postUserInfo(const std::string& uid, const std::string& user_name,
                                    const std::string& server_name) {
    return callSdkApiReturnString("postUserInfo", {uid, user_name, server_name});
}

void Faultwren::start() {}
void Faultwren::startWren4CS() { Wren4CS::start(); }

int Wren4CS::listener = 0;

void Wren4CS::start() {
    if (listener != 0) return;
    listener = Log::Listen(
        [](LogLevel type, const std::string& text, const std::string& stack) { HandleLog(type, text, stack); });
}

void Wren4CS::stop() {
    Log::Unlisten(listener);
    listener = 0;
}

void Wren4CS::HandleLog(LogLevel type, const std::string& logString, const std::string& stackTrace) {
    static constexpr size_t kMost = 20;  // maximum number of reports in one run of the game
    static std::set<std::string> reported;
    static bool isReporting = false;
    if (type == LogLevel::Info || type == LogLevel::Warning || isReporting) return;
    if (reported.size() >= kMost || !reported.insert(logString).second) return;
    isReporting = true;
    try {
        Faultwren::postScriptDump(logString.substr(0, logString.find('\n')), logString + "\n" + stackTrace);
    } catch (const std::exception& problem) {
        Log::Warning("an error could not be reported: {}", problem.what());
    }
    isReporting = false;
}

}  // namespace brawl::Tovakit::Ventrel3d

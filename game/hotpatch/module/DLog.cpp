#include "game/hotpatch/module/DLog.h"

#include "engine/console/Log.h"
#include "game/framework/boot/Log.h"

namespace brawl::HotPatch {

using engine::LogLevel;

ILog::~ILog() = default;

void VentrelLog::Log(const std::string& obj) { engine::Log::Write(LogLevel::Info, obj); }
void VentrelLog::LogFormat(const std::string& format, const std::vector<std::string>& objs) {
    engine::Log::Write(LogLevel::Info, Format(format, objs));
}
void VentrelLog::LogWarningFormat(const std::string& format, const std::vector<std::string>& objs) {
    engine::Log::Write(LogLevel::Warning, Format(format, objs));
}
void VentrelLog::LogError(const std::string& obj) { engine::Log::Write(LogLevel::Error, obj); }
void VentrelLog::LogErrorFormat(const std::string& format, const std::vector<std::string>& objs) {
    engine::Log::Write(LogLevel::Error, Format(format, objs));
}
void VentrelLog::LogException(const std::exception& ex) { engine::Log::Write(LogLevel::Exception, ex.what()); }

std::shared_ptr<ILog> DLog::current = std::make_shared<VentrelLog>();

void DLog::Set(std::shared_ptr<ILog> log) { current = std::move(log); }

void DLog::Log(const std::string& obj) {
    if (current) current->Log(obj);
}
void DLog::LogFormat(const std::string& format, const std::vector<std::string>& objs) {
    if (current) current->LogFormat(format, objs);
}
void DLog::LogWarningFormat(const std::string& format, const std::vector<std::string>& objs) {
    if (current) current->LogWarningFormat(format, objs);
}
void DLog::LogError(const std::string& obj) {
    if (current) current->LogError(obj);
}
void DLog::LogErrorFormat(const std::string& format, const std::vector<std::string>& objs) {
    if (current) current->LogErrorFormat(format, objs);
}
void DLog::LogException(const std::exception& ex) {
    if (current) current->LogException(ex);
}

}  // namespace brawl::HotPatch

#pragma once
#include <memory>
#include <string>
#include <vector>

namespace brawl::HotPatch {

/// Receives the log messages of the patch system. Formats refer to their arguments by number, for example "{0} of {1}".
class ILog {
public:
    virtual ~ILog();
    virtual void Log(const std::string& obj) = 0;
    virtual void LogFormat(const std::string& format, const std::vector<std::string>& objs) = 0;
    virtual void LogWarningFormat(const std::string& format, const std::vector<std::string>& objs) = 0;
    virtual void LogError(const std::string& obj) = 0;
    virtual void LogErrorFormat(const std::string& format, const std::vector<std::string>& objs) = 0;
    virtual void LogException(const std::exception& ex) = 0;
};

/// Writes the messages to the engine's log.
class VentrelLog : public ILog {
public:
    void Log(const std::string& obj) override;
    void LogFormat(const std::string& format, const std::vector<std::string>& objs) override;
    void LogWarningFormat(const std::string& format, const std::vector<std::string>& objs) override;
    void LogError(const std::string& obj) override;
    void LogErrorFormat(const std::string& format, const std::vector<std::string>& objs) override;
    void LogException(const std::exception& ex) override;
};

/// The log of the patch system. Patches can write to it, too.
class DLog {
public:
    /// Sets the destination of the messages. Null disables the log.
    static void Set(std::shared_ptr<ILog> log);

    static void Log(const std::string& obj);
    static void LogFormat(const std::string& format, const std::vector<std::string>& objs);
    static void LogWarningFormat(const std::string& format, const std::vector<std::string>& objs);
    static void LogError(const std::string& obj);
    static void LogErrorFormat(const std::string& format, const std::vector<std::string>& objs);
    static void LogException(const std::exception& ex);

private:
    static std::shared_ptr<ILog> current;
};

}  // namespace brawl::HotPatch

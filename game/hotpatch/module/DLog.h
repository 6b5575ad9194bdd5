#pragma once
#include <memory>
#include <string>
#include <vector>

namespace brawl::HotPatch {

/// Where the patch system's own messages go. Formats name their arguments by number: "{0} of {1}".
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

/// The engine's log.
class VentrelLog : public ILog {
public:
    void Log(const std::string& obj) override;
    void LogFormat(const std::string& format, const std::vector<std::string>& objs) override;
    void LogWarningFormat(const std::string& format, const std::vector<std::string>& objs) override;
    void LogError(const std::string& obj) override;
    void LogErrorFormat(const std::string& format, const std::vector<std::string>& objs) override;
    void LogException(const std::exception& ex) override;
};

/// The log of loader, binder and patches.
class DLog {
public:
    /// Null silences it.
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

#pragma once
#include <any>
#include <memory>
#include <string>

#include "engine/web/WebTransfer.h"
#include "game/Engine.h"

namespace brawl {

struct DownloadAgentHelperUpdateEventArgs {
    int Length = 0;     ///< bytes received so far
    std::string bytes;  ///< those that came since the last time
};
struct DownloadAgentHelperCompleteEventArgs {
    int Length = 0;
    std::string bytes;  ///< the rest
};
struct DownloadAgentHelperErrorEventArgs {
    std::string ErrorMessage;
};

/// Carries out one download at a time for the download manager, and tells it once per frame how that goes. A position
/// is the number of the first byte wanted; what comes begins there, whether or not the server can send parts.
class DownloadAgentHelperBase : public Component {
public:
    CallbackList<DownloadAgentHelperUpdateEventArgs> DownloadAgentHelperUpdate;
    CallbackList<DownloadAgentHelperCompleteEventArgs> DownloadAgentHelperComplete;
    CallbackList<DownloadAgentHelperErrorEventArgs> DownloadAgentHelperError;

    virtual void Download(const std::string& uri, std::any userData) = 0;
    virtual void Download(const std::string& uri, int from, std::any userData) = 0;
    virtual void Download(const std::string& uri, int from, int to, std::any userData) = 0;
    virtual void Reset() = 0;
};

namespace GameRuntime {

/// Any answer but the wanted bytes is an error: a page that says "not found" must never be taken for a file.
class DefaultDownloadAgentHelper : public DownloadAgentHelperBase {
public:
    void Download(const std::string& uri, std::any userData) override;
    void Download(const std::string& uri, int from, std::any userData) override;
    void Download(const std::string& uri, int from, int to, std::any userData) override;
    void Reset() override;
    void Update() override;
    void Destroyed() override;

private:
    void Begin(const std::string& uri, int from, std::string range);
    void Receive(std::string_view data);

    std::shared_ptr<engine::WebTransfer> request;
    std::string received;  // since the last report
    int skip = 0;          // bytes before the wanted ones that the server will send all the same
    int last_downloaded_size_ = 0;
};

/// The same under the name by which the download component asks for it.
class VentrelWebRequestDownloadAgentHelper : public DefaultDownloadAgentHelper {};

}  // namespace GameRuntime
}  // namespace brawl

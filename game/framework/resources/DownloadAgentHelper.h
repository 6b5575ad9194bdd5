#pragma once
#include <any>
#include <memory>
#include <string>

#include "engine/web/WebTransfer.h"
#include "game/Engine.h"

namespace brawl {

struct DownloadAgentHelperUpdateEventArgs {
    int Length = 0;     ///< number of bytes received so far
    std::string bytes;  ///< bytes received since the last event
};
struct DownloadAgentHelperCompleteEventArgs {
    int Length = 0;
    std::string bytes;  ///< the remaining bytes
};
struct DownloadAgentHelperErrorEventArgs {
    std::string ErrorMessage;
    int httpStatus = 0;  ///< for example 404; 0 if the server hasn't answered
};

/// Downloads one file at a time for the download manager, and reports the progress once per frame. A download can begin
/// at any byte of the file, even if the server can only send whole files.
class DownloadAgentHelperBase : public Component {
public:
    CallbackList<DownloadAgentHelperUpdateEventArgs> DownloadAgentHelperUpdate;
    CallbackList<DownloadAgentHelperCompleteEventArgs> DownloadAgentHelperComplete;
    CallbackList<DownloadAgentHelperErrorEventArgs> DownloadAgentHelperError;

    virtual void Download(const std::string& uri, std::any userData) = 0;
    virtual void Download(const std::string& uri, int firstByte, std::any userData) = 0;
    virtual void Download(const std::string& uri, int firstByte, int lastByte, std::any userData) = 0;
    virtual void Reset() = 0;
};

namespace GameRuntime {

/// Downloads files over HTTP. Answers such as "404 Not Found" are treated as errors, so that an error page can't be
/// stored as the requested file.
class DefaultDownloadAgentHelper : public DownloadAgentHelperBase {
public:
    void Download(const std::string& uri, std::any userData) override;
    void Download(const std::string& uri, int firstByte, std::any userData) override;
    void Download(const std::string& uri, int firstByte, int lastByte, std::any userData) override;
    void Reset() override;
    void Update() override;
    void Destroyed() override;

private:
    void StartDownload(const std::string& uri, int firstByte, std::string byteRange);
    void ReceiveBytes(std::string_view data);

    std::shared_ptr<engine::WebTransfer> request;
    std::string received;  // bytes received since the last event
    int bytesToSkip = 0;   // unwanted bytes at the beginning, if the server ignores the requested range
    int last_downloaded_size_ = 0;
};

/// The same class under another name, which the download component uses.
class VentrelWebRequestDownloadAgentHelper : public DefaultDownloadAgentHelper {};

}  // namespace GameRuntime
}  // namespace brawl

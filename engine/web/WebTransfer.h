#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/web/WebRequest.h"

namespace brawl::engine {

/// A request that is being sent, and the answer of the server. It makes progress when its WebClient is updated.
///
/// `Error` is only set if there was no complete answer, for example because the connection failed. `Status` is the
/// status code of the answer. A page with status 404 is a complete answer, so it has a body and no error. `Succeeded`
/// checks both.
class WebTransfer {
public:
    using Callback = std::function<void(WebTransfer&)>;

    ~WebTransfer();
    WebTransfer(const WebTransfer&) = delete;
    WebTransfer& operator=(const WebTransfer&) = delete;

    const WebRequest& Request() const;

    bool IsDone() const;
    bool Succeeded() const;  // whether the transfer is complete, without an error, and with a status from 200 to 299

    const std::string& Error() const;       // why the transfer failed; empty if it hasn't failed
    bool HasUnexpectedCertificate() const;  // whether the server's certificate isn't the expected one
    int Status() const;                     // HTTP status code; 0 if there is no answer yet
    const std::string& StatusLine() const;  // "HTTP/1.1 200 OK"
    // A header of the answer; upper and lower case are equal; empty if there is none.
    std::string_view Header(std::string_view name) const;
    const std::string& Body() const;  // empty if the request has an `onData` callback
    std::string TakeBody();

    uint64_t BytesReceived() const;  // received bytes of the body so far
    uint64_t BytesExpected() const;  // 0 if the server hasn't sent the size
    uint64_t BytesSent() const;

    /// Ends the transfer immediately. Its callback isn't called.
    void Cancel();

private:
    friend class WebClient;
    struct Connection;

    WebTransfer(WebRequest request, Callback onDone);
    void SetUpCurl();
    bool TryReceiveData(std::string_view data);
    void ReceiveHeader(std::string_view line);
    void Finish(int curlResult);
    void Fail(std::string reason);

    WebRequest request;
    Callback onDone;
    std::unique_ptr<Connection> connection;
    bool done = false;
    std::string error;
    bool hasUnexpectedCertificate = false;
    int status = 0;
    std::string statusLine;
    std::vector<std::pair<std::string, std::string>> headers;
    std::string body;
    uint64_t bytesReceived = 0;
};

}  // namespace brawl::engine

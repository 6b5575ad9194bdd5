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

/// One request on its way, and its answer. It advances while its WebClient is updated.
///
/// "No answer" and "an answer we don't like" are different things: Error() tells of a transfer that failed (no
/// connection, time-out, cut in the middle), Status() is what the server said. A page of status 404 is a complete
/// answer with a body and without an error; Succeeded() is the short question for both.
class WebTransfer {
public:
    using Callback = std::function<void(WebTransfer&)>;

    ~WebTransfer();
    WebTransfer(const WebTransfer&) = delete;
    WebTransfer& operator=(const WebTransfer&) = delete;

    const WebRequest& Request() const;

    bool IsDone() const;
    bool Succeeded() const;  // done, without an error, and with a status from 200 to 299

    const std::string& Error() const;                      // why the transfer failed; empty when the server answered
    bool MetSomebodyElse() const;                          // who answered can't prove to be the one whom we know
    int Status() const;                                    // 0 while there is none
    const std::string& StatusLine() const;                 // "HTTP/1.1 200 OK"
    std::string_view Header(std::string_view name) const;  // of the answer, any case; empty when missing
    const std::string& Body() const;                       // empty when the request has its own onData
    std::string TakeBody();

    uint64_t BytesReceived() const;  // of the body, so far
    uint64_t BytesExpected() const;  // 0 when the server didn't say
    uint64_t BytesSent() const;

    /// Ends the transfer at once; its callback isn't called.
    void Cancel();

private:
    friend class WebClient;
    struct Connection;

    WebTransfer(WebRequest request, Callback onDone);
    void Prepare();
    bool ReceiveData(std::string_view data);
    void ReceiveHeader(std::string_view line);
    void Finish(int curlResult);
    void Fail(std::string error);

    WebRequest request;
    Callback onDone;
    std::unique_ptr<Connection> connection;
    bool done = false;
    std::string error;
    bool metSomebodyElse = false;
    int status = 0;
    std::string statusLine;
    std::vector<std::pair<std::string, std::string>> headers;
    std::string body;
    uint64_t bytesReceived = 0;
};

}  // namespace brawl::engine

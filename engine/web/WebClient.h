#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/web/WebTransfer.h"

namespace brawl::engine {

/// Sends HTTP requests without blocking the game. All callbacks run in `Update`, on the thread that calls it.
///
///     client.Start({.url = "https://example.org/map"}, [](WebTransfer& answer) {
///         if (answer.Succeeded()) Use(answer.Body());
///     });
///     ...
///     client.Update();  // once per frame; this calls the callbacks
///
/// Server certificates are checked unless a request turns this off. Requests with an "Authorization" or "Cookie" header
/// are only sent over an encrypted connection or to this computer. If the server redirects to another host, these
/// headers aren't sent there.
class WebClient {
public:
    WebClient();
    ~WebClient();  // cancels running transfers without calling their callbacks
    WebClient(const WebClient&) = delete;
    WebClient& operator=(const WebClient&) = delete;

    /// Accepts only this certificate (PEM) for the host from now on, without asking a certificate authority.
    static void AcceptOnlyCertificate(const std::string& host, const std::string& certificate);

    /// Returns the client that the game updates once per frame.
    static WebClient& Shared();

    /// Starts a request. "onDone" is called when it is complete. If the request is invalid, the callback is also
    /// called, in the next `Update`.
    std::shared_ptr<WebTransfer> Start(WebRequest request, WebTransfer::Callback onDone = {});

    void Update();

private:
    void RunCallbacksOfFinishedTransfers();

    void* multi;
    std::vector<std::shared_ptr<WebTransfer>> transfers;
};

}  // namespace brawl::engine

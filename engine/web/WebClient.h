#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/web/WebTransfer.h"

namespace brawl::engine {

/// Talks to web servers without ever blocking a frame or using a thread of its own.
///
///     client.Start({.url = "https://example.org/map"}, [](WebTransfer& answer) {
///         if (answer.Succeeded()) Use(answer.Body());
///     });
///     ...
///     client.Update();  // once per frame; callbacks run in here
///
/// Certificates are checked, unless a request says that it meets a stranger. One with an "Authorization" or "Cookie"
/// header is refused unless it is encrypted or stays on this machine, and those headers are not passed on to another
/// host by a redirect.
class WebClient {
public:
    WebClient();
    ~WebClient();  // running transfers end without a callback
    WebClient(const WebClient&) = delete;
    WebClient& operator=(const WebClient&) = delete;

    /// From now on, this host is whoever owns the certificate (PEM), and nobody else: no authority is asked.
    static void Know(const std::string& host, const std::string& certificate);

    /// The client that the program updates once per frame.
    static WebClient& Shared();

    /// A request that can't even start also reports through the callback, in the next Update.
    std::shared_ptr<WebTransfer> Start(WebRequest request, WebTransfer::Callback onDone = {});

    void Update();

private:
    void FinishTransfers();

    void* multi;
    std::vector<std::shared_ptr<WebTransfer>> transfers;
};

}  // namespace brawl::engine

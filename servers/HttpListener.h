#pragma once

#include <httplib.h>

#include <atomic>
#include <memory>
#include <string>
#include <thread>

namespace brawl {

/// An HTTP server on one port. Add the request handlers to `server` before calling `Open`.
class HttpListener {
public:
    /// If `certificate` isn't empty, the server accepts only HTTPS. `certificate` is the path of a PEM file that
    /// contains a certificate and its private key.
    explicit HttpListener(const std::string& certificate = "");
    ~HttpListener();
    HttpListener(const HttpListener&) = delete;
    HttpListener& operator=(const HttpListener&) = delete;

    /// Starts to accept connections. Port 0 selects a free port. Throws std::runtime_error if the server can't listen
    /// on this address, for example because another program uses the port.
    void Open(const std::string& address, int wantedPort);
    int Port() const;

    const std::unique_ptr<httplib::Server> server;

private:
    void AcceptConnections(const std::stop_token& stop);

    int port = 0;
    int listener = -1;
    std::atomic<bool> isFinished = false;  // set by the thread when all requests are finished
    std::jthread thread;
};

}  // namespace brawl

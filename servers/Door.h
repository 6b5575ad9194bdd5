#pragma once

#include <httplib.h>

#include <atomic>
#include <memory>
#include <string>
#include <thread>

namespace brawl {

/// One way into a small web server: a port, and who answers there. What the server does is said before it opens.
class Door {
public:
    /// With a certificate everything goes encrypted: a PEM file that holds its key as well.
    explicit Door(const std::string& certificate = "");
    ~Door();
    Door(const Door&) = delete;
    Door& operator=(const Door&) = delete;

    /// Port 0 takes a free one. Throws when it is taken.
    void Open(const std::string& address, int port);
    int Port() const;

    const std::unique_ptr<httplib::Server> server;

private:
    void Welcome(const std::stop_token& closed);

    int port = 0;
    int listener = -1;
    std::atomic<bool> isEmpty = false;  // everybody has left
    std::jthread thread;
};

}  // namespace brawl

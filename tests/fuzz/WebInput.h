/*
 * Feeds a fixed run of bytes to an httplib server as if they came from a network connection, and
 * collects the reply in memory. Ask wraps the bytes in a WebInput, passes this stream to the
 * server's own request processing and returns the answer that has gathered there.
 */
#pragma once
#include <httplib.h>

#include <algorithm>
#include <string>
#include <string_view>

namespace brawl {

/// What a web server reads of one connection, and what it answers.
class WebInput : public httplib::Stream {
public:
    explicit WebInput(std::string_view bytes) : rest(bytes) {}

    bool is_readable() const override { return true; }
    bool is_writable() const override { return true; }
    // The size is cut to what is left, so that a read at the end returns 0, as on a closed
    // connection.
    ssize_t read(char* to, size_t size) override {
        size = rest.copy(to, size);
        rest.remove_prefix(size);
        return static_cast<ssize_t>(size);
    }
    ssize_t write(const char* from, size_t size) override {
        answer.append(from, size);
        return static_cast<ssize_t>(size);
    }
    void get_remote_ip_and_port(std::string& ip, int& port) const override { ip = "10.0.0.2", port = 1; }
    void get_local_ip_and_port(std::string& ip, int& port) const override { ip = "10.0.0.1", port = 2; }
    socket_t socket() const override { return 0; }

    std::string answer;

private:
    // A view only: the caller's bytes must outlive this object.
    std::string_view rest;
};

/// Somebody who asks each server as the network would.
class WebAsker : public httplib::Server {
public:
    // process_request is protected. Naming it through this derived class makes it accessible, and
    // the resulting pointer works with every Server.
    static std::string Ask(httplib::Server& server, std::string_view bytes,
                           const std::function<void(httplib::Request&)>& prepare) {
        WebInput input(bytes);
        bool closed = false;
        (server.*&WebAsker::process_request)(input, true, closed, prepare);
        return input.answer;
    }
};

}  // namespace brawl

#include "servers/Door.h"

#include <stdexcept>

#include "servers/Places.h"

namespace brawl {

namespace {

class Clients : public httplib::TaskQueue {
public:
    auto enqueue(std::function<void()> serve) -> decltype(TaskQueue::enqueue(serve)) override {  // bool, or still void
        ShareOutPlaces({});  // whoever has a question asks it at once
        return threads.enqueue(std::move(serve));
    }
    void shutdown() override { threads.shutdown(); }

private:
    httplib::ThreadPool threads{256};  // so many clients at once; some of them say nothing
};

std::unique_ptr<httplib::Server> Make(const std::string& certificate) {
    if (certificate.empty()) return std::make_unique<httplib::Server>();
    return std::make_unique<httplib::SSLServer>(certificate.c_str(), certificate.c_str());
}

}  // namespace

Door::Door(const std::string& certificate) : server(Make(certificate)) {
    if (!server->is_valid()) throw std::runtime_error(certificate + " is no certificate with its key");
    server->set_keep_alive_max_count(1);  // who has been answered makes room, and stopping waits for nobody
    server->new_task_queue = [] { return new Clients; };
    // By itself, the library lets a second server share the port, and each gets half of the requests.
    server->set_socket_options([](socket_t socket) {
        const int yes = 1;
        setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    });
}

Door::~Door() {
    if (!thread.joinable()) return;
    server->stop();
    thread.join();
}

void Door::Open(const std::string& address, int wanted) {
    port = wanted == 0 ? server->bind_to_any_port(address) : server->bind_to_port(address, wanted) ? wanted : -1;
    if (port < 0) throw std::runtime_error("port " + std::to_string(wanted) + " is taken");
    thread = std::thread([this] { server->listen_after_bind(); });
    while (!server->is_running()) std::this_thread::yield();  // or it couldn't be stopped
}

int Door::Port() const { return port; }

}  // namespace brawl

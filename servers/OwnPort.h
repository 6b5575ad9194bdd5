#pragma once
#include <httplib.h>

namespace brawl {

/// A port that is taken counts as taken: by itself, the library lets a second server share it, and each then gets half
/// of the requests.
inline void OwnPort(httplib::Server& server) {
    server.set_socket_options([](socket_t socket) {
        const int yes = 1;
        setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    });
}

}  // namespace brawl

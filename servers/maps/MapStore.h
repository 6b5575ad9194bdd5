#pragma once

#include <httplib.h>

#include <filesystem>
#include <mutex>
#include <string>
#include <thread>

namespace brawl {

/// A small store for the maps that players share, for play at home, development and tests.
///
///     POST   /maps      keeps the package in the body; answers 201 and the map's number
///     POST   /maps/ID   replaces a map of one's own
///     GET    /maps/ID   the package
///     DELETE /maps/ID   removes a map of one's own
///     any    /status/N  answers with that status, to see what a client makes of it
///
/// Changes need an "Authorization" header. Any token will do; it tells whose map it is. Packages have 10 MB at most,
/// and arrive within 20 seconds. One store owns a folder.
class MapStore {
public:
    /// Port 0 takes a free one. By default only this machine may ask; at the address "0.0.0.0" everybody may.
    MapStore(std::filesystem::path folder, int port, const std::string& address = "127.0.0.1");
    ~MapStore();
    MapStore(const MapStore&) = delete;
    MapStore& operator=(const MapStore&) = delete;

    int Port() const;
    /// "http://127.0.0.1:8090" and the path, for clients on this machine.
    std::string Url(const std::string& path) const;

private:
    using Request = httplib::Request;
    using Response = httplib::Response;
    using ContentReader = httplib::ContentReader;

    void Add(const Request& request, Response& response, const ContentReader& content);
    void Replace(const Request& request, Response& response, const ContentReader& content);
    void Send(const Request& request, Response& response);
    void Remove(const Request& request, Response& response);

    bool AcceptPackage(const Request& request, Response& response, const ContentReader& content,
                       std::string& package) const;
    bool MayChange(const std::string& id, const Request& request, Response& response) const;
    std::filesystem::path PackagePath(const std::string& id) const;
    std::filesystem::path OwnerPath(const std::string& id) const;

    std::filesystem::path folder;
    int lock;          // on the folder
    std::mutex mutex;  // requests come on several threads
    long last = 0;     // the number given out last, also when its map is gone
    httplib::Server server;
    int port;
    std::thread thread;
};

}  // namespace brawl

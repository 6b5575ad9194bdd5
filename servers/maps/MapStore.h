#pragma once

#include <atomic>
#include <filesystem>
#include <fstream>
#include <map>
#include <memory>
#include <mutex>
#include <string>

#include "servers/Door.h"
#include "servers/Tally.h"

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
/// and may come in as slowly as 50 KB a second; all together have 2 GB, so that nobody fills the disk, and one address
/// can't take them all in a day. One store owns a folder.
class MapStore {
public:
    /// Port 0 takes a free one. By default only this machine may ask; at the address "0.0.0.0" everybody may. With a
    /// certificate, a PEM file with its key in it, others come in encrypted, at the third port from this one.
    MapStore(std::filesystem::path folder, int port, const std::string& address = "127.0.0.1",
             const std::string& certificate = "");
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

    void AddRequests(httplib::Server& server);
    void Add(const Request& request, Response& response, const ContentReader& content);
    void Replace(const Request& request, Response& response, const ContentReader& content);
    void Send(const Request& request, Response& response);
    void Remove(const Request& request, Response& response);

    std::fstream Receive(const Request& request, Response& response, const ContentReader& content);
    static std::string ReadPackage(std::fstream& draft, Response& response);
    bool Fits(uintmax_t before, uintmax_t now, const Request& request, Response& response);
    void Keep(const std::string& id, uintmax_t before, const std::string& package);
    bool MayChange(const std::string& id, const Request& request, Response& response) const;
    std::filesystem::path PackagePath(const std::string& id) const;
    std::filesystem::path OwnerPath(const std::string& id) const;

    std::filesystem::path folder;
    int lock;            // on the folder
    std::mutex mutex;    // on what follows and all changes: requests come on several threads
    long last = 0;       // the number given out last, also when its map is gone
    uintmax_t size = 0;  // of all packages
    std::map<std::string, Tally> growthByAddress;
    std::atomic<int> drafts = 0;
    std::unique_ptr<Door> home, network;
};

}  // namespace brawl

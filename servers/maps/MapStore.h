#pragma once

#include <atomic>
#include <filesystem>
#include <fstream>
#include <map>
#include <memory>
#include <mutex>
#include <string>

#include "servers/HttpListener.h"
#include "servers/RateLimiter.h"

namespace brawl {

/// A small HTTP server on which players share their maps, for play at home, development and tests.
///
///     POST   /maps      stores the package in the request's body; answers with status 201 and the map's number
///     POST   /maps/ID   replaces a map
///     GET    /maps/ID   returns the package
///     DELETE /maps/ID   deletes a map
///     any    /status/N  answers with the status N, to test how a client handles it
///
/// To upload, replace or delete a map, a request needs the header "Authorization" with any text. A map can only be
/// changed with the same text with which it was uploaded.
///
/// A package can have up to 10 MB, and all packages together up to 2 GB. Limits for each address prevent a single
/// client from filling the disk space within a day. An upload is cancelled if it takes longer than 20 seconds plus one
/// second for each 50 KB. A folder can only be used by one server at a time.
class MapStore {
public:
    /// Starts the server. Port 0 selects a free port. By default, only this computer can connect. With the address
    /// "0.0.0.0", other computers can connect, too.
    ///
    /// `certificate` is the path of a PEM file with a certificate and its private key. If it isn't empty, other
    /// computers can also connect by HTTPS, on port `port` + 3.
    MapStore(std::filesystem::path folder, int port, const std::string& address = "127.0.0.1",
             const std::string& certificate = "");
    ~MapStore();
    MapStore(const MapStore&) = delete;
    MapStore& operator=(const MapStore&) = delete;

    int Port() const;
    /// Returns the URL of a path on this server for clients on this computer, such as "http://127.0.0.1:8090/maps".
    std::string Url(const std::string& path) const;

private:
    using Request = httplib::Request;
    using Response = httplib::Response;
    using ContentReader = httplib::ContentReader;

    void AddHandlers(httplib::Server& server);
    void AddMap(const Request& request, Response& response, const ContentReader& content);
    void ReplaceMap(const Request& request, Response& response, const ContentReader& content);
    void SendMap(const Request& request, Response& response);
    void DeleteMap(const Request& request, Response& response);

    std::fstream ReceiveUpload(const Request& request, Response& errorResponse, const ContentReader& content);
    static std::string ReadPackage(std::fstream& upload, Response& errorResponse);
    bool TryReserveSpace(uintmax_t oldSize, uintmax_t newSize, const Request& request, Response& errorResponse);
    void SavePackage(const std::string& mapId, uintmax_t oldPackageSize, const std::string& package);
    bool CheckOwner(const std::string& mapId, const Request& request, Response& errorResponse) const;
    std::filesystem::path PackagePath(const std::string& mapId) const;
    std::filesystem::path OwnerFilePath(const std::string& mapId) const;

    std::filesystem::path folder;
    int folderLock;           // keeps other servers from using the folder
    std::mutex mutex;         // protects the next three members, and is held while maps are changed
    long lastId = 0;          // the highest number that a map has had, even if that map was deleted
    uintmax_t totalSize = 0;  // bytes of all packages
    std::map<std::string, RateLimiter> growthLimits;  // limit the bytes that are added, by IP address
    std::atomic<int> uploadCount = 0;
    std::unique_ptr<HttpListener> localListener, networkListener;
};

}  // namespace brawl

#include "servers/maps/MapStore.h"

#include <fcntl.h>
#include <sodium.h>
#include <sys/file.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <chrono>
#include <cstdlib>
#include <cstring>
#include <exception>
#include <iostream>
#include <stdexcept>

#include "engine/store/AtomicFile.h"
#include "engine/store/Fingerprint.h"
#include "game/editor/files/LevelFile.h"
#include "game/editor/files/MapPackage.h"

namespace brawl {

namespace {

constexpr size_t kMaxPackageBytes = size_t{10} << 20;
constexpr uintmax_t kMaxStoreBytes = uintmax_t{2} << 30;
constexpr double kGrowthPerSecond = 5'000, kGrowthBurst = 250e6;  // bytes per address
constexpr size_t kMaxIdDigits = 18;

// An upload may take `kUploadTime`, and one more second for each `kMinBytesPerSecond` bytes.
constexpr std::chrono::seconds kUploadTime{20};
constexpr int kMinBytesPerSecond = 50'000;

void Answer(httplib::Response& response, int status, const std::string& text) {
    response.status = status;
    response.set_content(text, "text/plain");
}

/// Returns the port for other computers. For the usual port 8090, this is 8093, to which games connect. The account
/// service uses the two ports in between.
int GetNetworkPort(int localPort) { return localPort == 0 ? 0 : localPort + 3; }

}  // namespace

MapStore::MapStore(std::filesystem::path folder, int port, const std::string& address, const std::string& certificate)
    : folder(std::move(folder)) {
    std::filesystem::create_directories(this->folder);
    const std::string lockFile = this->folder / ".lock";
    folderLock = open(lockFile.c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0644);
    if (folderLock < 0) throw std::runtime_error("can't write " + lockFile + ": " + std::strerror(errno));
    if (flock(folderLock, LOCK_EX | LOCK_NB)) {
        close(folderLock);
        throw std::runtime_error("another map server is using the folder " + this->folder.string());
    }
    for (const auto& file : std::filesystem::directory_iterator(this->folder)) {
        std::string number = file.path().stem();
        if (file.path().extension() == ".owner" && number.size() <= kMaxIdDigits)
            lastId = std::max(lastId, std::atol(number.c_str()));
        if (file.path().extension() == ".zip") totalSize += file.file_size();
    }
    if (sodium_init() < 0) throw std::runtime_error("can't initialize libsodium");
    if (!certificate.empty()) {
        networkListener = std::make_unique<HttpListener>(certificate);
        AddHandlers(*networkListener->server);
        networkListener->Open("0.0.0.0", GetNetworkPort(port));
    }
    localListener = std::make_unique<HttpListener>();
    AddHandlers(*localListener->server);
    localListener->Open(address, port);
}

void MapStore::AddHandlers(httplib::Server& server) {
    server.set_payload_max_length(kMaxPackageBytes);
    // Requests throw exceptions if a file can't be written, for example because the disk is full.
    server.set_exception_handler([](const Request&, Response& response, const std::exception_ptr& error) {
        try {
            std::rethrow_exception(error);
        } catch (const std::exception& problem) {
            std::cerr << "maps: " << problem.what() << std::endl;
            Answer(response, 507, "The map server can't save maps at the moment");
        }
    });

    const char* map = R"(/maps/(\d{1,18}))";
    server.Post("/maps", [this](const Request& request, Response& response, const ContentReader& content) {
        AddMap(request, response, content);
    });
    server.Post(map, [this](const Request& request, Response& response, const ContentReader& content) {
        ReplaceMap(request, response, content);
    });
    server.Get(map, [this](const Request& request, Response& response) { SendMap(request, response); });
    server.Delete(map, [this](const Request& request, Response& response) { DeleteMap(request, response); });

    auto answerWithStatus = [](const Request& request, Response& response) {
        Answer(response, std::stoi(request.matches[1]), "This status was requested");
    };
    server.Get(R"(/status/([2-5]\d\d))", answerWithStatus)
        .Post(R"(/status/([2-5]\d\d))", answerWithStatus)
        .Delete(R"(/status/([2-5]\d\d))", answerWithStatus);
}

MapStore::~MapStore() {
    localListener.reset();
    networkListener.reset();
    close(folderLock);
}

int MapStore::Port() const { return localListener->Port(); }

std::string MapStore::Url(const std::string& path) const { return "http://127.0.0.1:" + std::to_string(Port()) + path; }

void MapStore::AddMap(const Request& request, Response& response, const ContentReader& content) {
    std::fstream upload = ReceiveUpload(request, response, content);
    std::lock_guard lock(mutex);
    const std::string package = ReadPackage(upload, response);
    if (package.empty() || !TryReserveSpace(0, package.size(), request, response)) return;
    std::string id = std::to_string(++lastId);
    engine::ReplaceFile(OwnerFilePath(id), engine::Fingerprint(request.get_header_value("Authorization")));
    SavePackage(id, 0, package);
    Answer(response, 201, id);
}

void MapStore::ReplaceMap(const Request& request, Response& response, const ContentReader& content) {
    std::string id = request.matches[1];
    std::fstream upload = ReceiveUpload(request, response, content);
    std::lock_guard lock(mutex);
    const std::string package = ReadPackage(upload, response);
    if (package.empty() || !CheckOwner(id, request, response)) return;
    const uintmax_t oldSize = file_size(PackagePath(id));
    if (!TryReserveSpace(oldSize, package.size(), request, response)) return;
    SavePackage(id, oldSize, package);
    Answer(response, 200, id);
}

/// Returns whether a package of `oldSize` bytes (0 = none) can be replaced by one of `newSize` bytes. Sends an error if
/// the server is full or the client has uploaded too much.
bool MapStore::TryReserveSpace(uintmax_t oldSize, uintmax_t newSize, const Request& request, Response& errorResponse) {
    const double growth = newSize > oldSize ? static_cast<double>(newSize - oldSize) : 0;
    if (totalSize - oldSize + newSize > kMaxStoreBytes)
        Answer(errorResponse, 507, "The map server is full");
    else if (!growthLimits[request.remote_addr].Allow(growth, kGrowthPerSecond, kGrowthBurst))
        Answer(errorResponse, 429, "Too many maps come from your network");
    else
        return true;
    return false;
}

void MapStore::SavePackage(const std::string& mapId, uintmax_t oldPackageSize, const std::string& package) {
    engine::ReplaceFile(PackagePath(mapId), package);
    totalSize = totalSize - oldPackageSize + package.size();
}

/// Sends a package in pieces, as fast as the client receives it. The file stays open during the download, so the map
/// can be replaced or deleted at the same time.
void MapStore::SendMap(const Request& request, Response& response) {
    const auto file =
        std::make_shared<std::ifstream>(PackagePath(request.matches[1]), std::ios::binary | std::ios::ate);
    if (!*file) return Answer(response, 404, "There is no such map");
    response.set_content_provider(static_cast<size_t>(file->tellg()), "application/zip",
                                  [file](size_t offset, size_t length, httplib::DataSink& sink) {
                                      std::array<char, 16384> piece;
                                      file->seekg(static_cast<std::streamoff>(offset));
                                      file->read(piece.data(),
                                                 static_cast<std::streamsize>(std::min(length, piece.size())));
                                      return *file && sink.write(piece.data(), static_cast<size_t>(file->gcount()));
                                  });
}

void MapStore::DeleteMap(const Request& request, Response& response) {
    std::string id = request.matches[1];
    std::lock_guard lock(mutex);
    if (!CheckOwner(id, request, response)) return;
    totalSize -= file_size(PackagePath(id));
    std::filesystem::remove(PackagePath(id));  // the owner's file stays, so that the number isn't used again
    response.status = 204;
}

/// Stores an upload in a temporary file, because many uploads at the same time would need too much memory. Returns the
/// open file. If the upload is incomplete or has no Authorization header, sends an error and returns a closed file.
std::fstream MapStore::ReceiveUpload(const Request& request, Response& errorResponse, const ContentReader& content) {
    if (request.get_header_value("Authorization").empty()) {
        Answer(errorResponse, 401, "The Authorization header is missing");
        return {};
    }
    const std::filesystem::path path = folder / (".upload" + std::to_string(++uploadCount));
    std::fstream upload(path, std::ios::in | std::ios::out | std::ios::trunc | std::ios::binary);
    std::filesystem::remove(path);  // the system deletes the data when the file is closed
    const long long announced = std::atoll(request.get_header_value("Content-Length").c_str());
    const std::chrono::seconds timeForLength(std::clamp<long long>(announced, 0, kMaxPackageBytes) /
                                             kMinBytesPerSecond);
    const auto deadline = std::chrono::steady_clock::now() + kUploadTime + timeForLength;
    const bool isComplete = content([&](const char* data, size_t length) {
        return upload.write(data, static_cast<std::streamsize>(length)) && std::chrono::steady_clock::now() < deadline;
    });
    if (!upload.flush())
        throw std::runtime_error("can't write " + path.string() + "; check that the disk has free space");
    if (isComplete) return upload;
    // The HTTP library has set the status 413 if the upload is too large, and otherwise 400.
    if (errorResponse.status != 413) Answer(errorResponse, 408, "The upload is too slow");
    return {};
}

/// Returns the uploaded package. If it isn't a valid map, sends an error and returns an empty text. The caller must
/// hold `mutex`, so that only one map is unpacked at a time, because unpacking needs much memory.
std::string MapStore::ReadPackage(std::fstream& upload, Response& errorResponse) {
    if (!upload.is_open()) return {};
    std::string package(static_cast<size_t>(upload.tellp()), '\0');
    upload.seekg(0);
    upload.read(package.data(), static_cast<std::streamsize>(package.size()));
    try {
        LevelEditor::UnpackMap(package);
        return package;
    } catch (const std::runtime_error& error) {
        Answer(errorResponse, 400, error.what());
        return {};
    }
}

/// Returns whether this client has uploaded the map. Sends an error if not.
bool MapStore::CheckOwner(const std::string& mapId, const Request& request, Response& errorResponse) const {
    if (!exists(PackagePath(mapId))) {
        Answer(errorResponse, 404, "There is no such map");
        return false;
    }
    if (LevelEditor::ReadFile(OwnerFilePath(mapId)) != engine::Fingerprint(request.get_header_value("Authorization"))) {
        Answer(errorResponse, 403, "This map belongs to another player");
        return false;
    }
    return true;
}

std::filesystem::path MapStore::PackagePath(const std::string& mapId) const { return folder / (mapId + ".zip"); }
std::filesystem::path MapStore::OwnerFilePath(const std::string& mapId) const { return folder / (mapId + ".owner"); }

}  // namespace brawl

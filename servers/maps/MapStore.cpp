#include "servers/maps/MapStore.h"

#include <fcntl.h>
#include <sodium.h>
#include <sys/file.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <cstdlib>
#include <stdexcept>

#include "engine/store/AtomicFile.h"
#include "engine/store/Fingerprint.h"
#include "game/editor/files/LevelFile.h"
#include "game/editor/files/MapPackage.h"

namespace brawl {

namespace {

constexpr size_t kLargestPackage = size_t{10} << 20;
constexpr uintmax_t kLargestStore = uintmax_t{2} << 30;
constexpr double kGrowthPerSecond = 5'000, kGrowthAtOnce = 250e6;  // bytes from one address: others need room, too
constexpr std::chrono::seconds kPatience{20};                      // for an upload,
constexpr int kSlowestLine = 50'000;                               // and a second more for so many bytes
constexpr size_t kLongestNumber = 18;

void Answer(httplib::Response& response, int status, const std::string& text) {
    response.status = status;
    response.set_content(text, "text/plain");
}

}  // namespace

MapStore::MapStore(std::filesystem::path folder, int port, const std::string& address, const std::string& certificate)
    : folder(std::move(folder)) {
    std::filesystem::create_directories(this->folder);
    lock = open((this->folder / ".lock").c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0644);
    if (flock(lock, LOCK_EX | LOCK_NB)) {
        close(lock);
        throw std::runtime_error("Another store has the folder " + this->folder.string());
    }
    for (const auto& file : std::filesystem::directory_iterator(this->folder)) {
        std::string number = file.path().stem();
        if (file.path().extension() == ".owner" && number.size() <= kLongestNumber)
            last = std::max(last, std::atol(number.c_str()));
        if (file.path().extension() == ".zip") size += file.file_size();
    }
    if (sodium_init() < 0) throw std::runtime_error("No source of random numbers");
    if (!certificate.empty()) {
        network = std::make_unique<Door>(certificate);
        AddRequests(*network->server);
        network->Open("0.0.0.0", port == 0 ? 0 : port + 3);
    }
    home = std::make_unique<Door>();
    AddRequests(*home->server);
    home->Open(address, port);
}

void MapStore::AddRequests(httplib::Server& server) {
    server.set_payload_max_length(kLargestPackage);

    const char* map = R"(/maps/(\d{1,18}))";
    server.Post("/maps", [this](const Request& request, Response& response, const ContentReader& content) {
        Add(request, response, content);
    });
    server.Post(map, [this](const Request& request, Response& response, const ContentReader& content) {
        Replace(request, response, content);
    });
    server.Get(map, [this](const Request& request, Response& response) { Send(request, response); });
    server.Delete(map, [this](const Request& request, Response& response) { Remove(request, response); });

    auto fail = [](const Request& request, Response& response) {
        Answer(response, std::stoi(request.matches[1]), "As you wished");
    };
    server.Get(R"(/status/([2-5]\d\d))", fail)
        .Post(R"(/status/([2-5]\d\d))", fail)
        .Delete(R"(/status/([2-5]\d\d))", fail);
}

MapStore::~MapStore() {
    home.reset();
    network.reset();
    close(lock);
}

int MapStore::Port() const { return home->Port(); }

std::string MapStore::Url(const std::string& path) const { return "http://127.0.0.1:" + std::to_string(Port()) + path; }

void MapStore::Add(const Request& request, Response& response, const ContentReader& content) {
    std::fstream draft = Receive(request, response, content);
    std::lock_guard lock(mutex);
    const std::string package = ReadPackage(draft, response);
    if (package.empty() || !Fits(0, package.size(), request, response)) return;
    std::string id = std::to_string(++last);
    engine::ReplaceFile(OwnerPath(id), engine::Fingerprint(request.get_header_value("Authorization")));
    Keep(id, 0, package);
    Answer(response, 201, id);
}

void MapStore::Replace(const Request& request, Response& response, const ContentReader& content) {
    std::string id = request.matches[1];
    std::fstream draft = Receive(request, response, content);
    std::lock_guard lock(mutex);
    const std::string package = ReadPackage(draft, response);
    if (package.empty() || !MayChange(id, request, response)) return;
    const uintmax_t before = file_size(PackagePath(id));
    if (!Fits(before, package.size(), request, response)) return;
    Keep(id, before, package);
    Answer(response, 200, id);
}

/// Whether a package of that length may take the place of one of the other.
bool MapStore::Fits(uintmax_t before, uintmax_t now, const Request& request, Response& response) {
    const double growth = now > before ? static_cast<double>(now - before) : 0;
    if (size - before + now > kLargestStore)
        Answer(response, 507, "The store is full");
    else if (!growthByAddress[request.remote_addr].Allows(growth, kGrowthPerSecond, kGrowthAtOnce))
        Answer(response, 429, "Leave some room for others");
    else
        return true;
    return false;
}

void MapStore::Keep(const std::string& id, uintmax_t before, const std::string& package) {
    engine::ReplaceFile(PackagePath(id), package);  // the disk may be full
    size = size - before + package.size();
}

/// Piece by piece, as the other takes it. Whoever replaces or removes the map meanwhile leaves this file alone.
void MapStore::Send(const Request& request, Response& response) {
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

void MapStore::Remove(const Request& request, Response& response) {
    std::string id = request.matches[1];
    std::lock_guard lock(mutex);
    if (!MayChange(id, request, response)) return;
    size -= file_size(PackagePath(id));
    std::filesystem::remove(PackagePath(id));  // The owner's file stays, so that the number isn't given out again.
    response.status = 204;
}

/// What arrives lies on the disk, as many may send at once. Closed when it isn't all there.
std::fstream MapStore::Receive(const Request& request, Response& response, const ContentReader& content) {
    if (request.get_header_value("Authorization").empty()) {
        Answer(response, 401, "Who are you?");
        return {};
    }
    const std::filesystem::path path = folder / (".draft" + std::to_string(++drafts));
    std::fstream draft(path, std::ios::in | std::ios::out | std::ios::trunc | std::ios::binary);
    std::filesystem::remove(path);  // it goes with whoever holds it
    const long long announced = std::atoll(request.get_header_value("Content-Length").c_str());
    const std::chrono::seconds onTheWay(std::clamp<long long>(announced, 0, kLargestPackage) / kSlowestLine);
    const auto end = std::chrono::steady_clock::now() + kPatience + onTheWay;
    const bool whole = content([&](const char* data, size_t length) {
        return draft.write(data, static_cast<std::streamsize>(length)) && std::chrono::steady_clock::now() < end;
    });
    if (whole) return draft;
    if (response.status < 400)
        draft ? Answer(response, 408, "That takes too long") : Answer(response, 507, "The disk is full");
    return {};
}

/// One at a time: unpacked, a map takes more room. Empty when it is none.
std::string MapStore::ReadPackage(std::fstream& draft, Response& response) {
    if (!draft.is_open()) return {};
    std::string package(static_cast<size_t>(draft.tellp()), '\0');
    draft.seekg(0);
    draft.read(package.data(), static_cast<std::streamsize>(package.size()));
    try {
        LevelEditor::UnpackMap(package);
        return package;
    } catch (const std::runtime_error& error) {
        Answer(response, 400, error.what());
        return {};
    }
}

bool MapStore::MayChange(const std::string& id, const Request& request, Response& response) const {
    if (!exists(PackagePath(id))) {
        Answer(response, 404, "There is no such map");
        return false;
    }
    if (LevelEditor::ReadFile(OwnerPath(id)) != engine::Fingerprint(request.get_header_value("Authorization"))) {
        Answer(response, 403, "This is somebody else's map");
        return false;
    }
    return true;
}

std::filesystem::path MapStore::PackagePath(const std::string& id) const { return folder / (id + ".zip"); }
std::filesystem::path MapStore::OwnerPath(const std::string& id) const { return folder / (id + ".owner"); }

}  // namespace brawl

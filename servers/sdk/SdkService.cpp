#include "servers/sdk/SdkService.h"

#include <sodium.h>

#include <chrono>
#include <fstream>
#include <iterator>
#include <set>
#include <stdexcept>

#include "engine/store/AtomicFile.h"
#include "engine/store/Fingerprint.h"
#include "engine/store/Json.h"
#include "engine/store/Seal.h"
#include "servers/DoorCertificate.h"
#include "servers/Name.h"

namespace brawl {

using engine::Fingerprint;

namespace {

constexpr int64_t tokenSeconds = 24 * 3600;
constexpr int64_t checkMilliseconds = 1000;
constexpr double newcomersPerSecond = 1 / 60., newcomersAtOnce = 30;  // from one address: all are kept for ever
constexpr double ordersPerSecond = 1 / 60., ordersAtOnce = 30;        // of one account, for the same reason
constexpr size_t largestRequest = 256 * 1024;
constexpr size_t longestProof = 200;           // is tried on every older account
constexpr size_t largestRecord = 4096;         // of what one player may leave in the state, which is written as a whole
constexpr uintmax_t largestBook = 64'000'000;  // of reports or events, so that nobody fills the disk

// As the orders' records count.
enum { Checking = 1, Checked = 2, Refused = 3, WrongProduct = 7 };

int64_t Now() {
    return std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::system_clock::now().time_since_epoch())
        .count();
}

nlohmann::json ReadFile(const std::filesystem::path& path) {
    std::ifstream file(path);
    if (!file) throw std::runtime_error(path.string() + " can't be opened");
    try {
        return engine::ReadJson(std::string(std::istreambuf_iterator<char>(file), {}));
    } catch (const nlohmann::json::exception& problem) {
        throw std::runtime_error(path.string() + " is damaged; a backup may take its place. " + problem.what());
    }
}

}  // namespace

const SdkService::Answer SdkService::strangersAnswer{401, {{"error", "sign in first"}}};

SdkService::SdkService(std::filesystem::path where, int port, bool isOpen)
    : folder(std::move(where)), settings(ReadFile(folder / "sdk.json")), issuer(folder), reader(folder / "token.pub") {
    const std::filesystem::path file = folder / "state.json";
    state =
        std::filesystem::exists(file) ? ReadFile(file) : Json{{"accounts", Json::object()}, {"orders", Json::object()}};
    TellWhoIsSignedIn();

    if (isOpen) {
        const std::string door = folder / "door.pem";
        certificate = DoorCertificate(door).Text();
        network = std::make_unique<Door>(door);
        AddRequests(*network->server);
        network->Open("0.0.0.0", port == 0 ? 0 : port + 1);
    }
    AddRequests(*home.server);
    home.Open("127.0.0.1", port);
}

SdkService::~SdkService() {}

int SdkService::Port() const { return home.Port(); }
int SdkService::NetworkPort() const { return network ? network->Port() : 0; }

void SdkService::AddRequests(httplib::Server& server) {
    using httplib::Request;
    using httplib::Response;
    const auto open = [this](auto handle) {
        return [=, this](const Request& request, Response& response) { Serve(request, response, false, handle); };
    };
    const auto own = [this](auto handle) {
        return [=, this](const Request& request, Response& response) { Serve(request, response, true, handle); };
    };
    const auto book = [this](const char* file) {
        return [=, this](const Request& request, Response& response) {
            Give(response, WhoAsks(request) ? Append(file, request.body) : strangersAnswer);
        };
    };
    using Aid = const std::string&;
    server.set_payload_max_length(largestRequest);
    server.Get("/certificate", open([this](Aid, const Json&, const Request&) {
                   return Answer{200, {{"certificate", certificate}}};
               }));
    server.Post("/start", open([this](Aid, const Json& json, const Request& request) { return Start(json, request); }));
    server.Post("/login", open([this](Aid, const Json& json, const Request& request) { return Login(json, request); }));
    server.Get("/products", open([this](Aid, const Json&, const Request&) {
                   return Answer{200, settings.at("products")};
               }));
    server.Post("/reports", book("reports.jsonl"));
    server.Post("/events", book("events.jsonl"));
    server.Post("/logout", own([this](Aid aid, const Json&, const Request&) { return Logout(aid); }));
    server.Post("/orders", own([this](Aid aid, const Json& json, const Request&) { return Order(aid, json); }));
    const auto show =
        own([this](Aid aid, const Json&, const Request& request) { return ShowOrder(aid, request.matches[1]); });
    server.Get(R"(/orders/(\w+))", [show](const Request& request, Response& response) {
        show(request, response);
        if (response.status != 200) return;
        std::this_thread::sleep_for(std::chrono::milliseconds(checkMilliseconds));  // until it is checked
        show(request, response);
    });
    server.Post(R"(/orders/(\w+)/consume)",
                own([this](Aid aid, const Json&, const Request& request) { return Consume(aid, request.matches[1]); }));
    server.Get("/accounts", own([this](Aid aid, const Json&, const Request&) { return Accounts(aid); }));
    server.Post("/profile",
                own([this](Aid aid, const Json& json, const Request&) { return KeepUnder(aid, "profile", json); }));
    server.Post("/scores", own([this](Aid aid, const Json& json, const Request&) {
                    const bool isScore = json.value("score", Json(0)).is_number();  // everybody reads it
                    return isScore ? KeepUnder(aid, "scores", json) : Answer{400, {{"error", "a score is a number"}}};
                }));
}

template <class Handle>
void SdkService::Serve(const httplib::Request& request, httplib::Response& response, bool needsToken, Handle handle) {
    const auto claim = needsToken ? WhoAsks(request) : std::nullopt;
    if (needsToken && !claim) return Give(response, strangersAnswer);
    if (request.body.size() > largestRecord) return Give(response, {413, {{"error", "that is too much to keep"}}});
    Answer answer{400, {{"error", "the request can't be read"}}};
    int64_t change = 0;
    try {
        const Json json = request.body.empty() ? Json::object() : engine::ReadJson(request.body);
        std::lock_guard guard(mutex);
        answer = handle(claim ? claim->aid : "", json, request);
        change = changes;
    } catch (const Json::exception&) {
    }
    Keep(change);
    Give(response, answer);
}

std::optional<AccountClaim> SdkService::WhoAsks(const httplib::Request& request) {
    std::lock_guard guard(mutex);
    return reader.Read(request.get_header_value("Authorization"));
}

void SdkService::Give(httplib::Response& response, const Answer& answer) {
    response.status = answer.status;
    response.set_content(answer.body.dump(), "application/json");
}

/// What was answered is on the disk. Writing takes a while, and whoever asks meanwhile has their changes written
/// together.
void SdkService::Keep(int64_t change) {
    std::lock_guard guard(writing);
    if (change <= kept) return;
    std::string text;
    {
        std::lock_guard reading(mutex);
        text = state.dump(2);
        change = changes;
    }
    engine::ReplaceFile(folder / "state.json", text);
    kept = change;
}

void SdkService::Save() {
    ++changes;
    TellWhoIsSignedIn();
}

void SdkService::TellWhoIsSignedIn() {
    std::set<std::string> aids;
    for (const auto& [aid, account] : state.at("accounts").items())
        if (account.value("staysIn", false) && !account.value("blocked", false)) aids.insert(aid);
    issuer.SetHolders(std::move(aids));
}

// Accounts

/// Only the fingerprint of a device's secret is kept. Older games tell every machine the same one. A newer game has one
/// for this machine alone, and shows by "before" the older one, sealed by its fingerprint: whoever never heard it
/// learns nothing, and a copy of our state, or of another machine's, isn't enough to make one. From other machines it
/// is sealed by this one's certificate, too; without it, it may have been overheard elsewhere.
std::string SdkService::FindAccount(const Json& json, const httplib::Request& request) const {
    const std::string device = Fingerprint(json.at("device").get<std::string>());
    std::string before = json.value("before", "");
    if (before.size() > longestProof) before.clear();
    std::string own;
    for (const auto& [aid, account] : state.at("accounts").items()) {
        const std::string known = account.value("device", "");
        const auto isSealedBy = [&](const std::string& key) {
            return Fingerprint(engine::Unseal(before, key)) == known;
        };
        if (!account.value("hasOwnSecret", false) && !before.empty() &&
            (isSealedBy(known + certificate) || (!IsFromNetwork(request) && isSealedBy(known))))
            return aid;
        if (known == device) own = aid;
    }
    return own;
}

bool SdkService::IsFromNetwork(const httplib::Request& request) const { return request.local_port == NetworkPort(); }

std::string SdkService::NewId(char letter, const Json& taken) {
    std::string id;
    do id = letter + std::to_string(100'000'000 + randombytes_uniform(900'000'000));
    while (taken.contains(id));
    return id;
}

SdkService::Answer SdkService::Start(const Json& json, const httplib::Request& request) {
    const std::string aid = FindAccount(json, request);
    const bool staysIn = !aid.empty() && state["accounts"][aid].value("staysIn", false);
    Json lobby = settings.at("lobby");
    if (IsFromNetwork(request) && lobby.contains("networkPort")) {
        // Other machines find the lobby where they have found this service.
        const std::string host = request.get_header_value("Host");
        const int lobbyPort = lobby.at("networkPort");
        lobby = {{"url", host.substr(0, host.rfind(':')) + ":" + std::to_string(lobbyPort)}, {"tls", true}};
    }
    return {200, {{"features", settings.at("features")}, {"lobby", lobby}, {"staysIn", staysIn}}};
}

// There are no other services behind this one: it knows devices, and nobody's account elsewhere.
SdkService::Answer SdkService::Login(const Json& json, const httplib::Request& request) {
    const std::string device = json.at("device"), channel = json.value("channel", "");
    if (!channel.empty() && channel != "guest") return {403, {{"error", "this service has no accounts of " + channel}}};
    if (device.size() < 16) return {403, {{"error", "a device needs a secret of its own"}}};

    std::string aid = FindAccount(json, request);
    Json& accounts = state["accounts"];
    if (aid.empty()) {
        if (IsFromNetwork(request) && !newcomers[request.remote_addr].Allows(1, newcomersPerSecond, newcomersAtOnce))
            return {429, {{"error", "too many new accounts come from your network"}}};
        aid = NewId('g', accounts);
        accounts[aid] = {{"name", "Guest " + std::to_string(accounts.size() + 1)}};
    }
    Json& account = accounts[aid];
    if (account.value("blocked", false)) return {403, {{"error", "this account is blocked"}}};
    // Whoever comes with an older account may have begun a new one already.
    for (Json& other : accounts)
        if (other.value("device", "") == Fingerprint(device)) other["device"] = "";
    account["device"] = Fingerprint(device);
    account["hasOwnSecret"] = json.contains("before");
    if (const std::string name = json.value("name", ""); !name.empty()) account["name"] = TidyName(name, 64);
    account["staysIn"] = true;
    account["inGameSince"] = Now();
    Save();

    const int64_t until = Now() / 1000 + tokenSeconds;
    return {200,
            {{"aid", aid},
             {"name", account["name"]},
             {"token", issuer.Issue({aid, account["name"], until})},
             {"validUntil", until}}};
}

SdkService::Answer SdkService::Logout(const std::string& aid) {
    Json& account = state["accounts"][aid];
    account["staysIn"] = false;
    account["inGameSince"] = 0;
    Save();
    return {200, Json::object()};
}

SdkService::Answer SdkService::Accounts(const std::string& aid) {
    Json list = Json::array();
    for (const auto& [id, account] : state["accounts"].items()) {
        const Json scores = account.value("scores", Json::object());
        list.push_back({{"accountId", id},
                        {"idType", "guest"},
                        {"nickname", account["name"]},
                        {"icon", ""},
                        {"inGame", account.value("inGameSince", int64_t{0}) != 0},
                        {"rankScore", scores.value("score", 0.0)},
                        {"rank", 0},
                        {"remark", id == aid ? "me" : ""}});
    }
    return {200, list};
}

SdkService::Answer SdkService::KeepUnder(const std::string& aid, const char* what, const Json& request) {
    Json kept = state["accounts"][aid].value(what, Json::object());
    kept.update(request);
    if (kept.dump().size() > largestRecord) return {413, {{"error", "that is too much to keep"}}};
    state["accounts"][aid][what] = std::move(kept);
    Save();
    return {200, Json::object()};
}

/// Reports may be long. They are read one at a time, as each takes twenty times as much then; nobody else waits for it.
SdkService::Answer SdkService::Append(const char* file, const std::string& text) try {
    std::lock_guard guard(books);
    std::ofstream out(folder / file, std::ios::app);
    if (static_cast<uintmax_t>(out.tellp()) > largestBook) return {507, {{"error", "there are enough of them"}}};
    out << engine::ReadJson(text).dump() << std::endl;
    return out ? Answer{200, Json::object()} : Answer{507, {{"error", "the disk is full"}}};
} catch (const Json::exception&) {
    return {400, {{"error", "the request can't be read"}}};
}

// The shop

SdkService::Answer SdkService::Order(const std::string& aid, const Json& request) {
    if (!buyers[aid].Allows(1, ordersPerSecond, ordersAtOnce)) return {429, {{"error", "leave something for others"}}};
    const std::string id = NewId('o', state["orders"]);
    const std::string pid = request.at("product");
    Json order = {{"orderId", id},
                  {"sdkOrderId", id},
                  {"pid", pid},
                  {"productCurrentPrice", -1.0},
                  {"productCount", request.value("count", 1)},
                  {"orderDesc", request.value("desc", "")},
                  {"orderStatus", WrongProduct},
                  {"orderErrReason", "no such product"},
                  {"orderEtc", ""},
                  {"orderChannel", "test purchase"},
                  {"aid", aid},
                  {"since", Now()}};
    for (const Json& product : settings.at("products")) {
        if (product.at("id") != pid) continue;
        order["productCurrentPrice"] = product.at("price");
        order["orderStatus"] = Checking;
        order["orderErrReason"] = "";
    }
    state["orders"][id] = order;
    Save();
    return {200, order};
}

/// A payment takes a moment. A product may say that it can't be bought.
void SdkService::Check(Json& order) const {
    if (order["orderStatus"] != Checking || Now() - order["since"].get<int64_t>() < checkMilliseconds) return;
    for (const Json& product : settings.at("products"))
        if (product.at("id") == order["pid"]) order["orderErrReason"] = product.value("refused", "");
    order["orderStatus"] = order["orderErrReason"] == "" ? Checked : Refused;
    if (order["orderStatus"] != Checked) return;
    const std::string receipt =
        Json{{"order", order["orderId"]}, {"product", order["pid"]}, {"account", order["aid"]}}.dump();
    order["transactionReceipt"] = receipt;
    order["signature"] = issuer.Sign(receipt);
}

SdkService::Answer SdkService::ShowOrder(const std::string& aid, const std::string& id) {
    const auto order = state["orders"].find(id);
    if (order == state["orders"].end() || order->at("aid") != aid) return {404, {{"error", "no such order"}}};
    Check(*order);
    Save();
    return {200, *order};
}

SdkService::Answer SdkService::Consume(const std::string& aid, const std::string& id) {
    Answer answer = ShowOrder(aid, id);
    if (answer.status != 200) return answer;
    Json& order = state["orders"][id];
    if (order["orderStatus"] != Checked || order.value("consumed", false))
        return {409, {{"error", "there is nothing to hand over"}}};
    order["consumed"] = true;
    Save();
    return {200, order};
}

}  // namespace brawl

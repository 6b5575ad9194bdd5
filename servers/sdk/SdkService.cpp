#include "servers/sdk/SdkService.h"

#include <sodium.h>

#include <chrono>
#include <fstream>
#include <iostream>
#include <iterator>
#include <stdexcept>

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
constexpr double ordersPerSecond = 1 / 60., ordersAtOnce = 30;        // too, as somebody there may have many accounts
constexpr int64_t orderMilliseconds = 24 * 3600 * 1000;               // a game asks for its order within seconds
constexpr size_t largestRequest = 256 * 1024;
constexpr size_t longestProof = 200;           // of an older account
constexpr int64_t mostTried = 1000;            // of those accounts: it takes a while, and a stranger may make many
constexpr int64_t mostListed = 1000;           // of all accounts, those who came last
constexpr size_t largestRecord = 4096;         // of what one player may leave here
constexpr uintmax_t largestBook = 64'000'000;  // of reports or events, so that nobody fills the disk

// As the orders' records count.
enum { Checking = 1, Checked = 2, Refused = 3, WrongProduct = 7 };

int64_t Now() {
    return std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::system_clock::now().time_since_epoch())
        .count();
}

nlohmann::json ReadSettings(const std::filesystem::path& path) {
    std::ifstream file(path);
    if (!file) throw std::runtime_error(path.string() + " can't be opened");
    try {
        nlohmann::json settings = engine::ReadJson(std::string(std::istreambuf_iterator<char>(file), {}));
        // Every game needs these two keys. "at" throws if one is missing.
        for (const char* key : {"features", "lobby"}) settings.at(key);
        return settings;
    } catch (const nlohmann::json::exception& problem) {
        throw std::runtime_error(path.string() + " is damaged. " + problem.what());
    }
}

}  // namespace

const SdkService::Answer SdkService::strangersAnswer{401, {{"error", "sign in first"}}};

SdkService::SdkService(std::filesystem::path where, int port, bool isOpen)
    : folder(std::move(where)),
      settings(ReadSettings(folder / "sdk.json")),
      accounts(folder),
      reader(folder / "token.pub") {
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
    server.Post("/orders",
                own([this](Aid aid, const Json& json, const Request& request) { return Order(aid, json, request); }));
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
    server.Get("/accounts", own([this](Aid aid, const Json&, const Request&) { return ListAccounts(aid); }));
    server.Post("/profile",
                own([this](Aid aid, const Json& json, const Request&) { return KeepUnder(aid, "profile", json); }));
    server.Post("/scores", own([this](Aid aid, const Json& json, const Request&) {
                    const bool isScore = json.value("score", Json(0)).is_number();  // everybody reads it
                    return isScore ? KeepUnder(aid, "scores", json) : Answer{400, {{"error", "a score is a number"}}};
                }));
}

template <class Handle>
void SdkService::Serve(const httplib::Request& request, httplib::Response& response, bool needsToken, Handle handle) {
    std::string aid;  // of the signed-in account; empty for requests that need no token
    if (needsToken) {
        const auto claim = WhoAsks(request);
        if (!claim) return Give(response, strangersAnswer);
        aid = claim->aid;
    }
    if (request.body.size() > largestRecord) return Give(response, {413, {{"error", "that is too much to keep"}}});
    Answer answer{400, {{"error", "the request can't be read"}}};
    try {
        const Json json = request.body.empty() ? Json::object() : engine::ReadJson(request.body);
        std::lock_guard guard(mutex);
        Database::Transaction transaction(accounts);
        answer = handle(aid, json, request);
        if (answer.status == 200) transaction.Commit();
    } catch (const Json::exception&) {
    } catch (const std::exception& problem) {
        std::cerr << "sdk: " << problem.what() << std::endl;
        answer = {507, {{"error", "the account service can't keep this now"}}};
    }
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

// Accounts

/// Only the fingerprint of a device's secret is kept. Older games tell every machine the same one. A newer game has one
/// for this machine alone, and shows by "before" the older one, sealed by its fingerprint: whoever never heard it
/// learns nothing, and a copy of our state, or of another machine's, isn't enough to make one. From other machines it
/// is sealed by this one's certificate, too; without it, it may have been overheard elsewhere.
std::string SdkService::FindAccount(const Json& json, const httplib::Request& request) {
    const std::string device = Fingerprint(json.at("device").get<std::string>());
    std::string before = json.value("before", "");
    if (before.size() > longestProof) before.clear();
    const auto older = accounts.Ask("SELECT aid, device FROM accounts WHERE hasOwnSecret = 0 ORDER BY number LIMIT ?",
                                    {before.empty() ? 0 : mostTried});
    for (const Database::Row& account : older) {
        const std::string& known = account.Text(1);
        const auto isSealedBy = [&](const std::string& key) {
            return Fingerprint(engine::Unseal(before, key)) == known;
        };
        if (isSealedBy(known + certificate) || (!IsFromNetwork(request) && isSealedBy(known))) return account.Text(0);
    }
    const auto own = accounts.Ask("SELECT aid FROM accounts WHERE device = ?", {device});
    return own.empty() ? "" : own[0].Text(0);
}

bool SdkService::IsFromNetwork(const httplib::Request& request) const { return request.local_port == NetworkPort(); }

std::string SdkService::NewId(char letter, const std::string& taken) {
    std::string id;
    do id = letter + std::to_string(100'000'000 + randombytes_uniform(900'000'000));
    while (!accounts.Ask(taken, {id}).empty());
    return id;
}

SdkService::Answer SdkService::Start(const Json& json, const httplib::Request& request) {
    const std::string aid = FindAccount(json, request);
    const bool staysIn = !accounts.Ask("SELECT 1 FROM accounts WHERE aid = ? AND signedIn", {aid}).empty();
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
    if (aid.empty()) {
        if (IsFromNetwork(request) && !newcomers[request.remote_addr].Allows(1, newcomersPerSecond, newcomersAtOnce))
            return {429, {{"error", "too many new accounts come from your network"}}};
        aid = NewId('g', "SELECT 1 FROM accounts WHERE aid = ?");
        accounts.Ask("INSERT INTO accounts (aid) VALUES (?)", {aid});
        accounts.Ask("UPDATE accounts SET name = 'Guest ' || number WHERE aid = ?", {aid});
    }
    const Database::Row account = accounts.Ask("SELECT blocked, name FROM accounts WHERE aid = ?", {aid}).at(0);
    if (account.Number(0) != 0) return {403, {{"error", "this account is blocked"}}};
    const std::string wish = TidyName(json.value("name", ""), 64), name = wish.empty() ? account.Text(1) : wish;
    // Whoever comes with an older account may have begun a new one already.
    accounts.Ask("UPDATE accounts SET device = '' WHERE device = ?", {Fingerprint(device)});
    accounts.Ask("UPDATE accounts SET device = ?, hasOwnSecret = ?, name = ?, seen = ? WHERE aid = ?",
                 {Fingerprint(device), int64_t{json.contains("before")}, name, Now(), aid});
    accounts.SetSignedIn(aid, true);

    const int64_t until = Now() / 1000 + tokenSeconds;
    return {
        200,
        {{"aid", aid}, {"name", name}, {"token", accounts.issuer.Issue({aid, name, until})}, {"validUntil", until}}};
}

SdkService::Answer SdkService::Logout(const std::string& aid) {
    accounts.SetSignedIn(aid, false);
    return {200, Json::object()};
}

SdkService::Answer SdkService::ListAccounts(const std::string& aid) {
    Json list = Json::array();
    const auto listed = accounts.Ask(
        "SELECT aid, name, signedIn, scores FROM accounts"
        " WHERE aid = ? OR aid IN (SELECT aid FROM accounts ORDER BY seen DESC LIMIT ?) ORDER BY aid",
        {aid, mostListed});
    for (const Database::Row& account : listed) {
        list.push_back({{"accountId", account.Text(0)},
                        {"idType", "guest"},
                        {"nickname", account.Text(1)},
                        {"icon", ""},
                        {"inGame", account.Number(2) != 0},
                        {"rankScore", engine::ReadJson(account.Text(3)).value("score", 0.0)},
                        {"rank", 0},
                        {"remark", account.Text(0) == aid ? "me" : ""}});
    }
    return {200, list};
}

SdkService::Answer SdkService::KeepUnder(const std::string& aid, const std::string& what, const Json& request) {
    Json kept = engine::ReadJson(accounts.Ask("SELECT " + what + " FROM accounts WHERE aid = ?", {aid}).at(0).Text(0));
    kept.update(request);
    const std::string text = kept.dump();
    if (text.size() > largestRecord) return {413, {{"error", "that is too much to keep"}}};
    accounts.Ask("UPDATE accounts SET " + what + " = ? WHERE aid = ?", {text, aid});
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

SdkService::Answer SdkService::Order(const std::string& aid, const Json& wish, const httplib::Request& request) {
    if (!buyers[request.remote_addr].Allows(1, ordersPerSecond, ordersAtOnce))
        return {429, {{"error", "leave something for others"}}};
    accounts.Ask("DELETE FROM orders WHERE since < ?", {Now() - orderMilliseconds});
    const std::string id = NewId('o', "SELECT 1 FROM orders WHERE id = ?");
    const std::string pid = wish.at("product");
    Json order = {{"orderId", id},
                  {"sdkOrderId", id},
                  {"pid", pid},
                  {"productCurrentPrice", -1.0},
                  {"productCount", wish.value("count", 1)},
                  {"orderDesc", wish.value("desc", "")},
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
    accounts.Ask("INSERT INTO orders VALUES (?, ?, ?, ?)", {id, aid, order["since"].get<int64_t>(), order.dump()});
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
    order["signature"] = accounts.issuer.Sign(receipt);
}

SdkService::Answer SdkService::ShowOrder(const std::string& aid, const std::string& id) {
    const auto found = accounts.Ask("SELECT record FROM orders WHERE id = ? AND aid = ?", {id, aid});
    if (found.empty()) return {404, {{"error", "no such order"}}};
    Json order = engine::ReadJson(found[0].Text(0));
    Check(order);
    return {200, order};
}

SdkService::Answer SdkService::Consume(const std::string& aid, const std::string& id) {
    Answer answer = ShowOrder(aid, id);
    if (answer.status != 200) return answer;
    Json& order = answer.body;
    if (order["orderStatus"] != Checked || order.value("consumed", false))
        return {409, {{"error", "there is nothing to hand over"}}};
    order["consumed"] = true;
    accounts.Ask("UPDATE orders SET record = ? WHERE id = ?", {order.dump(), id});
    return answer;
}

}  // namespace brawl

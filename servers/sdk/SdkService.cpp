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
#include "servers/SanitizeText.h"
#include "servers/SelfSignedCertificate.h"

namespace brawl {

using engine::Fingerprint;

namespace {

constexpr int64_t tokenSeconds = 24 * 3600;
constexpr int64_t paymentCheckMilliseconds = 1000;
constexpr double newAccountsPerSecond = 1 / 60., newAccountBurst = 30;  // per address, as accounts are stored for ever
constexpr double ordersPerSecond = 1 / 60., orderBurst = 30;            // per address, as a user may have many accounts
constexpr int64_t orderLifetimeMilliseconds = 24 * 3600 * 1000;         // games need an order only for seconds
constexpr size_t maxRequestBytes = 256 * 1024;
constexpr size_t maxProofBytes = 200;          // of the field "before", see `FindAccount`
constexpr int64_t maxComparedAccounts = 1000;  // older accounts that `FindAccount` compares, because each takes time
constexpr int64_t maxListedAccounts = 1000;    // accounts in the answer to /accounts
constexpr size_t maxDataBytes = 4096;          // that one player may store
constexpr uintmax_t maxRecordFileBytes = 64'000'000;  // for reports and for events, so that they can't fill the disk

// Values of "orderStatus" in an order
enum { Checking = 1, Checked = 2, Refused = 3, WrongProduct = 7 };

int64_t Now() {
    return std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::system_clock::now().time_since_epoch())
        .count();
}

nlohmann::json ReadSettings(const std::filesystem::path& path) {
    std::ifstream file(path);
    if (!file) throw std::runtime_error("can't open " + path.string());
    try {
        nlohmann::json settings = engine::ReadJson(std::string(std::istreambuf_iterator<char>(file), {}));
        // Every game needs these two keys. "at" throws if one is missing.
        for (const char* key : {"features", "lobby"}) settings.at(key);
        return settings;
    } catch (const nlohmann::json::exception& problem) {
        throw std::runtime_error("can't read " + path.string() + ": " + problem.what());
    }
}

}  // namespace

const SdkService::Answer SdkService::notSignedIn{401, {{"error", "sign in first"}}};

SdkService::SdkService(std::filesystem::path where, int port, bool allowNetwork)
    : folder(std::move(where)),
      settings(ReadSettings(folder / "sdk.json")),
      accounts(folder),
      tokenVerifier(folder / "token.pub") {
    if (allowNetwork) {
        const std::string certificateFile = folder / "door.pem";
        certificate = SelfSignedCertificate(certificateFile).Pem();
        networkListener = std::make_unique<HttpListener>(certificateFile);
        AddHandlers(*networkListener->server);
        networkListener->Open("0.0.0.0", port == 0 ? 0 : port + 1);
    }
    AddHandlers(*localListener.server);
    localListener.Open("127.0.0.1", port);
}

SdkService::~SdkService() {}

int SdkService::Port() const { return localListener.Port(); }
int SdkService::NetworkPort() const { return networkListener ? networkListener->Port() : 0; }

void SdkService::AddHandlers(httplib::Server& server) {
    using httplib::Request;
    using httplib::Response;
    const auto withoutToken = [this](auto handle) {
        return
            [=, this](const Request& request, Response& response) { HandleRequest(request, response, false, handle); };
    };
    const auto withToken = [this](auto handle) {
        return
            [=, this](const Request& request, Response& response) { HandleRequest(request, response, true, handle); };
    };
    const auto appendTo = [this](const char* file) {
        return [=, this](const Request& request, Response& response) {
            SendAnswer(response, CheckToken(request) ? AppendRecord(file, request.body) : notSignedIn);
        };
    };
    using Aid = const std::string&;
    server.set_payload_max_length(maxRequestBytes);
    server.Get("/certificate", withoutToken([this](Aid, const Json&, const Request&) {
                   return Answer{200, {{"certificate", certificate}}};
               }));
    server.Post("/start",
                withoutToken([this](Aid, const Json& json, const Request& request) { return Start(json, request); }));
    server.Post("/login",
                withoutToken([this](Aid, const Json& json, const Request& request) { return Login(json, request); }));
    server.Get("/products", withoutToken([this](Aid, const Json&, const Request&) {
                   return Answer{200, settings.at("products")};
               }));
    server.Post("/reports", appendTo("reports.jsonl"));
    server.Post("/events", appendTo("events.jsonl"));
    server.Post("/logout", withToken([this](Aid aid, const Json&, const Request&) { return Logout(aid); }));
    server.Post("/orders", withToken([this](Aid aid, const Json& json, const Request& request) {
                    return CreateOrder(aid, json, request);
                }));
    const auto getOrder =
        withToken([this](Aid aid, const Json&, const Request& request) { return GetOrder(aid, request.matches[1]); });
    server.Get(R"(/orders/(\w+))", [getOrder](const Request& request, Response& response) {
        getOrder(request, response);
        if (response.status != 200) return;
        // Wait until the payment is checked, then answer with the result.
        std::this_thread::sleep_for(std::chrono::milliseconds(paymentCheckMilliseconds));
        getOrder(request, response);
    });
    server.Post(R"(/orders/(\w+)/consume)", withToken([this](Aid aid, const Json&, const Request& request) {
                    return ConsumeOrder(aid, request.matches[1]);
                }));
    server.Get("/accounts", withToken([this](Aid aid, const Json&, const Request&) { return ListAccounts(aid); }));
    server.Post("/profile", withToken([this](Aid aid, const Json& json, const Request&) {
                    return UpdateAccount(aid, "profile", json);
                }));
    server.Post(
        "/scores", withToken([this](Aid aid, const Json& json, const Request&) {
            const bool isScore = json.value("score", Json(0)).is_number();  // other players' games read it
            return isScore ? UpdateAccount(aid, "scores", json) : Answer{400, {{"error", "a score is a number"}}};
        }));
}

template <class Handle>
void SdkService::HandleRequest(const httplib::Request& request, httplib::Response& response, bool needsToken,
                               Handle handle) {
    std::string aid;  // of the signed-in account; empty for requests that need no token
    if (needsToken) {
        const auto claim = CheckToken(request);
        if (!claim) return SendAnswer(response, notSignedIn);
        aid = claim->aid;
    }
    if (request.body.size() > maxDataBytes) return SendAnswer(response, {413, {{"error", "the data is too large"}}});
    Answer answer{400, {{"error", "the request is invalid"}}};
    try {
        const Json json = request.body.empty() ? Json::object() : engine::ReadJson(request.body);
        std::lock_guard guard(mutex);
        Database::Transaction transaction(accounts);
        answer = handle(aid, json, request);
        if (answer.status == 200) transaction.Commit();
    } catch (const Json::exception&) {
    } catch (const std::exception& problem) {
        std::cerr << "sdk: " << problem.what() << std::endl;
        answer = {507, {{"error", "the account service can't save data at the moment"}}};
    }
    SendAnswer(response, answer);
}

std::optional<AccountClaim> SdkService::CheckToken(const httplib::Request& request) {
    std::lock_guard guard(mutex);
    return tokenVerifier.Verify(request.get_header_value("Authorization"));
}

void SdkService::SendAnswer(httplib::Response& response, const Answer& answer) {
    response.status = answer.status;
    response.set_content(answer.body.dump(), "application/json");
}

// Accounts

/// Returns the id of the account that belongs to the client's device, or an empty text.
///
/// Each device has a secret, of which only the fingerprint is stored. Older games use the same secret for all servers.
/// Newer games have one for each server. They prove that an older account is theirs by the field "before": the older
/// secret, encrypted with its own fingerprint. Whoever has only a copy of this database knows the fingerprint, but
/// can't create that field without the secret.
///
/// In requests from other machines, the key also includes this server's certificate. Otherwise another server that has
/// received the field could use it to sign in here.
std::string SdkService::FindAccount(const Json& json, const httplib::Request& request) {
    const std::string fingerprint = Fingerprint(json.at("device").get<std::string>());
    std::string before = json.value("before", "");
    if (before.size() > maxProofBytes) before.clear();
    const auto olderAccounts =
        accounts.Run("SELECT aid, device FROM accounts WHERE hasOwnSecret = 0 ORDER BY number LIMIT ?",
                     {before.empty() ? 0 : maxComparedAccounts});
    for (const Database::Row& account : olderAccounts) {
        const std::string& oldFingerprint = account.Text(1);
        const auto isSealedBy = [&](const std::string& key) {
            return Fingerprint(engine::Unseal(before, key)) == oldFingerprint;
        };
        if (isSealedBy(oldFingerprint + certificate) || (!IsFromNetwork(request) && isSealedBy(oldFingerprint)))
            return account.Text(0);
    }
    const auto found = accounts.Run("SELECT aid FROM accounts WHERE device = ?", {fingerprint});
    return found.empty() ? "" : found[0].Text(0);
}

bool SdkService::IsFromNetwork(const httplib::Request& request) const { return request.local_port == NetworkPort(); }

std::string SdkService::CreateId(char prefix, const std::string& findExisting) {
    std::string id;
    do id = prefix + std::to_string(100'000'000 + randombytes_uniform(900'000'000));
    while (!accounts.Run(findExisting, {id}).empty());
    return id;
}

SdkService::Answer SdkService::Start(const Json& json, const httplib::Request& request) {
    const std::string aid = FindAccount(json, request);
    const bool staysIn = !accounts.Run("SELECT 1 FROM accounts WHERE aid = ? AND signedIn", {aid}).empty();
    Json lobby = settings.at("lobby");
    if (IsFromNetwork(request) && lobby.contains("networkPort")) {
        // The lobby runs on the same machine, so the client reaches it by the same host name as this service.
        const std::string host = request.get_header_value("Host");
        const int lobbyPort = lobby.at("networkPort");
        lobby = {{"url", host.substr(0, host.rfind(':')) + ":" + std::to_string(lobbyPort)}, {"tls", true}};
    }
    return {200, {{"features", settings.at("features")}, {"lobby", lobby}, {"staysIn", staysIn}}};
}

// Supports only guest accounts, which belong to a device. Accounts of other services are refused.
SdkService::Answer SdkService::Login(const Json& json, const httplib::Request& request) {
    const std::string device = json.at("device"), channel = json.value("channel", "");
    if (!channel.empty() && channel != "guest")
        return {403, {{"error", "this service doesn't support accounts of " + channel}}};
    if (device.size() < 16) return {403, {{"error", "the secret of a device needs at least 16 characters"}}};

    std::string aid = FindAccount(json, request);
    if (aid.empty()) {
        if (IsFromNetwork(request) &&
            !newAccountLimits[request.remote_addr].Allow(1, newAccountsPerSecond, newAccountBurst))
            return {429, {{"error", "too many new accounts come from your network"}}};
        aid = CreateId('g', "SELECT 1 FROM accounts WHERE aid = ?");
        accounts.Run("INSERT INTO accounts (aid) VALUES (?)", {aid});
        accounts.Run("UPDATE accounts SET name = 'Guest ' || number WHERE aid = ?", {aid});
    }
    const Database::Row account = accounts.Run("SELECT blocked, name FROM accounts WHERE aid = ?", {aid}).at(0);
    if (account.Number(0) != 0) return {403, {{"error", "this account is blocked"}}};
    const std::string newName = SanitizeText(json.value("name", ""), 64);
    const std::string name = newName.empty() ? account.Text(1) : newName;
    // Remove the device from any other account: it may have got a new one before it proved that an older one is its
    // own.
    accounts.Run("UPDATE accounts SET device = '' WHERE device = ?", {Fingerprint(device)});
    accounts.Run("UPDATE accounts SET device = ?, hasOwnSecret = ?, name = ?, seen = ? WHERE aid = ?",
                 {Fingerprint(device), int64_t{json.contains("before")}, name, Now(), aid});
    accounts.SetSignedIn(aid, true);

    const int64_t until = Now() / 1000 + tokenSeconds;
    return {200,
            {{"aid", aid},
             {"name", name},
             {"token", accounts.issuer.IssueToken({aid, name, until})},
             {"validUntil", until}}};
}

SdkService::Answer SdkService::Logout(const std::string& aid) {
    accounts.SetSignedIn(aid, false);
    return {200, Json::object()};
}

SdkService::Answer SdkService::ListAccounts(const std::string& aid) {
    Json list = Json::array();
    const auto listed = accounts.Run(
        "SELECT aid, name, signedIn, scores FROM accounts"
        " WHERE aid = ? OR aid IN (SELECT aid FROM accounts ORDER BY seen DESC LIMIT ?) ORDER BY aid",
        {aid, maxListedAccounts});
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

SdkService::Answer SdkService::UpdateAccount(const std::string& aid, const std::string& column, const Json& changes) {
    Json data =
        engine::ReadJson(accounts.Run("SELECT " + column + " FROM accounts WHERE aid = ?", {aid}).at(0).Text(0));
    data.update(changes);
    const std::string text = data.dump();
    if (text.size() > maxDataBytes) return {413, {{"error", "the data is too large"}}};
    accounts.Run("UPDATE accounts SET " + column + " = ? WHERE aid = ?", {text, aid});
    return {200, Json::object()};
}

/// Adds a report or event to a file. Parsing a long one needs twenty times its size in memory, so only one is parsed at
/// a time. The separate mutex lets other requests continue meanwhile.
SdkService::Answer SdkService::AppendRecord(const char* file, const std::string& text) try {
    std::lock_guard guard(recordsMutex);
    std::ofstream output(folder / file, std::ios::app);
    if (static_cast<uintmax_t>(output.tellp()) > maxRecordFileBytes)
        return {507, {{"error", "the service can't store more reports"}}};
    output << engine::ReadJson(text).dump() << std::endl;
    return output ? Answer{200, Json::object()} : Answer{507, {{"error", "the disk is full"}}};
} catch (const Json::exception&) {
    return {400, {{"error", "the request is invalid"}}};
}

// Shop

SdkService::Answer SdkService::CreateOrder(const std::string& aid, const Json& json, const httplib::Request& request) {
    if (!orderLimits[request.remote_addr].Allow(1, ordersPerSecond, orderBurst))
        return {429, {{"error", "too many orders come from your network"}}};
    accounts.Run("DELETE FROM orders WHERE since < ?", {Now() - orderLifetimeMilliseconds});
    const std::string id = CreateId('o', "SELECT 1 FROM orders WHERE id = ?");
    const std::string pid = json.at("product");
    Json order = {{"orderId", id},
                  {"sdkOrderId", id},
                  {"pid", pid},
                  {"productCurrentPrice", -1.0},
                  {"productCount", json.value("count", 1)},
                  {"orderDesc", json.value("desc", "")},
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
    accounts.Run("INSERT INTO orders VALUES (?, ?, ?, ?)", {id, aid, order["since"].get<int64_t>(), order.dump()});
    return {200, order};
}

/// Finishes the check of a payment when it has lasted a second. It fails for products that have the setting "refused".
void SdkService::CheckPayment(Json& order) const {
    if (order["orderStatus"] != Checking || Now() - order["since"].get<int64_t>() < paymentCheckMilliseconds) return;
    for (const Json& product : settings.at("products"))
        if (product.at("id") == order["pid"]) order["orderErrReason"] = product.value("refused", "");
    order["orderStatus"] = order["orderErrReason"] == "" ? Checked : Refused;
    if (order["orderStatus"] != Checked) return;
    const std::string receipt =
        Json{{"order", order["orderId"]}, {"product", order["pid"]}, {"account", order["aid"]}}.dump();
    order["transactionReceipt"] = receipt;
    order["signature"] = accounts.issuer.Sign(receipt);
}

SdkService::Answer SdkService::GetOrder(const std::string& aid, const std::string& id) {
    const auto found = accounts.Run("SELECT record FROM orders WHERE id = ? AND aid = ?", {id, aid});
    if (found.empty()) return {404, {{"error", "no such order"}}};
    Json order = engine::ReadJson(found[0].Text(0));
    CheckPayment(order);
    return {200, order};
}

SdkService::Answer SdkService::ConsumeOrder(const std::string& aid, const std::string& id) {
    Answer answer = GetOrder(aid, id);
    if (answer.status != 200) return answer;
    Json& order = answer.body;
    if (order["orderStatus"] != Checked || order.value("consumed", false))
        return {409, {{"error", "the order isn't paid or was already delivered"}}};
    order["consumed"] = true;
    accounts.Run("UPDATE orders SET record = ? WHERE id = ?", {order.dump(), id});
    return answer;
}

}  // namespace brawl

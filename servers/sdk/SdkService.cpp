#include "servers/sdk/SdkService.h"

#include <sodium.h>

#include <cerrno>
#include <chrono>
#include <cstring>
#include <fstream>
#include <iostream>
#include <iterator>
#include <stdexcept>

#include "engine/store/Encryption.h"
#include "engine/store/Fingerprint.h"
#include "engine/store/Json.h"
#include "engine/types/SanitizeText.h"
#include "servers/SelfSignedCertificate.h"

namespace brawl {

using engine::Fingerprint;

namespace {

constexpr int64_t kTokenSeconds = 24 * 3600;
constexpr int64_t kPaymentCheckMilliseconds = 1000;
constexpr double kNewAccountsPerSecond = 1 / 60., kNewAccountBurst = 30;  // per address; accounts are never deleted
constexpr double kOrdersPerSecond = 1 / 60., kOrderBurst = 30;            // per address; a user may have many accounts
constexpr int64_t kOrderLifetimeMilliseconds = 24 * 3600 * 1000;          // games need an order only for seconds
constexpr size_t kMaxRequestBytes = 256 * 1024;
constexpr size_t kMaxProofBytes = 200;          // of the field "before", which proves that an account is the client's
constexpr int64_t kMaxComparedAccounts = 1000;  // older accounts that a sign-in checks; each takes time
constexpr int64_t kMaxListedAccounts = 1000;    // accounts in the answer to /accounts
constexpr size_t kMaxDataBytes = 4096;          // data of one player
constexpr uintmax_t kMaxRecordFileBytes = 64'000'000;  // for each file of reports or events

// Values of "orderStatus" in an order
enum { Checking = 1, Checked = 2, Refused = 3, WrongProduct = 7 };

int64_t Now() {
    return std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::system_clock::now().time_since_epoch())
        .count();
}

/// Returns the port for other computers. For the usual port 8091, this is 8092, to which games connect.
int GetNetworkPort(int localPort) { return localPort == 0 ? 0 : localPort + 1; }

nlohmann::json ReadSettings(const std::filesystem::path& path) {
    std::ifstream file(path);
    if (!file) throw std::runtime_error("can't open " + path.string() + ": " + std::strerror(errno));
    try {
        nlohmann::json settings = engine::ReadJson(std::string(std::istreambuf_iterator<char>(file), {}));
        // Check that the settings contain the two keys that every game needs: "at" throws if a key is missing.
        for (const char* key : {"features", "lobby"}) settings.at(key);
        return settings;
    } catch (const nlohmann::json::exception& problem) {
        throw std::runtime_error("can't read " + path.string() + ": " + engine::DescribeJsonError(problem));
    }
}

}  // namespace

const SdkService::Answer SdkService::kNotSignedIn{401, {{"error", "sign in first"}}};

SdkService::SdkService(std::filesystem::path settingsFolder, int port, bool allowNetwork)
    : folder(std::move(settingsFolder)),
      settings(ReadSettings(folder / "sdk.json")),
      accounts(folder),
      tokenVerifier(folder / "token.pub") {
    if (allowNetwork) {
        const std::string certificateFile = folder / "door.pem";
        certificate = SelfSignedCertificate(certificateFile).Pem();
        networkListener = std::make_unique<HttpListener>(certificateFile);
        AddHandlers(*networkListener->server);
        networkListener->Open("0.0.0.0", GetNetworkPort(port));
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
            SendAnswer(response, CheckToken(request) ? AppendRecord(file, request.body) : kNotSignedIn);
        };
    };
    using Aid = const std::string&;
    server.set_payload_max_length(kMaxRequestBytes);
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
        std::this_thread::sleep_for(std::chrono::milliseconds(kPaymentCheckMilliseconds));
        getOrder(request, response);
    });
    server.Post(R"(/orders/(\w+)/consume)", withToken([this](Aid aid, const Json&, const Request& request) {
                    return MarkOrderDelivered(aid, request.matches[1]);
                }));
    server.Get("/accounts",
               withToken([this](Aid aid, const Json&, const Request&) { return ListRecentAccounts(aid); }));
    server.Post("/profile", withToken([this](Aid aid, const Json& json, const Request&) {
                    return UpdateAccount(aid, "profile", json);
                }));
    server.Post(
        "/scores", withToken([this](Aid aid, const Json& json, const Request&) {
            const bool isScore = json.value("score", Json(0)).is_number();  // other players' games read the score
            return isScore ? UpdateAccount(aid, "scores", json) : Answer{400, {{"error", "a score is a number"}}};
        }));
}

template <class Handle>
void SdkService::HandleRequest(const httplib::Request& request, httplib::Response& response, bool needsToken,
                               Handle handler) {
    std::string aid;  // of the signed-in account; empty for requests that need no token
    if (needsToken) {
        const auto claim = CheckToken(request);
        if (!claim) return SendAnswer(response, kNotSignedIn);
        aid = claim->aid;
    }
    if (request.body.size() > kMaxDataBytes) return SendAnswer(response, {413, {{"error", "the data is too large"}}});
    Answer answer{400, {{"error", "the request is invalid"}}};
    try {
        const Json json = request.body.empty() ? Json::object() : engine::ReadJson(request.body);
        std::lock_guard guard(mutex);
        Database::Transaction transaction(accounts);
        answer = handler(aid, json, request);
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

/// Returns the id of the account that belongs to the client's device, or an empty text if there is none.
///
/// Each device has a secret, and the server stores only the fingerprint of this secret. Older games use the same secret
/// for all servers. Newer games use a different secret for each server. To prove that an older account is theirs, they
/// send the field "before": the older secret, encrypted with its own fingerprint. An attacker who has a copy of this
/// database knows the fingerprint, but can't create this field without the secret.
///
/// In requests from other computers, the encryption key also contains this server's certificate. Otherwise, another
/// server that has received the field could use it to sign in here.
std::string SdkService::FindAccountOfDevice(const Json& body, const httplib::Request& request) {
    const std::string fingerprint = Fingerprint(body.at("device").get<std::string>());
    std::string before = body.value("before", "");
    if (before.size() > kMaxProofBytes) before.clear();
    const auto olderAccounts =
        accounts.Run("SELECT aid, device FROM accounts WHERE hasOwnSecret = 0 ORDER BY number LIMIT ?",
                     {before.empty() ? 0 : kMaxComparedAccounts});
    for (const Database::Row& account : olderAccounts) {
        const std::string& oldFingerprint = account.Text(1);
        const auto isEncryptedWith = [&](const std::string& key) {
            return Fingerprint(engine::DecryptText(before, key)) == oldFingerprint;
        };
        if (isEncryptedWith(oldFingerprint + certificate) ||
            (!IsFromOtherComputer(request) && isEncryptedWith(oldFingerprint)))
            return account.Text(0);
    }
    const auto found = accounts.Run("SELECT aid FROM accounts WHERE device = ?", {fingerprint});
    return found.empty() ? "" : found[0].Text(0);
}

bool SdkService::IsFromOtherComputer(const httplib::Request& request) const {
    return request.local_port == NetworkPort();
}

std::string SdkService::CreateUniqueId(char prefix, const std::string& existsQuery) {
    std::string id;
    do id = prefix + std::to_string(100'000'000 + randombytes_uniform(900'000'000));
    while (!accounts.Run(existsQuery, {id}).empty());
    return id;
}

SdkService::Answer SdkService::Start(const Json& body, const httplib::Request& request) {
    const std::string aid = FindAccountOfDevice(body, request);
    const bool isSignedIn = !accounts.Run("SELECT 1 FROM accounts WHERE aid = ? AND signedIn", {aid}).empty();
    Json lobby = settings.at("lobby");
    if (IsFromOtherComputer(request) && lobby.contains("networkPort")) {
        // The lobby runs on the same computer, so the client reaches it by the same host name as this service.
        const std::string host = request.get_header_value("Host");
        const int lobbyPort = lobby.at("networkPort");
        lobby = {{"url", host.substr(0, host.rfind(':')) + ":" + std::to_string(lobbyPort)}, {"tls", true}};
    }
    return {200, {{"features", settings.at("features")}, {"lobby", lobby}, {"staysIn", isSignedIn}}};
}

// Signs a player in. Supports only guest accounts, which belong to a device. Accounts of other services are refused.
SdkService::Answer SdkService::Login(const Json& body, const httplib::Request& request) {
    const std::string device = body.at("device"), channel = body.value("channel", "");
    if (!channel.empty() && channel != "guest")
        return {403, {{"error", "this service doesn't support accounts of " + channel}}};
    if (device.size() < 16) return {403, {{"error", "the secret of a device needs at least 16 characters"}}};

    std::string aid = FindAccountOfDevice(body, request), requestedName = body.value("name", "");
    if (aid.empty()) {
        if (IsFromOtherComputer(request) &&
            !newAccountLimits[request.remote_addr].Allow(1, kNewAccountsPerSecond, kNewAccountBurst))
            return {429, {{"error", "too many new accounts. Try again later"}}};
        aid = CreateUniqueId('g', "SELECT 1 FROM accounts WHERE aid = ?");
        accounts.Run("INSERT INTO accounts (aid) VALUES (?)", {aid});
        accounts.Run("UPDATE accounts SET name = 'Guest ' || number WHERE aid = ?", {aid});
        if (requestedName.empty()) requestedName = body.value("nameForNewAccount", "");
    }
    const Database::Row account = accounts.Run("SELECT blocked, name FROM accounts WHERE aid = ?", {aid}).at(0);
    if (account.Number(0) != 0) return {403, {{"error", "this account is blocked"}}};
    const std::string newName = SanitizeText(requestedName, 64);
    const std::string name = newName.empty() ? account.Text(1) : newName;
    // Each device has only one account. It may have used another one until now, and then got back an older account with
    // the field "before". Remove the device from that other account.
    accounts.Run("UPDATE accounts SET device = '' WHERE device = ?", {Fingerprint(device)});
    accounts.Run("UPDATE accounts SET device = ?, hasOwnSecret = ?, name = ?, seen = ? WHERE aid = ?",
                 {Fingerprint(device), int64_t{body.contains("before")}, name, Now(), aid});
    accounts.SetSignedIn(aid, true);

    const int64_t until = Now() / 1000 + kTokenSeconds;
    return {200,
            {{"aid", aid},
             {"name", name},
             {"token", accounts.issuer.IssueToken({aid, name, until})},
             {"validUntil", until}}};
}

SdkService::Answer SdkService::Logout(const std::string& accountId) {
    accounts.SetSignedIn(accountId, false);
    return {200, Json::object()};
}

SdkService::Answer SdkService::ListRecentAccounts(const std::string& callerId) {
    Json list = Json::array();
    const auto listed = accounts.Run(
        "SELECT aid, name, signedIn, scores FROM accounts"
        " WHERE aid = ? OR aid IN (SELECT aid FROM accounts ORDER BY seen DESC LIMIT ?) ORDER BY aid",
        {callerId, kMaxListedAccounts});
    for (const Database::Row& account : listed) {
        list.push_back({{"accountId", account.Text(0)},
                        {"idType", "guest"},
                        {"nickname", account.Text(1)},
                        {"icon", ""},
                        {"inGame", account.Number(2) != 0},
                        {"rankScore", engine::ReadJson(account.Text(3)).value("score", 0.0)},
                        {"rank", 0},
                        {"remark", account.Text(0) == callerId ? "me" : ""}});
    }
    return {200, list};
}

SdkService::Answer SdkService::UpdateAccount(const std::string& accountId, const std::string& column,
                                             const Json& changes) {
    Json data =
        engine::ReadJson(accounts.Run("SELECT " + column + " FROM accounts WHERE aid = ?", {accountId}).at(0).Text(0));
    data.update(changes);
    const std::string text = data.dump();
    if (text.size() > kMaxDataBytes) return {413, {{"error", "the data is too large"}}};
    accounts.Run("UPDATE accounts SET " + column + " = ? WHERE aid = ?", {text, accountId});
    return {200, Json::object()};
}

/// Appends a report or event to a file. Parsing one needs up to twenty times its size in memory, so only one is parsed
/// at a time. `recordsMutex` is separate from `mutex`, so that other requests don't have to wait for this.
SdkService::Answer SdkService::AppendRecord(const char* fileName, const std::string& record) try {
    std::lock_guard guard(recordsMutex);
    std::ofstream output(folder / fileName, std::ios::app);
    if (static_cast<uintmax_t>(output.tellp()) > kMaxRecordFileBytes)
        return {507, {{"error", "the service can't store more reports"}}};
    output << engine::ReadJson(record).dump() << std::endl;
    return output ? Answer{200, Json::object()} : Answer{507, {{"error", "the disk is full"}}};
} catch (const Json::exception&) {
    return {400, {{"error", "the request is invalid"}}};
}

// Shop

SdkService::Answer SdkService::CreateOrder(const std::string& accountId, const Json& body,
                                           const httplib::Request& request) {
    if (!orderLimits[request.remote_addr].Allow(1, kOrdersPerSecond, kOrderBurst))
        return {429, {{"error", "too many orders come from your network"}}};
    accounts.Run("DELETE FROM orders WHERE since < ?", {Now() - kOrderLifetimeMilliseconds});
    const std::string id = CreateUniqueId('o', "SELECT 1 FROM orders WHERE id = ?");
    const std::string pid = body.at("product");
    Json order = {{"orderId", id},
                  {"sdkOrderId", id},
                  {"pid", pid},
                  {"productCurrentPrice", -1.0},
                  {"productCount", body.value("count", 1)},
                  {"orderDesc", body.value("desc", "")},
                  {"orderStatus", WrongProduct},
                  {"orderErrReason", "no such product"},
                  {"orderEtc", ""},
                  {"orderChannel", "test purchase"},
                  {"aid", accountId},
                  {"since", Now()}};
    for (const Json& product : settings.at("products")) {
        if (product.at("id") != pid) continue;
        order["productCurrentPrice"] = product.at("price");
        order["orderStatus"] = Checking;
        order["orderErrReason"] = "";
    }
    accounts.Run("INSERT INTO orders VALUES (?, ?, ?, ?)",
                 {id, accountId, order["since"].get<int64_t>(), order.dump()});
    return {200, order};
}

/// Finishes the check of an order's payment one second after the order was created. Payments for products with the
/// setting "refused" fail.
void SdkService::UpdatePaymentStatus(Json& order) const {
    if (order["orderStatus"] != Checking || Now() - order["since"].get<int64_t>() < kPaymentCheckMilliseconds) return;
    for (const Json& product : settings.at("products"))
        if (product.at("id") == order["pid"]) order["orderErrReason"] = product.value("refused", "");
    order["orderStatus"] = order["orderErrReason"] == "" ? Checked : Refused;
    if (order["orderStatus"] != Checked) return;
    const std::string receipt =
        Json{{"order", order["orderId"]}, {"product", order["pid"]}, {"account", order["aid"]}}.dump();
    order["transactionReceipt"] = receipt;
    order["signature"] = accounts.issuer.Sign(receipt);
}

SdkService::Answer SdkService::GetOrder(const std::string& accountId, const std::string& orderId) {
    const auto found = accounts.Run("SELECT record FROM orders WHERE id = ? AND aid = ?", {orderId, accountId});
    if (found.empty()) return {404, {{"error", "no such order"}}};
    Json order = engine::ReadJson(found[0].Text(0));
    UpdatePaymentStatus(order);
    return {200, order};
}

SdkService::Answer SdkService::MarkOrderDelivered(const std::string& accountId, const std::string& orderId) {
    Answer answer = GetOrder(accountId, orderId);
    if (answer.status != 200) return answer;
    Json& order = answer.body;
    if (order["orderStatus"] != Checked || order.value("consumed", false))
        return {409, {{"error", "the order isn't paid or was already delivered"}}};
    order["consumed"] = true;
    accounts.Run("UPDATE orders SET record = ? WHERE id = ?", {order.dump(), orderId});
    return answer;
}

}  // namespace brawl

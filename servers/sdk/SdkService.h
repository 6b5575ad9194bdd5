#pragma once

#include <httplib.h>

#include <filesystem>
#include <map>
#include <memory>
#include <mutex>
#include <nlohmann/json.hpp>
#include <optional>
#include <string>

#include "servers/HttpListener.h"
#include "servers/RateLimiter.h"
#include "servers/sdk/Accounts.h"

namespace brawl {

/// A small replacement for the account service of a publisher, for play at home, development and tests. It manages
/// accounts, has a shop in which nothing costs real money, and stores reports. By default, only this computer can
/// connect. Other computers can optionally connect by HTTPS on a second port.
///
///     GET  /certificate                       the certificate by which other computers recognize this one
///     POST /start     {device, before}        features, the lobby's address, whether the device is signed in
///     POST /login     {…, channel, name}      signs in; returns the account and its token
///     POST /logout
///     GET  /products                          the products in the shop
///     POST /orders    {product, count, …}     creates an order, whose payment is then checked for a second
///     GET  /orders/ID                         the order, after its payment was checked
///     POST /orders/ID/consume                 marks a paid order as delivered
///     GET  /accounts                          the accounts that signed in last, and which are still signed in
///     POST /profile, /scores, /events, /reports
///
/// /login renames the account if `name` isn't empty. A new account gets the field `nameForNewAccount` otherwise.
///
/// All requests except /certificate, /start, /login and /products need the token in the header "Authorization". The
/// lobby accepts the same token.
class SdkService {
public:
    /// Reads "sdk.json" from the folder and starts the service. Port 0 selects a free port. `allowNetwork` lets other
    /// computers connect. The certificate for these connections is stored in the folder, in "door.pem".
    SdkService(std::filesystem::path settingsFolder, int port, bool allowNetwork = false);
    ~SdkService();
    SdkService(const SdkService&) = delete;
    SdkService& operator=(const SdkService&) = delete;

    int Port() const;
    int NetworkPort() const;  ///< port for other computers, or 0 if they can't connect

private:
    using Json = nlohmann::json;

    /// The HTTP status and the body of an answer.
    struct Answer {
        int status;
        Json body;
    };

    void AddHandlers(httplib::Server& server);

    Answer Start(const Json& body, const httplib::Request& request);
    Answer Login(const Json& body, const httplib::Request& request);
    Answer Logout(const std::string& accountId);
    Answer CreateOrder(const std::string& accountId, const Json& body, const httplib::Request& request);
    Answer GetOrder(const std::string& accountId, const std::string& orderId);
    Answer MarkOrderDelivered(const std::string& accountId, const std::string& orderId);
    Answer ListRecentAccounts(const std::string& callerId);
    Answer UpdateAccount(const std::string& accountId, const std::string& column, const Json& changes);
    Answer AppendRecord(const char* fileName, const std::string& record);

    /// Calls `handler` within a database transaction and sends its answer as JSON. Sends an error instead if the
    /// request is invalid, or if it needs a token and has no valid one.
    template <class Handle>
    void HandleRequest(const httplib::Request& request, httplib::Response& response, bool needsToken, Handle handler);

    std::optional<AccountClaim> CheckToken(const httplib::Request& request);
    static void SendAnswer(httplib::Response& response, const Answer& answer);
    static const Answer kNotSignedIn;

    void UpdatePaymentStatus(Json& order) const;
    std::string FindAccountOfDevice(const Json& body, const httplib::Request& request);
    bool IsFromOtherComputer(const httplib::Request& request) const;
    /// Returns a new id, which consists of the prefix and a random number. `existsQuery` is an SQL query that finds the
    /// id if it is already in use.
    ///
    /// The number is random, because consecutive numbers would start again if the database was lost. New players would
    /// then get the lobby accounts of others.
    std::string CreateUniqueId(char prefix, const std::string& existsQuery);

    std::filesystem::path folder;
    Json settings;
    Accounts accounts;
    TokenVerifier tokenVerifier;
    std::string certificate;  // for other computers, in PEM format
    std::mutex mutex;         // held while a request is handled, because requests arrive on several threads
    std::mutex recordsMutex;  // held while a report or event is written
    std::map<std::string, RateLimiter> newAccountLimits, orderLimits;  // by address
    HttpListener localListener;
    std::unique_ptr<HttpListener> networkListener;
};

}  // namespace brawl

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

/// A small replacement for the account service of a publisher, for play at home, development and tests. It offers
/// accounts, a shop in which nothing costs real money, and stores reports. Accounts and orders are in "accounts.db". By
/// default, only this machine can connect. Optionally, other machines can, too, by HTTPS on a second port.
///
///     GET  /certificate                       the certificate by which other machines recognise this one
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
/// All requests except /certificate, /start, /login and /products need the token in the header "Authorization". The
/// lobby accepts the same token.
class SdkService {
public:
    /// Reads "sdk.json" in the folder. Port 0 selects a free port. With `allowNetwork`, other machines can connect,
    /// too, and the folder contains the certificate for that, "door.pem".
    SdkService(std::filesystem::path folder, int port, bool allowNetwork = false);
    ~SdkService();
    SdkService(const SdkService&) = delete;
    SdkService& operator=(const SdkService&) = delete;

    int Port() const;
    int NetworkPort() const;  ///< for other machines; 0 = they can't connect

private:
    using Json = nlohmann::json;

    /// The HTTP status and the body of an answer.
    struct Answer {
        int status;
        Json body;
    };

    void AddHandlers(httplib::Server& server);

    Answer Start(const Json& json, const httplib::Request& request);
    Answer Login(const Json& json, const httplib::Request& request);
    Answer Logout(const std::string& aid);
    Answer CreateOrder(const std::string& aid, const Json& json, const httplib::Request& request);
    Answer GetOrder(const std::string& aid, const std::string& id);
    Answer ConsumeOrder(const std::string& aid, const std::string& id);
    Answer ListAccounts(const std::string& aid);
    Answer UpdateAccount(const std::string& aid, const std::string& column, const Json& changes);
    Answer AppendRecord(const char* file, const std::string& text);

    /// Calls `handle` within a database transaction and sends its answer as JSON. Sends an error instead if the request
    /// isn't valid, or needs a token and has none.
    template <class Handle>
    void HandleRequest(const httplib::Request& request, httplib::Response& response, bool needsToken, Handle handle);

    std::optional<AccountClaim> CheckToken(const httplib::Request& request);
    static void SendAnswer(httplib::Response& response, const Answer& answer);
    static const Answer notSignedIn;

    void CheckPayment(Json& order) const;
    std::string FindAccount(const Json& json, const httplib::Request& request);
    bool IsFromNetwork(const httplib::Request& request) const;
    /// Returns a new id: the prefix and a random number. If the database is lost, consecutive numbers would start
    /// again, and new players would get the old accounts in the lobby. `findExisting` is an SQL query that finds the id
    /// if it is in use.
    std::string CreateId(char prefix, const std::string& findExisting);

    std::filesystem::path folder;
    Json settings;
    Accounts accounts;
    TokenVerifier tokenVerifier;
    std::string certificate;  // for other machines, in PEM format
    std::mutex mutex;         // held for each request, because they arrive on several threads
    std::mutex recordsMutex;  // held while a report or event is written
    std::map<std::string, RateLimiter> newAccountLimits, orderLimits;  // by address
    HttpListener localListener;
    std::unique_ptr<HttpListener> networkListener;
};

}  // namespace brawl

#pragma once

#include <httplib.h>

#include <filesystem>
#include <map>
#include <memory>
#include <mutex>
#include <nlohmann/json.hpp>
#include <optional>
#include <string>

#include "servers/Door.h"
#include "servers/Tally.h"
#include "servers/sdk/Accounts.h"

namespace brawl {

/// A publisher's service in small, for play at home, development and tests: accounts, a shop that sells nothing for
/// nothing, reports. What it is told it keeps in "accounts.db". It listens on this machine only; when it is asked to,
/// it opens a second door, for other machines, through which everything goes encrypted.
///
///     GET  /certificate                       by which other machines know this one again
///     POST /start     {device, before}        what this service offers, and whether it knows the device
///     POST /login     {…, channel, name}      the account and a token that the lobby takes as well
///     POST /logout
///     GET  /products                          what can be ordered
///     POST /orders    {product, count, …}     an order, which is then checked for a second
///     GET  /orders/ID                         the order, once it is checked
///     POST /orders/ID/consume
///     GET  /accounts                          who came last, and who of them plays now
///     POST /profile, /scores, /events, /reports
///
/// Whoever asks for more than the first three and the products shows the token as "Authorization".
class SdkService {
public:
    /// Reads "sdk.json" in the folder; port 0 takes a free one. The door's certificate is "door.pem" there.
    SdkService(std::filesystem::path folder, int port, bool isOpen = false);
    ~SdkService();
    SdkService(const SdkService&) = delete;
    SdkService& operator=(const SdkService&) = delete;

    int Port() const;
    int NetworkPort() const;  ///< for other machines, the next one; 0 = closed to them

private:
    using Json = nlohmann::json;

    /// What a request is answered with: a status and a body.
    struct Answer {
        int status;
        Json body;
    };

    void AddRequests(httplib::Server& server);

    Answer Start(const Json& json, const httplib::Request& request);
    Answer Login(const Json& json, const httplib::Request& request);
    Answer Logout(const std::string& aid);
    Answer Order(const std::string& aid, const Json& wish, const httplib::Request& request);
    Answer ShowOrder(const std::string& aid, const std::string& id);
    Answer Consume(const std::string& aid, const std::string& id);
    Answer ListAccounts(const std::string& aid);
    Answer KeepUnder(const std::string& aid, const std::string& what, const Json& request);
    Answer Append(const char* file, const std::string& text);

    /// Answers in JSON; a request that can't be read, or has no right to ask, gets the status that says so.
    template <class Handle>
    void Serve(const httplib::Request& request, httplib::Response& response, bool needsToken, Handle handle);

    std::optional<AccountClaim> WhoAsks(const httplib::Request& request);
    static void Give(httplib::Response& response, const Answer& answer);
    static const Answer strangersAnswer;

    void Check(Json& order) const;
    std::string FindAccount(const Json& json, const httplib::Request& request);
    bool IsFromNetwork(const httplib::Request& request) const;
    /// A number that nobody had before, also when the database is gone: the lobby remembers. The statement finds who
    /// has it.
    std::string NewId(char letter, const std::string& taken);

    std::filesystem::path folder;
    Json settings;
    Accounts accounts;
    TokenReader reader;
    std::string certificate;                         // of the door
    std::mutex mutex;                                // requests come on several threads
    std::mutex books;                                // of reports and events
    std::map<std::string, Tally> newcomers, buyers;  // by address
    Door home;
    std::unique_ptr<Door> network;
};

}  // namespace brawl

#pragma once

#include <httplib.h>

#include <filesystem>
#include <mutex>
#include <nlohmann/json.hpp>
#include <string>
#include <thread>

#include "servers/sdk/AccountToken.h"

namespace brawl {

/// A publisher's service in small, for play at home, development and tests: accounts, a shop that sells nothing for
/// nothing, reports. It listens on this machine only, and what it is told it keeps in "state.json".
///
///     POST /start     {device}                what this service offers, and whether it knows the device
///     POST /login     {device, channel, name} the account and a token that the lobby takes as well
///     POST /logout
///     GET  /products                          what can be ordered
///     POST /orders    {product, count, …}     an order, which is then checked for a second
///     GET  /orders/ID                         the order, once it is checked
///     POST /orders/ID/consume
///     GET  /accounts                          everybody else, and who of them plays now
///     POST /profile, /scores, /events, /reports
///
/// Whoever asks for more than the first two shows the token as "Authorization".
class SdkService {
public:
    /// Reads "sdk.json" in the folder; port 0 takes a free one.
    SdkService(std::filesystem::path folder, int port);
    ~SdkService();
    SdkService(const SdkService&) = delete;
    SdkService& operator=(const SdkService&) = delete;

    int Port() const;

private:
    using Json = nlohmann::json;

    /// What a request is answered with: a status and a body.
    struct Answer {
        int status;
        Json body;
    };

    Answer Start(const Json& request);
    Answer Login(const Json& request);
    Answer Logout(const std::string& aid);
    Answer Order(const std::string& aid, const Json& request);
    Answer ShowOrder(const std::string& aid, const std::string& id);
    Answer Consume(const std::string& aid, const std::string& id);
    Answer Accounts(const std::string& aid);
    Answer KeepUnder(const std::string& aid, const char* what, const Json& request);
    Answer Append(const char* file, const Json& request);

    /// Answers in JSON; a request that can't be read, or has no right to ask, gets the status that says so.
    template <class Handle>
    void Serve(const httplib::Request& request, httplib::Response& response, bool needsToken, Handle handle);

    void Check(Json& order) const;
    std::string FindAccount(const std::string& device) const;
    void Save() const;

    std::filesystem::path folder;
    Json settings;
    TokenIssuer issuer;
    TokenReader reader;
    std::mutex mutex;  // requests come on several threads
    Json state;
    httplib::Server server;
    int port;
    std::thread thread;
};

}  // namespace brawl

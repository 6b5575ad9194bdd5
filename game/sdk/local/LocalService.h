#pragma once
#include <functional>
#include <nlohmann/json_fwd.hpp>
#include <string>

namespace brawl {

/// Asks the account service on this machine, servers/sdk. The player's setting "SdkService" names another address.
class LocalService {
public:
    /// Status 0 stands for a service that isn't there. The answer is an object or a list, never damaged.
    using Done = std::function<void(int status, const nlohmann::json& answer)>;

    /// Answers come on the main thread, a frame later or more.
    static void Ask(const std::string& method, const std::string& path, const nlohmann::json& request, Done done);

    /// The secret by which the service knows this installation.
    static std::string GetDevice();

    static std::string token;  ///< of who is signed in
};

}  // namespace brawl

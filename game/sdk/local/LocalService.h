#pragma once
#include <functional>
#include <nlohmann/json_fwd.hpp>
#include <string>

namespace brawl {

/// Asks the account service, servers/sdk: the one on this machine, or the one where the player's friends meet, by the
/// setting "Friends Address". "SdkService" names any other, for example "https://accounts.example.org".
class LocalService {
public:
    /// Status 0 stands for a service that isn't there, -1 for another machine in its place. The answer is an object or
    /// a list, never damaged.
    using Done = std::function<void(int status, const nlohmann::json& answer)>;

    /// Whoever answers first at the friends' address is believed, and nobody else from then on: "Friends Certificate"
    /// keeps by what. `done` hears whether that much is known.
    static void Meet(std::function<void(bool isKnown)> done);

    /// By what the servers of this host:port are known; empty when that is an authority's business.
    static std::string GetCertificate(const std::string& address);

    /// Answers come on the main thread, a frame later or more.
    static void Ask(const std::string& method, const std::string& path, const nlohmann::json& request, Done done);

    /// The secret by which the service knows this installation. Each machine hears another one, so that its owner can't
    /// use it elsewhere.
    static std::string GetDevice();

    /// Every machine was told the same secret once, "SdkDevice". This shows it again to the service, which can read it
    /// only if it has heard it then, and is of no use elsewhere; empty for whoever is newer.
    static std::string GetFormerProof();

    static std::string token;  ///< of who is signed in
};

}  // namespace brawl

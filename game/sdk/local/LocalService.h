#pragma once
#include <functional>
#include <nlohmann/json_fwd.hpp>
#include <string>

namespace brawl {

/// Sends requests to the account service (servers/sdk). These settings say where it runs:
/// - "SdkService" is a complete address, for example "https://accounts.example.org".
/// - "Friends Address" is the computer on which the player's friends meet. It is used if there is no "SdkService".
/// - Without both settings, the service runs on this computer.
class LocalService {
public:
    /// Called with the HTTP status and the answer, which is a JSON object or list. Status 0 means that the service
    /// has sent no valid answer, and -1 that another computer has answered instead.
    using AnswerCallback = std::function<void(int status, const nlohmann::json& answer)>;

    /// Trusts the first computer that answers at "Friends Address", and no other one from then on: its certificate is
    /// stored in the setting "Friends Certificate". Calls "done" with true if the certificate is known or none is
    /// needed.
    static void EnsureServiceCertificate(std::function<void(bool isKnown)> done);

    /// Trusts the certificate that the servers on `computer` have now, until the game ends. Calls "done" with the
    /// certificate, or with an empty text if no account service answers there.
    static void TrustServersOn(const std::string& computer, std::function<void(const std::string& certificate)> done);

    /// Returns the certificate that the servers at this address (host:port) must have. The result is empty if any
    /// certificate from a public authority is accepted.
    static std::string GetCertificate(const std::string& address);

    /// Sends a request to the account service. "done" is called on the main thread in a later frame.
    static void SendRequest(const std::string& method, const std::string& path, const nlohmann::json& request,
                            AnswerCallback done);

    /// Returns the secret by which the account service recognizes this installation. It is different for each service,
    /// so that the administrator of one service can't use it to sign in to another one.
    static std::string GetInstallationSecret();

    /// Returns the proof that an account from an older version of the game belongs to this installation. Those versions
    /// sent the same secret, "SdkDevice", to all services. The proof is this secret in encrypted form. Only a service
    /// that already knows the secret's fingerprint can decrypt it. The result is empty if this installation never had
    /// such a secret.
    static std::string GetOldAccountProof();

    static std::string token;  ///< token of the signed-in player, or an empty text
};

}  // namespace brawl

#include "game/sdk/local/LocalService.h"

#include <sodium.h>

#include <exception>
#include <nlohmann/json.hpp>
#include <utility>

#include "engine/store/Encryption.h"
#include "engine/store/Fingerprint.h"
#include "engine/store/Json.h"
#include "engine/store/Settings.h"
#include "engine/web/WebClient.h"

namespace brawl {

using engine::Fingerprint;
using engine::Settings;

std::string LocalService::token;

namespace {

constexpr const char* kCertificateKey = "Friends Certificate";
constexpr int kAnswerTimeoutSeconds = 5;  // time limit for an answer, in seconds

std::string GetFriendsAddress() { return Settings::GetString("Friends Address"); }

/// Returns the stored certificate of the computer on which the account service runs. The result is empty if it runs on
/// this computer, or if a public authority has issued its certificate.
std::string GetStoredCertificate() {
    const bool hasStoredCertificate = !GetFriendsAddress().empty() && !Settings::HasKey("SdkService");
    return hasStoredCertificate ? Settings::GetString(kCertificateKey) : "";
}

std::string GetHostName(const std::string& address) { return address.substr(0, address.find(':')); }

std::string MakeUrl(const std::string& path) {
    const std::string friends = GetFriendsAddress();
    const std::string port = friends.find(':') == std::string::npos ? ":8092" : "";
    const std::string defaultAddress = friends.empty() ? "http://127.0.0.1:8091" : "https://" + friends + port;
    return Settings::GetString("SdkService", defaultAddress) + path;
}

/// Requests the certificate of an account service. Calls "done" with an empty text if there is no valid answer.
void RequestCertificate(const std::string& url, std::function<void(const std::string& certificate)> done) {
    engine::WebRequest webRequest{.url = url, .timeoutSeconds = kAnswerTimeoutSeconds, .acceptAnyCertificate = true};
    engine::WebClient::Shared().Start(std::move(webRequest), [done = std::move(done)](engine::WebTransfer& answer) {
        std::string certificate;
        try {
            if (answer.Succeeded()) certificate = engine::ReadJson(answer.Body()).at("certificate");
        } catch (const std::exception&) {
        }
        done(certificate);
    });
}

}  // namespace

void LocalService::EnsureServiceCertificate(std::function<void(bool)> done) {
    if (GetFriendsAddress().empty() || Settings::HasKey("SdkService")) return done(true);
    if (Settings::HasKey(kCertificateKey)) {
        engine::WebClient::AcceptOnlyCertificate(GetHostName(GetFriendsAddress()),
                                                 Settings::GetString(kCertificateKey));
        return done(true);
    }
    RequestCertificate(MakeUrl("/certificate"), [done = std::move(done)](const std::string& certificate) {
        if (certificate.empty()) return done(false);
        Settings::SetString(kCertificateKey, certificate);
        Settings::Save();
        EnsureServiceCertificate(done);
    });
}

void LocalService::TrustServersOn(const std::string& computer,
                                  std::function<void(const std::string& certificate)> done) {
    RequestCertificate("https://" + computer + ":8092/certificate",
                       [computer, done = std::move(done)](const std::string& certificate) {
                           if (!certificate.empty()) engine::WebClient::AcceptOnlyCertificate(computer, certificate);
                           done(certificate);
                       });
}

std::string LocalService::GetCertificate(const std::string& address) {
    const std::string friends = GetFriendsAddress();
    return !friends.empty() && GetHostName(address) == GetHostName(friends) ? Settings::GetString(kCertificateKey) : "";
}

void LocalService::SendRequest(const std::string& method, const std::string& path, const nlohmann::json& request,
                               AnswerCallback done) {
    engine::WebRequest webRequest{.url = MakeUrl(path), .method = method, .timeoutSeconds = kAnswerTimeoutSeconds};
    if (method != "GET") webRequest.body = request.dump();
    if (!token.empty()) webRequest.headers.emplace_back("Authorization", token);
    engine::WebClient::Shared().Start(std::move(webRequest), [done = std::move(done)](engine::WebTransfer& answer) {
        nlohmann::json json;
        try {
            json = engine::ReadJson(answer.Body());
        } catch (const std::exception&) {
        }
        if (done) done(json.is_structured() ? answer.Status() : answer.HasUnexpectedCertificate() ? -1 : 0, json);
    });
}

std::string LocalService::GetInstallationSecret() {
    std::string secret = Settings::GetString("SdkSecret");
    if (secret.empty()) {
        unsigned char bytes[32];
        randombytes_buf(bytes, sizeof bytes);
        secret = Fingerprint({reinterpret_cast<const char*>(bytes), sizeof bytes});
        Settings::SetString("SdkSecret", secret);
        Settings::Save();
    }
    const std::string certificate = GetStoredCertificate();
    return Fingerprint(secret + (certificate.empty() ? MakeUrl("") : certificate));
}

std::string LocalService::GetOldAccountProof() {
    const std::string oldSecret = Settings::GetString("SdkDevice");
    return oldSecret.empty() ? "" : engine::EncryptText(oldSecret, Fingerprint(oldSecret) + GetStoredCertificate());
}

}  // namespace brawl

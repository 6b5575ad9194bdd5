#pragma once

#include <filesystem>
#include <string>

namespace brawl {

/// A self-signed certificate by which other computers recognize this server. Clients store the certificate itself,
/// because no certificate authority has signed it. The certificate is created at the first start and saved together
/// with its private key, in a file that only its owner can read.
class SelfSignedCertificate {
public:
    explicit SelfSignedCertificate(const std::filesystem::path& path);

    /// Returns the certificate in PEM format, without the private key.
    const std::string& Pem() const;

private:
    std::string pem;
};

}  // namespace brawl

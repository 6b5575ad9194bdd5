#pragma once

#include <filesystem>
#include <string>

namespace brawl {

/// By what other machines of a home know this one: no authority vouches for it, so they remember the certificate
/// itself. It is made the first time and stays in its file together with its key, readable by its owner alone.
class DoorCertificate {
public:
    explicit DoorCertificate(const std::filesystem::path& path);

    /// The certificate without its key, as PEM.
    const std::string& Text() const;

private:
    std::string text;
};

}  // namespace brawl

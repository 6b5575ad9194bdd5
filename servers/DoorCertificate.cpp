/*
 * Loads a certificate from a PEM file and keeps its text in memory. If the file doesn't exist, a
 * new P-256 key and a certificate signed with it are written there first. Both cases then read the
 * file in the same way, and only the certificate is kept.
 */
#include "servers/DoorCertificate.h"

#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/x509v3.h>

#include <cstdio>
#include <memory>
#include <stdexcept>

namespace brawl {

namespace {

constexpr long year = 365 * 24 * 3600;

// A deleter for std::unique_ptr that calls the given C function.
template <auto release>
struct Release {
    void operator()(auto* object) const { release(object); }
};

using Certificate = std::unique_ptr<X509, Release<X509_free>>;
using File = std::unique_ptr<FILE, Release<std::fclose>>;

/// It began in 1970: others' clocks may be wrong.
Certificate Make(EVP_PKEY* key) {
    Certificate made(X509_new());
    // Versions count from zero, so 2 means X.509 v3, which extensions require.
    X509_set_version(made.get(), 2);
    ASN1_INTEGER_set(X509_get_serialNumber(made.get()), 1);
    ASN1_TIME_set(X509_getm_notBefore(made.get()), 0);
    // Counted from now, not from the start date: 30 * 31,536,000 = 946,080,000 seconds.
    X509_gmtime_adj(X509_getm_notAfter(made.get()), 30 * year);
    X509_NAME* name = X509_get_subject_name(made.get());
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("brawlweave"), -1, -1,
                               0);
    // Issuer and subject are the same, because the certificate is signed with its own key.
    X509_set_issuer_name(made.get(), name);
    X509_set_pubkey(made.get(), key);
    const std::unique_ptr<X509_EXTENSION, Release<X509_EXTENSION_free>> names(
        X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, "DNS:brawlweave"));
    // Adds a copy, so `names` still frees its own object.
    X509_add_ext(made.get(), names.get(), -1);
    // Must come last, because the signature covers everything set above.
    if (X509_sign(made.get(), key, EVP_sha256()) == 0) throw std::runtime_error("no certificate could be made");
    return made;
}

void Write(const std::filesystem::path& path) {
    using std::filesystem::perms;
    const std::unique_ptr<EVP_PKEY, Release<EVP_PKEY_free>> key(EVP_EC_gen("P-256"));
    if (!key) throw std::runtime_error("no key could be made");
    const Certificate made = Make(key.get());
    const std::filesystem::path draft = path.string() + ".new";  // whoever waits for the file finds it whole
    {
        // The block closes the file before it is renamed.
        const File file(std::fopen(draft.c_str(), "w"));
        if (!file) throw std::runtime_error(draft.string() + " can't be written");
        // Set while the file is still empty, before the key is written.
        std::filesystem::permissions(draft, perms::owner_read | perms::owner_write);
        // Flushing reveals a full disk here. The deleter ignores the result of fclose.
        if (!PEM_write_PrivateKey(file.get(), key.get(), nullptr, nullptr, 0, nullptr, nullptr) ||
            !PEM_write_X509(file.get(), made.get()) || std::fflush(file.get()) != 0)
            throw std::runtime_error(draft.string() + " can't be written");
    }
    std::filesystem::rename(draft, path);
}

}  // namespace

DoorCertificate::DoorCertificate(const std::filesystem::path& path) {
    // An existing file is never replaced, so the certificate stays the same after a restart.
    if (!std::filesystem::exists(path)) Write(path);
    const File file(std::fopen(path.c_str(), "r"));
    // PEM_read_X509 skips the private key, which stands first in the file.
    const Certificate read(file ? PEM_read_X509(file.get(), nullptr, nullptr, nullptr) : nullptr);
    if (!read) throw std::runtime_error(path.string() + " holds no certificate");
    const std::unique_ptr<BIO, Release<BIO_free>> memory(BIO_new(BIO_s_mem()));
    PEM_write_bio_X509(memory.get(), read.get());
    char* bytes = nullptr;
    const long size = BIO_get_mem_data(memory.get(), &bytes);
    // Copied by size, because the buffer belongs to `memory` and has no terminating zero.
    text.assign(bytes, size);
}

const std::string& DoorCertificate::Text() const { return text; }

}  // namespace brawl

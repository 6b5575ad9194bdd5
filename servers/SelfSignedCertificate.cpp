/*
 * Creates a P-256 key and a certificate signed with it on the first start, then loads the
 * certificate from that file on every start. Creation and loading are separate steps, so a new
 * file is read back in the same way as an old one. Only the certificate reaches `pem`; the private
 * key stays in the file.
 */
#include "servers/SelfSignedCertificate.h"

#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/x509v3.h>

#include <cstdio>
#include <memory>
#include <stdexcept>

namespace brawl {

namespace {

template <auto release>
struct Deleter {
    void operator()(auto* object) const { release(object); }
};

using Certificate = std::unique_ptr<X509, Deleter<X509_free>>;
using File = std::unique_ptr<FILE, Deleter<std::fclose>>;

/// Creates a certificate that is valid from 1970 on and never expires, because the clocks of this computer and others
/// may be wrong.
Certificate CreateCertificate(EVP_PKEY* key) {
    Certificate certificate(X509_new());
    // Version numbers count from zero, so 2 means X.509 v3, the first version that allows
    // extensions such as the alternative name below.
    X509_set_version(certificate.get(), 2);
    ASN1_INTEGER_set(X509_get_serialNumber(certificate.get()), 1);
    ASN1_TIME_set(X509_getm_notBefore(certificate.get()), 0);
    ASN1_TIME_set_string(X509_getm_notAfter(certificate.get()), "99991231235959Z");  // means "no end"
    X509_NAME* name = X509_get_subject_name(certificate.get());
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("brawlweave"), -1, -1,
                               0);
    X509_set_issuer_name(certificate.get(), name);
    X509_set_pubkey(certificate.get(), key);
    const std::unique_ptr<X509_EXTENSION, Deleter<X509_EXTENSION_free>> names(
        X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, "DNS:brawlweave"));
    X509_add_ext(certificate.get(), names.get(), -1);
    // The signature covers all fields set above, so signing must come last.
    if (X509_sign(certificate.get(), key, EVP_sha256()) == 0) throw std::runtime_error("can't create a certificate");
    return certificate;
}

void CreateCertificateFile(const std::filesystem::path& path) {
    using std::filesystem::perms;
    const std::unique_ptr<EVP_PKEY, Deleter<EVP_PKEY_free>> key(EVP_EC_gen("P-256"));
    if (!key) throw std::runtime_error("can't create a private key");
    const Certificate certificate = CreateCertificate(key.get());
    const std::filesystem::path temporary = path.string() + ".new";  // renamed when it is complete
    {
        const File file(std::fopen(temporary.c_str(), "w"));
        if (!file) throw std::runtime_error("can't write " + temporary.string());
        std::filesystem::permissions(temporary, perms::owner_read | perms::owner_write);
        // The reader skips the key block when it looks for a certificate. `fflush` reveals a
        // failed write, such as on a full disk, because the deleter ignores the result of
        // `fclose`.
        if (!PEM_write_PrivateKey(file.get(), key.get(), nullptr, nullptr, 0, nullptr, nullptr) ||
            !PEM_write_X509(file.get(), certificate.get()) || std::fflush(file.get()) != 0)
            throw std::runtime_error("can't write " + temporary.string());
    }
    // The block above has closed the file by now. If the program stops earlier, `path` doesn't
    // exist yet, and the next start begins again.
    std::filesystem::rename(temporary, path);
}

}  // namespace

SelfSignedCertificate::SelfSignedCertificate(const std::filesystem::path& path) {
    // An existing file is never replaced, even if it is damaged, because clients that stored the
    // old certificate wouldn't recognize a new one.
    if (!std::filesystem::exists(path)) CreateCertificateFile(path);
    const File file(std::fopen(path.c_str(), "r"));
    const Certificate certificate(file ? PEM_read_X509(file.get(), nullptr, nullptr, nullptr) : nullptr);
    if (!certificate)
        throw std::runtime_error(path.string() +
                                 " doesn't contain a certificate; restore the file from a backup. Without a backup,"
                                 " delete the file, after which all players have to enter the address again");
    const std::unique_ptr<BIO, Deleter<BIO_free>> memory(BIO_new(BIO_s_mem()));
    PEM_write_bio_X509(memory.get(), certificate.get());
    char* bytes = nullptr;
    // `bytes` points into the buffer of `memory`, so the text must be copied before `memory` is
    // released.
    const long size = BIO_get_mem_data(memory.get(), &bytes);
    pem.assign(bytes, size);
}

const std::string& SelfSignedCertificate::Pem() const { return pem; }

}  // namespace brawl

#include "signature.h"

#include "host.h"

#include <openssl/err.h>
#include <openssl/evp.h>
#include <openssl/pem.h>

#include <array>
#include <memory>
#include <optional>
#include <string_view>
#include <sys/stat.h>

namespace ZMV {

namespace {

using Digest = std::array<unsigned char, 32>;

// Owned is a std::unique_ptr that releases its object with the given function. For example, Owned<EVP_PKEY,
// EVP_PKEY_free> calls EVP_PKEY_free.
template <auto release>
struct Deleter {
    void operator()(auto* object) const { release(object); }
};
template <class Object, auto release>
using Owned = std::unique_ptr<Object, Deleter<release>>;
using Key = Owned<EVP_PKEY, EVP_PKEY_free>;

// Returns the SHA-256 digest of a file, or std::nullopt if the file can't be read.
std::optional<Digest> computeDigest(std::FILE* file)
{
    Owned<EVP_MD_CTX, EVP_MD_CTX_free> const context(EVP_MD_CTX_new());
    EVP_DigestInit(context.get(), EVP_sha256());
    std::rewind(file);
    std::array<char, 64 * 1024> block;
    while (auto const length = std::fread(block.data(), 1, block.size(), file))
        EVP_DigestUpdate(context.get(), block.data(), length);
    Digest digest;
    bool const isComplete = !std::ferror(file) && EVP_DigestFinal(context.get(), digest.data(), nullptr) == 1;
    return isComplete ? std::optional(digest) : std::nullopt;
}

bool usesP256(EVP_PKEY* key)
{
    char name[32] = {};
    return EVP_PKEY_get_group_name(key, name, sizeof name, nullptr) == 1 && name == std::string_view("prime256v1");
}

bool verifySignature(EVP_PKEY* key, Digest const& digest, std::string const& signature)
{
    Owned<EVP_PKEY_CTX, EVP_PKEY_CTX_free> const context(EVP_PKEY_CTX_new(key, nullptr));
    return EVP_PKEY_verify_init(context.get()) == 1 &&
           EVP_PKEY_CTX_set_signature_md(context.get(), EVP_sha256()) == 1 &&
           EVP_PKEY_verify(context.get(), reinterpret_cast<unsigned char const*>(signature.data()), signature.size(),
                           digest.data(), digest.size()) == 1;
}

} // namespace

bool hasValidSignature(Logger const& logger, std::FILE* file, std::string const& signature)
{
    auto const keys = host::readRootOwnedFile("/etc/cim/InstallerKeys.pem", S_IWGRP | S_IWOTH);
    if (!keys)
        logger.error("/etc/cim/InstallerKeys.pem is missing, is a symbolic link, doesn't belong to root, or can be "
                     "changed by other users");
    auto const digest = computeDigest(file);
    if (!keys || !digest)
        return false;
    bool isValid = false;
    Owned<BIO, BIO_free> const keyFile(BIO_new_mem_buf(keys->data(), static_cast<int>(keys->size())));
    while (!isValid && !BIO_eof(keyFile.get())) {
        Key const key(PEM_read_bio_PUBKEY(keyFile.get(), nullptr, nullptr, nullptr));
        isValid = key && usesP256(key.get()) && verifySignature(key.get(), *digest, signature);
    }
    ERR_clear_error();
    return isValid;
}

} // namespace ZMV

#include "engine/core/Signature.h"

#include <memory>
#include <stdexcept>

#include <openssl/evp.h>

#include "engine/core/Encoding.h"

namespace Engine {
namespace {

using Key = std::unique_ptr<EVP_PKEY, void (*)(EVP_PKEY*)>;
using Context = std::unique_ptr<EVP_MD_CTX, void (*)(EVP_MD_CTX*)>;

const unsigned char* Bytes(std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); }

}  // namespace

// Signs a text, so that others can check with the public key that it is from us and unchanged. Uses Ed25519, with keys in Base64.
std::string Sign(std::string_view text, const std::string& privateKey) {
    const std::string raw = FromBase64(privateKey);
    const Key key(EVP_PKEY_new_raw_private_key(EVP_PKEY_ED25519, nullptr, Bytes(raw), raw.size()), EVP_PKEY_free);
    const Context context(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    std::string signature(64, '\0');
    std::size_t length = signature.size();
    if (!key || EVP_DigestSignInit(context.get(), nullptr, nullptr, nullptr, key.get()) != 1 ||
        EVP_DigestSign(context.get(), reinterpret_cast<unsigned char*>(signature.data()), &length, Bytes(text),
                       text.size()) != 1) {
        throw std::runtime_error("can't sign: invalid private key");
    }
    return ToBase64(signature);
}

// Returns whether a text was signed with the private key that belongs to `publicKey`. Invalid keys and signatures result in false.
bool IsSignedBy(std::string_view text, const std::string& signature, const std::string& publicKey) {
    try {
        const std::string raw = FromBase64(publicKey), bytes = FromBase64(signature);
        const Key key(EVP_PKEY_new_raw_public_key(EVP_PKEY_ED25519, nullptr, Bytes(raw), raw.size()), EVP_PKEY_free);
        const Context context(EVP_MD_CTX_new(), EVP_MD_CTX_free);
        return key && EVP_DigestVerifyInit(context.get(), nullptr, nullptr, nullptr, key.get()) == 1 &&
               EVP_DigestVerify(context.get(), Bytes(bytes), bytes.size(), Bytes(text), text.size()) == 1;
    } catch (const std::runtime_error&) {
        return false;
    }
}

}  // namespace Engine

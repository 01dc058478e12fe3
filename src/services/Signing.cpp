#include "services/Signing.h"

#include <openssl/crypto.h>
#include <openssl/hmac.h>

#include <fmt/format.h>

namespace Services {

// Returns the HMAC-SHA256 of a text. It proves that the text comes from somebody who knows the key, and wasn't changed.
std::string Sign(const std::string& text, const std::string& key) {
    std::string digest(EVP_MAX_MD_SIZE, '\0');
    unsigned size = 0;
    HMAC(EVP_sha256(), key.data(), static_cast<int>(key.size()), reinterpret_cast<const unsigned char*>(text.data()),
         text.size(), reinterpret_cast<unsigned char*>(digest.data()), &size);
    digest.resize(size);
    return digest;
}

std::string ToHex(const std::string& bytes) {
    std::string digits;
    for (unsigned char byte : bytes) digits += fmt::format("{:02X}", byte);
    return digits;
}

bool AreSame(const std::string& a, const std::string& b) {
    return a.size() == b.size() && CRYPTO_memcmp(a.data(), b.data(), a.size()) == 0;
}

}  // namespace Services

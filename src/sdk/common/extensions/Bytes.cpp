#include "sdk/common/extensions/Bytes.h"

#include <openssl/evp.h>

#include <algorithm>
#include <array>
#include <charconv>
#include <stdexcept>

#include <fmt/format.h>

namespace Vantor::CommonSdk {

// Returns the MD5 digest of some bytes as 32 upper-case hexadecimal digits.
std::string ToMd5(std::string_view bytes) {
    std::array<unsigned char, EVP_MAX_MD_SIZE> digest;
    unsigned size = 0;
    if (EVP_Digest(bytes.data(), bytes.size(), digest.data(), &size, EVP_md5(), nullptr) != 1) {
        throw std::runtime_error("can't compute an MD5 digest");
    }
    return fmt::format("{:02X}", fmt::join(digest.begin(), digest.begin() + size, ""));
}

// Tells whether a text has the form of a GUID: 32 hexadecimal digits, with hyphens between certain groups.
bool IsGuid(std::string_view text) {
    constexpr std::string_view form = "00000000-0000-0000-0000-000000000000";
    return std::ranges::equal(text, form, [](char character, char expected) {
        return expected == '-' ? character == '-' : std::isxdigit(static_cast<unsigned char>(character)) != 0;
    });
}

// Converts a GUID such as "00112233-4455-6677-8899-aabbccddeeff" to its 16 bytes, in the same order.
std::string ToUuidBytes(std::string_view guid) {
    if (!IsGuid(guid)) throw std::invalid_argument("not a GUID: " + std::string(guid));
    std::string digits(guid), bytes;
    std::erase(digits, '-');
    for (std::size_t i = 0; i < digits.size(); i += 2) {
        unsigned char byte = 0;
        std::from_chars(&digits[i], &digits[i] + 2, byte, 16);
        bytes += static_cast<char>(byte);
    }
    return bytes;
}

}  // namespace Vantor::CommonSdk

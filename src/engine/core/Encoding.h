#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace Engine {

// Binary data is stored in strings. Functions that decode throw a std::runtime_error if their input is invalid.
std::string ToBase64(std::string_view bytes);
std::string FromBase64(std::string_view text);

// Percent-encoding: all characters except ASCII letters, digits and -_.~ become codes such as %20. UnescapeUrl() leaves
// invalid codes unchanged.
std::string EscapeUrl(std::string_view text);
std::string UnescapeUrl(std::string_view text);

std::string Gzip(std::string_view bytes);

// A small input can unpack to gigabytes. Gunzip() therefore throws if the result is larger than `maxSize`.
constexpr std::size_t maxUnpackedBytes = 32 << 20;
std::string Gunzip(std::string_view bytes, std::size_t maxSize = maxUnpackedBytes);

// AES-256 with PKCS#7 padding. The key must have 32 bytes. Uses CBC mode with an initialization vector of 16 bytes, or
// ECB mode if the vector is empty.
std::string EncryptAes(std::string_view bytes, std::string_view key, std::string_view vector = {});
std::string DecryptAes(std::string_view bytes, std::string_view key, std::string_view vector = {});

// Counts UTF-16 code units, because many length limits are defined by them. Emoji and other rare characters count as
// two.
int CountUtf16Units(std::string_view text);
std::string CutUtf16Units(std::string_view text, int count);   // the first `count` units at most; never cuts a character in half

}  // namespace Engine

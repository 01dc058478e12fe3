#pragma once

#include <string>
#include <string_view>

namespace Engine {

// Bytes travel in strings. What can't be read throws a std::runtime_error.
std::string ToBase64(std::string_view bytes);
std::string FromBase64(std::string_view text);

// Everything but plain letters, digits and -_.~ as %20. What is no such code stays as it is.
std::string EscapeUrl(std::string_view text);
std::string UnescapeUrl(std::string_view text);

std::string Gzip(std::string_view bytes);
std::string Gunzip(std::string_view bytes);

// AES with a key of 32 bytes and PKCS#7 padding: chained from a vector of 16 bytes, or each block by itself.
std::string EncryptAes(std::string_view bytes, std::string_view key, std::string_view vector = {});
std::string DecryptAes(std::string_view bytes, std::string_view key, std::string_view vector = {});

// Texts are UTF-8, while many limits count 16-bit units, of which a rarer character takes two.
int CountUnits(std::string_view text);
std::string CutUnits(std::string_view text, int count);   // the first ones, without half a character

}  // namespace Engine

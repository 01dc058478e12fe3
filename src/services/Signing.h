#pragma once

#include <string>

namespace Services {

// Signatures by one key, which who checks them has too (HMAC-SHA256).
std::string Sign(const std::string& text, const std::string& key);
std::string ToHex(const std::string& bytes);
bool AreSame(const std::string& a, const std::string& b);   // in a time that tells nothing

}  // namespace Services

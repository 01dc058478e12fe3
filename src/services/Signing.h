#pragma once

#include <string>

namespace Services {

// Signs `text` by HMAC-SHA256. The receiver needs the same key to check the signature.
std::string Sign(const std::string& text, const std::string& key);
std::string ToHex(const std::string& bytes);
// Compares in constant time, so that attackers can't guess signatures from the duration.
bool AreSame(const std::string& a, const std::string& b);

}  // namespace Services

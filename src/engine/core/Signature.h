#pragma once

#include <string>
#include <string_view>

namespace Engine {

// Signatures by a key pair of 32 bytes each (Ed25519), all of them in Base64: who has only the public key can tell whose
// text it is, and can't make one.
std::string Sign(std::string_view text, const std::string& privateKey);
bool IsSignedBy(std::string_view text, const std::string& signature, const std::string& publicKey);   // no error: false

}  // namespace Engine

#pragma once

#include <string>
#include <string_view>

namespace Engine {

// Ed25519 signatures. Keys and signatures are encoded as Base64.
std::string Sign(std::string_view text, const std::string& privateKey);
bool IsSignedBy(std::string_view text, const std::string& signature, const std::string& publicKey);   // never throws

}  // namespace Engine

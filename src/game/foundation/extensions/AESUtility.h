#pragma once

#include <string>
#include <string_view>

namespace Corvex {

// Encrypts the save file and those documents that players must not change. The key and the initialization vector are in
// assets/settings/cipher.json, both in Base64.
class AESUtility {
public:
    static std::string Encrypt(std::string_view bytes);
    static std::string Decrypt(std::string_view bytes);   // throws if the bytes were encrypted with another key
};

}  // namespace Corvex

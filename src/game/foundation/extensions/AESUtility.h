#pragma once

#include <string>
#include <string_view>

namespace Corvex {

// The cipher of the save file and of the documents that players are not to change. Its key and vector, both in Base64,
// are settings: assets/settings/cipher.json.
class AESUtility {
public:
    static std::string Encrypt(std::string_view bytes);
    static std::string Decrypt(std::string_view bytes);   // fails for what was enciphered with another key
};

}  // namespace Corvex

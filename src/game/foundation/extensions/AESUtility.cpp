#include "game/foundation/extensions/AESUtility.h"

#include <stdexcept>

#include "engine/core/Encoding.h"
#include "engine/core/JsonRecord.h"
#include "engine/platform/Resources.h"

namespace Corvex {
namespace {

struct Cipher {
    std::string key, vector;
};

// Returns the key and the initialization vector as raw bytes. The file contains them in Base64.
const Cipher& GetCipher() {
    static const Cipher cipher = [] {
        const auto text = Engine::Resources::ReadText("settings/cipher.json");
        if (!text) throw std::runtime_error("settings/cipher.json is missing");
        const auto settings = Engine::FromJson<Cipher>(Engine::Json::parse(*text));
        return Cipher{Engine::FromBase64(settings.key), Engine::FromBase64(settings.vector)};
    }();
    return cipher;
}

}  // namespace

std::string AESUtility::Encrypt(std::string_view bytes) {
    return Engine::EncryptAes(bytes, GetCipher().key, GetCipher().vector);
}
std::string AESUtility::Decrypt(std::string_view bytes) {
    return Engine::DecryptAes(bytes, GetCipher().key, GetCipher().vector);
}

}  // namespace Corvex

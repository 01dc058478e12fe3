#include "game/config/documents/Encryption.h"

#include "engine/platform/Resources.h"
#include "game/foundation/extensions/JsonExtension.h"

namespace Corvex {

std::optional<Engine::Json> Encryption::GetCheckedJsonData(const std::string& name) {
    const auto text = Engine::Resources::ReadText("Data/" + name + ".json");
    if (!text) return {};
    return Extension::JsonExtension::GetDecryptedJson(*text);
}

}  // namespace Corvex

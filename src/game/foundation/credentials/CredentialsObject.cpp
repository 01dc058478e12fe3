#include "game/foundation/credentials/CredentialsObject.h"

#include "engine/core/JsonRecord.h"
#include "engine/platform/Resources.h"
#include "engine/scene/ComponentTypes.h"

namespace Corvex {

REGISTER_COMPONENT(CredentialsObject)

std::optional<JsonCredentials> CredentialsObject::credentials;

// Returns the ids and keys with which the game identifies itself to its backend and to other services.
const JsonCredentials& CredentialsObject::GetData() {
    if (!credentials) {
        const auto text = Engine::Resources::ReadText("settings/credentials.json");
        if (!text) throw std::runtime_error("settings/credentials.json is missing");
        const auto data = Engine::Json::parse(*text, nullptr, /*allow_exceptions=*/true, /*ignore_comments=*/true);
        credentials = JsonCredentials::CreateFromJson(data);
    }
    return *credentials;
}

}  // namespace Corvex

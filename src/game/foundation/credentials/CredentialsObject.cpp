#include "game/foundation/credentials/CredentialsObject.h"

#include "engine/core/JsonRecord.h"
#include "engine/platform/Resources.h"
#include "engine/scene/ComponentTypes.h"

namespace Corvex {

REGISTER_COMPONENT(CredentialsObject)

std::optional<JsonCredentials> CredentialsObject::credentials;

const JsonCredentials& CredentialsObject::GetData() {
    if (!credentials) {
        const auto text = Engine::Resources::ReadText("settings/credentials.json");
        if (!text) throw std::runtime_error("settings/credentials.json is missing");
        credentials = JsonCredentials::CreateFromJson(Engine::Json::parse(*text, nullptr, true, true));
    }
    return *credentials;
}

}  // namespace Corvex

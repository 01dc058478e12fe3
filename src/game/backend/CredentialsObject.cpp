#include "game/backend/CredentialsObject.h"

#include "engine/core/JsonRecord.h"
#include "engine/platform/Resources.h"
#include "engine/scene/ComponentTypes.h"

namespace Corvex {

REGISTER_COMPONENT(CredentialsObject)

const JsonCredentials& CredentialsObject::GetData() {
    static const JsonCredentials data = [] {
        const auto text = Engine::Resources::ReadText("settings/credentials.json");
        if (!text) throw std::runtime_error("settings/credentials.json is missing");
        return JsonCredentials::CreateFromJson(Engine::Json::parse(*text));
    }();
    return data;
}

}  // namespace Corvex

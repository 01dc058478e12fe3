#pragma once

#include <optional>

#include "engine/scene/Component.h"
#include "game/foundation/credentials/JsonCredentials.h"

namespace Corvex {

// Holds the credentials, which are settings: assets/settings/credentials.json.
class CredentialsObject : public Engine::Component {
public:
    static const JsonCredentials& GetData();   // read when somebody first asks
    static void SetData(JsonCredentials data) { credentials = std::move(data); }

private:
    static std::optional<JsonCredentials> credentials;
};

}  // namespace Corvex

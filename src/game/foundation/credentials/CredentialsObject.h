#pragma once

#include <optional>

#include "engine/scene/Component.h"
#include "game/foundation/credentials/JsonCredentials.h"

namespace Corvex {

// Provides the credentials from assets/settings/credentials.json.
class CredentialsObject : public Engine::Component {
public:
    static const JsonCredentials& GetData();   // loaded on first use
    static void SetData(JsonCredentials data) { credentials = std::move(data); }

private:
    static std::optional<JsonCredentials> credentials;
};

}  // namespace Corvex

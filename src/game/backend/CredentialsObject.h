#pragma once

#include "engine/scene/Component.h"
#include "game/backend/JsonCredentials.h"

namespace Corvex {

// Holds the credentials, which are settings: assets/settings/credentials.json.
class CredentialsObject : public Engine::Component {
public:
    static const JsonCredentials& GetData();   // read when somebody first asks
};

}  // namespace Corvex

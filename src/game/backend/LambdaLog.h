#pragma once

#include <string>

#include "engine/core/Json.h"
#include "game/backend/CloudFrontException.h"

namespace Corvex {

// Writes what went wrong with a call of the backend. A network that comes and goes would fill the log: of what only
// tells that, the first line counts. All return the message.
class LambdaLog {
public:
    static std::string UnhandledError(const Engine::Json& error);
    static std::string HandledError(const Engine::Json& error);
    static std::string Exception(const std::string& functionPath, const CloudFrontException& exception);
};

}  // namespace Corvex

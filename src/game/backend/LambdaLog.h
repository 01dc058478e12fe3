#pragma once

#include <string>

#include "engine/core/Json.h"
#include "game/backend/CloudFrontException.h"

namespace Corvex {

// Logs errors of backend calls, and returns their messages. Connection errors are only logged once, because they would fill
// the log while there is no network.
class LambdaLog {
public:
    static std::string UnhandledError(const Engine::Json& error);
    static std::string HandledError(const Engine::Json& error);
    static std::string Exception(const std::string& functionPath, const CloudFrontException& exception);
};

}  // namespace Corvex

#include "game/config/documents/BaseConfiguration.h"

#include <fmt/format.h>

#include "engine/core/Log.h"
#include "game/foundation/logging/Logger.h"

namespace Corvex {

void ConfigurationCache::Write(const Engine::Json& document) const {
    Engine::Preferences::SetText(key, document.dump(-1, ' ', false, Engine::Json::error_handler_t::replace));
}

void ConfigurationCache::LogLoadError(std::exception_ptr error, const std::string& rawJson) const {
    Logger::Log(Logger::LogCode::ConfigurationLoadError, key + "::Load() failed to load json",
                fmt::format("with reason {}. rawJson: '{}'", Engine::DescribeError(error), rawJson));
}

}  // namespace Corvex

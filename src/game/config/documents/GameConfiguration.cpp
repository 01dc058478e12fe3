#include "game/config/documents/GameConfiguration.h"

#include <stdexcept>

#include <fmt/format.h>

#include "engine/platform/Platform.h"
#include "engine/scene/World.h"
#include "game/config/documents/Encryption.h"
#include "game/config/documents/Faults.h"
#include "game/foundation/logging/Logger.h"

namespace Corvex {

template class BaseConfiguration<GameConfigurationWrapper>;

void GameConfiguration::LoadBaseConfig() {
    const auto json = Encryption::GetCheckedJsonData("gameConfiguration");
    BaseConfiguration::UpdateContent(json ? json->dump() : "null");
    if (configuration) return;
    Engine::World::Get().Quit();
    throw std::runtime_error("Failed to load base config");
}

// There is one at every moment: whoever hears of the error asks where the player is.
void GameConfiguration::UpdateContent(const std::string& rawJson) {
    if (!rawJson.empty() && rawJson != "null") return BaseConfiguration::UpdateContent(rawJson);
    LoadBaseConfig();
    Logger::Log(Logger::LogCode::ConfigurationLoadError, "GameConfiguration::UpdateContent() null configuration",
                "rawJson: '" + rawJson + "'");
}

void GameConfiguration::LoadFromPrefs() {
    BaseConfiguration::LoadFromPrefs();
    if (configuration && configuration->clientVersion == Engine::Platform::GetAppVersion()) return;
    cache.Delete();
    LoadBaseConfig();
}

void GameConfiguration::Check(const GameConfigurationWrapper& fresh) const {
    const auto faults = FindFaults(fresh);
    if (!faults.empty()) throw std::runtime_error(fmt::format("{}: {}", faults[0].row, faults[0].reason));
}

void GameConfiguration::SaveToPrefs() {
    if (configuration) configuration->clientVersion = Engine::Platform::GetAppVersion();
    BaseConfiguration::SaveToPrefs();
}

}  // namespace Corvex

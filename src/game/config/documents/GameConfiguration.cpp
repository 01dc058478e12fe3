#include "game/config/documents/GameConfiguration.h"

#include <stdexcept>

#include <fmt/format.h>

#include "engine/core/Clock.h"
#include "engine/platform/Platform.h"
#include "engine/scene/World.h"
#include "game/config/documents/Encryption.h"
#include "game/foundation/logging/Logger.h"

namespace Corvex {

template class BaseConfiguration<GameConfigurationWrapper>;

namespace {

// With a level count or a gate that was mistyped, players would lose their place, or never see their map.
void CheckCities(const std::vector<ContentContainer::City>& cities) {
    constexpr int mostSouvenirs = 300;   // of a gate
    const std::int64_t now = Engine::Clock::GetUnixMilliseconds();
    for (const auto& city : cities) {
        if (city.levelCount < 1 && city.releaseTimestamp > now) continue;   // it is only announced
        if (city.levelCount < 1) throw std::runtime_error(fmt::format("the city {} '{}' has no levels.", city.cityId, city.cityName));
        for (const auto& gate : city.gates) {
            const bool isBehindLevel = 1 <= gate.levelNumber && gate.levelNumber <= city.levelCount;
            const int souvenirs = gate.usedCollectablesAmount;
            if (isBehindLevel && 0 <= souvenirs && souvenirs <= mostSouvenirs) continue;
            throw std::runtime_error(fmt::format("the city {} has a gate behind level {} of {} for {} souvenirs.", city.cityName,
                                                 gate.levelNumber, city.levelCount, souvenirs));
        }
    }
}

}  // namespace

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

// Every targeted entry refers to the rules in "core", and every level lies in a city.
void GameConfiguration::Check(const GameConfigurationWrapper& fresh) const {
    if (!fresh.core) throw std::runtime_error("configuration without \"core\".");
    const bool hasCities = fresh.contentContainer && !fresh.contentContainer->cities.empty();
    if (!hasCities) throw std::runtime_error("configuration without cities.");
    CheckCities(fresh.contentContainer->cities);
    CheckCities(fresh.contentContainer->shortCities);
    CheckCities(fresh.cityOverrider);
}

void GameConfiguration::SaveToPrefs() {
    if (configuration) configuration->clientVersion = Engine::Platform::GetAppVersion();
    BaseConfiguration::SaveToPrefs();
}

}  // namespace Corvex

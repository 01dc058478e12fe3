#include "sdk/analytics/AnalyticsSettings.h"

#include "engine/core/Enum.h"

namespace Vantor::AnalyticsSdk {

using namespace vn::analytics::event;

// Identifies the game in events, by its name and its app store.
std::optional<Game> AnalyticsSettings::GetGame() const {
    if (!commonSettings || commonSettings->analyticsGameName.empty()) return {};
    const auto& configuredMarket = commonSettings->GetAnalyticsMarket();
    // AnalyticsMarket and Market have values with the same names, but different numbers.
    const auto market = configuredMarket ? Engine::FromName<Market>(Engine::ToName(*configuredMarket)) : std::nullopt;
    if (!market) return {};
    return Game{commonSettings->analyticsGameName, *market};
}

}  // namespace Vantor::AnalyticsSdk

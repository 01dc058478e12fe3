#include "sdk/analytics/AnalyticsSettings.h"

#include "engine/core/Enum.h"

namespace Vantor::AnalyticsSdk {

using namespace vn::analytics::event;

std::optional<Game> AnalyticsSettings::GetGame() const {
    if (!commonSettings || commonSettings->analyticsGameName.empty()) return {};
    const auto& known = commonSettings->GetAnalyticsMarket();
    // AnalyticsMarket and Market have values with the same names, but different numbers.
    const auto market = known ? Engine::FromName<Market>(Engine::ToName(*known)) : std::nullopt;
    if (!market) return {};
    return Game{commonSettings->analyticsGameName, *market};
}

}  // namespace Vantor::AnalyticsSdk

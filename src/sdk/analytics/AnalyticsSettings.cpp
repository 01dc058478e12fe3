#include "sdk/analytics/AnalyticsSettings.h"

#include "engine/core/Enum.h"

namespace Vantor::AnalyticsSdk {

using namespace vn::analytics::event;

std::optional<Game> AnalyticsSettings::GetGame() const {
    if (!commonSettings || commonSettings->analyticsGameName.empty()) return {};
    const auto& known = commonSettings->GetAnalyticsMarket();
    const auto market = known ? Engine::FromName<Market>(Engine::ToName(*known)) : std::nullopt;   // numbered otherwise
    if (!market) return {};
    return Game{commonSettings->analyticsGameName, *market};
}

}  // namespace Vantor::AnalyticsSdk

#include "sdk/adnetwork/AppleAdNetworkService.h"

#include "sdk/analytics/AnalyticsService.h"

namespace Vantor::AppleAdNetworkSdk {
namespace {

using namespace vn::analytics::event;

template <class Event>
void Send(Event event) {
    if (auto* analytics = AnalyticsSdk::AnalyticsService::FindService()) analytics->Send(event);
}

}  // namespace

void AppleAdNetworkAnalytics::RegisterAttribution() {
    Send(AppleSkAdNetwork{.callMethod = AppleSkAdNetworkCallMethod::RegisterAppForAdNetworkAttribution});
}

void AppleAdNetworkAnalytics::UpdateConversionScore(int score, const std::string& reason) {
    Send(AppleSkAdNetwork{.callMethod = AppleSkAdNetworkCallMethod::UpdateConversionScore,
                          .conversionScoreUpdateValue = score,
                          .conversionScoreUpdateReason =
                              Engine::FindEnumValue<AppleSkAdNetworkConversionScoreUpdateReason>(reason)});
}

void AppleAdNetworkAnalytics::ShowConsentDialog(TrackingStatus status, const std::string& idfa) {
    const auto told = Engine::FromName<AppleAdTrackingTransparencyStatus>(Engine::ToName(status));
    if (told) Send(AppleAdTrackingTransparency{.adTrackingStatus = *told, .idfa = idfa});
}

}  // namespace Vantor::AppleAdNetworkSdk

#include "sdk/adnetwork/AppleAdNetworkService.h"

#include "engine/core/Enum.h"
#include "sdk/analytics/AnalyticsService.h"
#include "sdk/common/executor/ExecutorExtensions.h"
#include "sdk/common/injection/ServiceInjector.h"

namespace Vantor::AppleAdNetworkSdk {
namespace {

using namespace CommonSdk;
using AnalyticsSdk::AnalyticsService;
using vn::analytics::event::AppleAdTrackingTransparency;
using vn::analytics::event::AppleAdTrackingTransparencyStatus;
using vn::analytics::event::AppleSkAdNetwork;
using vn::analytics::event::AppleSkAdNetworkCallMethod;
using vn::analytics::event::AppleSkAdNetworkConversionScoreUpdateReason;

const VantorBuildInfo info("Vantor.AppleAdNetworkSdk", "3.3.0", 1743689788086);

class AppleAdNetworkInjector : public ConfigurableServiceInjector<AppleAdNetworkService, AppleAdNetworkSettings> {
public:
    explicit AppleAdNetworkInjector(std::shared_ptr<AppleAdNetworkSettings> settings)
        : ConfigurableServiceInjector(std::move(settings), [this] {
              return std::make_shared<AppleAdNetworkService>(*services->executor);
          }) {}

protected:
    void PostInit() override {
        if (!serviceSettings->disableAutoAttribution) service->RegisterAppForAdNetworkAttribution();
    }
};

}  // namespace

void AppleAdNetworkService::Init(std::shared_ptr<AppleAdNetworkSettings> settings) {
    ScopedService::Init<AppleAdNetworkService>([&] { return std::make_shared<AppleAdNetworkInjector>(settings); });
}
AppleAdNetworkService& AppleAdNetworkService::GetService() { return ScopedService::Get<AppleAdNetworkService>(); }

IFuture<TrackingStatus> AppleAdNetworkService::ShowTrackingConsentDialog() {
    return ExecutorExtensions::CompletedFuture(*executor, TrackingStatus::Unsupported);
}
IFuture<bool> AppleAdNetworkService::IsTrackingAuthorized() { return ExecutorExtensions::CompletedFuture(*executor, false); }

void AppleAdNetworkAnalytics::RegisterAttribution() {
    AnalyticsService::GetService().Send(
        AppleSkAdNetwork{.callMethod = AppleSkAdNetworkCallMethod::RegisterAppForAdNetworkAttribution});
}

// Tells analytics that this player's conversion score has changed. With this score, Apple's ad service (SKAdNetwork) measures how
// valuable the players are that an ad has brought.
void AppleAdNetworkAnalytics::UpdateConversionScore(int conversionScore, const std::string& conversionScoreReason) {
    AnalyticsService::GetService().Send(AppleSkAdNetwork{
        .callMethod = AppleSkAdNetworkCallMethod::UpdateConversionScore,
        .conversionScoreUpdateValue = conversionScore,
        .conversionScoreUpdateReason = Engine::FindEnumValue<AppleSkAdNetworkConversionScoreUpdateReason>(conversionScoreReason),
    });
}

void AppleAdNetworkAnalytics::ShowConsentDialog(TrackingStatus status, const std::string& idfa) {
    if (status == TrackingStatus::Unsupported) return;
    AnalyticsService::GetService().Send(AppleAdTrackingTransparency{
        .adTrackingStatus = Engine::FromName<AppleAdTrackingTransparencyStatus>(Engine::ToName(status)).value(), .idfa = idfa});
}

}  // namespace Vantor::AppleAdNetworkSdk

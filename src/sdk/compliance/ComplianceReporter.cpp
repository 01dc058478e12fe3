#include "sdk/compliance/ComplianceReporter.h"

#include "engine/core/Enum.h"
#include "sdk/analytics/AnalyticsService.h"
#include "sdk/common/injection/ServiceInjector.h"

namespace Vantor::ComplianceSdk {
namespace {

using AnalyticsSdk::AnalyticsService;
namespace Told = vn::analytics::event;

// Values bear the same names on both sides. Nobody's age is known as UnknownAge.
template <class T, class Value>
std::optional<T> Translate(Value value) { return Engine::FromName<T>(Engine::ToName(value)); }

template <class F>
void Tell(const F& tell) {
    if (CommonSdk::ScopedService::IsInitialized<AnalyticsService>()) tell(AnalyticsService::GetService());
}

void TellOfPush(const ComplianceService& service) {
    const bool isRestricted = service.GetPermission(PermissionName::PushNotifications) == PermissionValue::Restricted;
    Tell([&](AnalyticsService& analytics) { analytics.SetPushNotificationsRestricted(isRestricted); });
}

}  // namespace

void ComplianceReporter::Follow(ComplianceService& service) {
    service.onAgeGateSelected.Add([&service](const ComplianceState& state) {
        Tell([&](AnalyticsService& analytics) {
            analytics.SetAgeState(Translate<Told::AgeClass>(state.ageClass), Translate<Told::AgeClass>(state.previousAgeClass));
        });
        TellOfPush(service);
    });
    service.onComplianceStatusSet.Add([&service](ComplianceOption option, ComplianceStatus status) {
        Tell([&](AnalyticsService& analytics) {
            analytics.Send(Told::Compliance{.choices = {{*Translate<Told::ComplianceOption>(option),
                                                         *Translate<Told::ComplianceChoice>(status)}}});
        });
        TellOfPush(service);
    });
    TellOfPush(service);
}

}  // namespace Vantor::ComplianceSdk

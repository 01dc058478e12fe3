#include "sdk/compliance/ComplianceReporter.h"

#include "engine/core/Enum.h"
#include "sdk/analytics/AnalyticsService.h"
#include "sdk/common/injection/ServiceInjector.h"

namespace Vantor::ComplianceSdk {
namespace {

using AnalyticsSdk::AnalyticsService;
namespace Events = vn::analytics::event;

// Returns the value of enum T that has the same name. The result is empty if T has no such value, for example for UnknownAge.
template <class T, class Value>
std::optional<T> Translate(Value value) { return Engine::FromName<T>(Engine::ToName(value)); }

template <class F>
void WithAnalytics(const F& report) {
    if (CommonSdk::ScopedService::IsInitialized<AnalyticsService>()) report(AnalyticsService::GetService());
}

void ReportPushRestriction(const ComplianceService& service) {
    const bool isRestricted = service.GetPermission(PermissionName::PushNotifications) == PermissionValue::Restricted;
    WithAnalytics([&](AnalyticsService& analytics) { analytics.SetPushNotificationsRestricted(isRestricted); });
}

}  // namespace

// From now on, sends an analytics event whenever the player's age class or one of their privacy choices changes. Push
// notifications can be restricted by these changes, so analytics is told about that, too.
void ComplianceReporter::ReportChanges(ComplianceService& service) {
    service.onAgeGateSelected.Add([&service](const ComplianceState& state) {
        WithAnalytics([&](AnalyticsService& analytics) {
            analytics.SetAgeState(Translate<Events::AgeClass>(state.ageClass), Translate<Events::AgeClass>(state.previousAgeClass));
        });
        ReportPushRestriction(service);
    });
    service.onComplianceStatusSet.Add([&service](ComplianceOption option, ComplianceStatus status) {
        WithAnalytics([&](AnalyticsService& analytics) {
            // Translate() always finds a value here, because both versions of these enums have the same names.
            analytics.Send(Events::Compliance{.choices = {{*Translate<Events::ComplianceOption>(option),
                                                           *Translate<Events::ComplianceChoice>(status)}}});
        });
        ReportPushRestriction(service);
    });
    ReportPushRestriction(service);
}

}  // namespace Vantor::ComplianceSdk

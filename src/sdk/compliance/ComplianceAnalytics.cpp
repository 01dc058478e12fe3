#include "sdk/compliance/ComplianceAnalytics.h"

#include "sdk/analytics/AnalyticsService.h"
#include "sdk/compliance/ComplianceService.h"

namespace Vantor::ComplianceSdk {
namespace {

using AnalyticsSdk::AnalyticsService;
namespace event = vn::analytics::event;

// The same words under other numbers.
template <class To, class From>
std::optional<To> Translate(From value) { return Engine::FromName<To>(Engine::ToName(value)); }

void RestrictPush(ComplianceService& compliance) {
    auto* analytics = AnalyticsService::FindService();
    if (!analytics) return;
    const PermissionValue permission = compliance.GetPermission(PermissionName::PushNotifications);
    analytics->SetPushNotificationsRestricted(permission == PermissionValue::Restricted);
}

}  // namespace

void ReportToAnalytics(ComplianceService& compliance) {
    compliance.onAgeGateSelected.Add([&compliance](const ComplianceState& state) {
        auto* analytics = AnalyticsService::FindService();
        if (!analytics) return;
        analytics->SetAgeState(Translate<event::AgeClass>(state.ageClass), Translate<event::AgeClass>(state.previousAgeClass));
        RestrictPush(compliance);
    });
    compliance.onComplianceStatusSet.Add([&compliance](ComplianceOption option, ComplianceStatus status) {
        auto* analytics = AnalyticsService::FindService();
        if (!analytics) return;
        analytics->Send(event::Compliance{.choices = {{*Translate<event::ComplianceOption>(option),
                                                       *Translate<event::ComplianceChoice>(status)}}});
        RestrictPush(compliance);
    });
    RestrictPush(compliance);
}

}  // namespace Vantor::ComplianceSdk

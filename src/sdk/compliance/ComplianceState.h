#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>

namespace Vantor::ComplianceSdk {

enum class AgeClass { UnknownAge, Adult, Teen, Child };
enum class AgeAction { DoNothing, ShowAgeGate, UpdateAge };
enum class PermissionValue { Restricted, Conditional, Permitted };
enum class ComplianceOption { DataSharing, PrivacyPolicy };
enum class ComplianceStatus { OptIn, OptOut };
enum class PermissionName {
    SocialNetworks,
    EmailCampaigns,
    FirstPartyEmailLogin,
    BehavioralMarketingAdvertising,
    PushNotifications,
    PromotionalLanguage,
    Chat,
    ClubsTeams,
    ShowIdfaConsent,
    ShowCmp,
};
void IsWrittenByName(AgeClass);
void IsWrittenByName(AgeAction);
void IsWrittenByName(PermissionValue);
void IsWrittenByName(ComplianceOption);

// What a player has decided about his data, and how old he is as far as anybody knows.
struct ComplianceState {
    using Choices = std::map<ComplianceOption, PermissionValue>;

    Choices choices;                     // none: he has not been asked
    std::set<ComplianceOption> unsent;   // of these the service doesn't know yet: they count before what it says
    AgeClass pendingAgeClass = AgeClass::UnknownAge;
    std::string countryCode;             // for which the age class was decided
    std::optional<std::int64_t> timestamp;   // of its last change: Unix milliseconds
    AgeAction action = AgeAction::DoNothing;
    AgeClass ageClass = AgeClass::UnknownAge, previousAgeClass = AgeClass::UnknownAge;
    std::string deviceId, coppaId;

    bool IsPermitted(ComplianceOption option) const {
        const auto choice = choices.find(option);
        return choice != choices.end() && choice->second == PermissionValue::Permitted;
    }
    bool IsUnderAge() const { return ageClass == AgeClass::Teen || ageClass == AgeClass::Child; }

    template <class Fields>
    void Describe(Fields&& fields) {
        fields("ComplianceStatus", choices);
        fields("PendingClassAge", pendingAgeClass);
        fields("CountryCode", countryCode);
        fields("Timestamp", timestamp);
        fields("Action", action);
        fields("AgeClass", ageClass);
        fields("PreviousAgeClass", previousAgeClass);
        fields("DeviceId", deviceId);
        fields("CoppaId", coppaId);
        fields("Unsent", unsent);
    }
};

}  // namespace Vantor::ComplianceSdk

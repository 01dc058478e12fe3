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
void MarkWrittenByName(AgeClass);
void MarkWrittenByName(AgeAction);
void MarkWrittenByName(PermissionValue);
void MarkWrittenByName(ComplianceOption);

// The player's choices about their data, and their age class.
struct ComplianceState {
    using Choices = std::map<ComplianceOption, PermissionValue>;

    Choices choices;                     // empty if the player hasn't been asked
    std::set<ComplianceOption> unsent;   // choices that the service doesn't know yet; its responses don't overwrite them
    AgeClass pendingAgeClass = AgeClass::UnknownAge;   // if `action` is UpdateAge, ShouldShowAgeGate() copies this to `ageClass`
    std::string countryCode;             // the country whose age limits were used
    std::optional<std::int64_t> timestamp;   // last change of `ageClass`, in Unix milliseconds
    AgeAction action = AgeAction::DoNothing;
    AgeClass ageClass = AgeClass::UnknownAge, previousAgeClass = AgeClass::UnknownAge;
    std::string deviceId, coppaId;

    bool IsPermitted(ComplianceOption option) const {
        const auto choice = choices.find(option);
        return choice != choices.end() && choice->second == PermissionValue::Permitted;
    }
    bool IsUnderAge() const { return ageClass == AgeClass::Teen || ageClass == AgeClass::Child; }

    // Says which names the fields have in the file in which they are saved.
    template <class Fields>
    void Describe(Fields&& fields) {
        fields("ComplianceStatus", choices);
        fields("PendingClassAge", pendingAgeClass);   // misspelt, but existing files contain this name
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

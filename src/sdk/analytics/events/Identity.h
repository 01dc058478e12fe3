#pragma once

#include "sdk/analytics/EventTypes.h"
#include "sdk/analytics/events/AvroTypes.h"
#include "sdk/analytics/events/Common.h"

namespace vn::analytics::event {

enum class AgeClass { Adult, Teen, Child };
enum class ComplianceOption { DataSharing, PrivacyPolicy };
enum class ComplianceChoice { OptIn, OptOut };
enum class ConsentManagementPlatform { Usercentrics };
enum class AppleAdTrackingTransparencyStatus { NotDetermined, Restricted, Denied, Authorized };
enum class AppleSkAdNetworkCallMethod { RegisterAppForAdNetworkAttribution, UpdateConversionScore };
enum class AppleSkAdNetworkConversionScoreUpdateReason { InAppPurchase, CvService };
enum class IdentityProvider { Guest, Facebook, GooglePlay, GoogleSignIn, Apple, Cognito, PlayFab, AppleGameCenter };
enum class AuthenticationOperation { Login, Link, Unlink, ForceLink };
enum class AuthenticationResult { Success, Fail, FailAccountLinkedToOtherPlayer };
enum class VnidEventType { Viewed, Created, Connected, Updated, Disconnected };
enum class VnidPathway { Indeterminate, EntryPoint, Splash, Register, Login, Logout };

struct AgeGateResult {
    static constexpr int schemaId = 1207;

    EventHeader header;
    std::optional<AgeClass> reportedAgeClass;
    std::optional<AgeClass> previousAgeClass;
};

struct ComplianceOptionChoice {
    ComplianceOption option = {};
    ComplianceChoice choice = {};
};

struct Compliance {
    static constexpr int schemaId = 1267;

    EventHeader header;
    std::vector<ComplianceOptionChoice> choices;
};

struct ConsentManagement {
    static constexpr int schemaId = 1222;

    EventHeader header;
    ConsentManagementPlatform consentManagementPlatform = {};
    std::string cmpDeviceId;
    std::string tcConsentString;
};

struct AppleAdTrackingTransparency {
    static constexpr int schemaId = 1216;

    EventHeader header;
    AppleAdTrackingTransparencyStatus adTrackingStatus = {};
    std::string idfa;
};

struct AppleSkAdNetwork {
    static constexpr int schemaId = 1217;

    EventHeader header;
    AppleSkAdNetworkCallMethod callMethod = {};
    std::optional<std::int32_t> conversionScoreUpdateValue;
    std::optional<AppleSkAdNetworkConversionScoreUpdateReason> conversionScoreUpdateReason;
};

struct PlayerAuthentication {
    static constexpr int schemaId = 1259;

    EventHeader header;
    std::optional<std::string> playerId;
    IdentityProvider identityProvider = {};
    AuthenticationOperation authenticationOperation = {};
    AuthenticationResult authenticationResult = {};
};

struct VnidProperties {
    std::optional<bool> wantsNews;
    std::optional<bool> remembered;
    std::int32_t totalConnected = 0;
};

struct VnidFlow {
    static constexpr int schemaId = 1237;

    EventHeader header;
    VnidEventType eventType = {};
    std::string vnidPluginVersion;
    std::optional<std::string> vnid;
    VnidPathway pathway = {};
    std::string screenId;
    std::optional<std::string> subScreenId;
    std::optional<VnidProperties> properties;
};

struct AbTestGroup {
    static constexpr int schemaId = 1203;

    EventHeader header;
    AvroMap<std::optional<std::string>> experimentTreatments;
};

struct Group {
    std::string groupId;
    std::optional<std::string> parentGroupId;
    std::optional<std::string> origin;
};

struct GroupsAssigned {
    static constexpr int schemaId = 1234;

    EventHeader header;
    std::vector<Group> groups;
};

}  // namespace vn::analytics::event

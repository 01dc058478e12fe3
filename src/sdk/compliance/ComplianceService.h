#pragma once

#include "engine/core/Event.h"
#include "sdk/common/executor/IExecutor.h"
#include "sdk/common/http/JsonHttpService.h"
#include "sdk/common/platform/TimeFunctions.h"
#include "sdk/compliance/CompliancePersist.h"
#include "sdk/compliance/ComplianceRules.h"

namespace Vantor::ComplianceSdk {

enum class IdentifierType {
    Orbix,
    BackendId,
    FacebookId,
    FacebookTokenForBusiness,
    AppleIdfv,
    AppleIdfa,
    AndroidId,
    GoogleAdvertisingId,
    AmazonAdvertisingId,
    ICloudKeyChain,
    GooglePlayServices,
    VantorId,
    CoppaRestrictedDeviceId,
    ThirdPartyDeviceIdentifier,
    ThirdPartyUserIdentifier,
    SignInWithAppleUserId,
    PlayerId,
};

// Tells what may be done with the player's data. A choice of the player applies at once, even offline and after a
// restart. The choice is sent to the service as soon as possible. Until then, it overrides what the service says.
class ComplianceService : public std::enable_shared_from_this<ComplianceService> {
public:
    struct Parts {
        CommonSdk::Uri serviceUrl;
        std::shared_ptr<CommonSdk::IHttpService> httpService;
        std::shared_ptr<CommonSdk::IExecutor> executor;
        std::shared_ptr<const CommonSdk::ITimeFunctions> timeFunctions;
        std::shared_ptr<CompliancePersist> persist;
        AgeMap ageMap;
        Permissions permissions;
        std::string countryCode, deviceId, gameName;
    };

    static ComplianceService& GetService();   // created on first use

    explicit ComplianceService(const Parts& parts);

    const ComplianceState& GetState();
    PermissionValue GetPermission(PermissionName name) const {
        return parts.permissions.Get(name, state.ageClass, state.choices);
    }
    bool IsPermittedForAge(PermissionName name) const { return parts.permissions.IsPermittedForAge(name, state); }

    using StateFuture = CommonSdk::IFuture<ComplianceState>;
    StateFuture SetComplianceStatus(ComplianceOption option, ComplianceStatus status);
    StateFuture RefreshComplianceStatus();    // sends unsent choices, then gets the current ones from the service
    void SetIdentifier(IdentifierType type, const std::string& identifier);   // an empty text removes the identifier

    bool ShouldShowAgeGate();
    void SetAge(int age);                     // in years
    void Reset();
    CommonSdk::IFuture<std::int64_t> GetServerUtcEpochTime();

    Engine::Event<const ComplianceState&> onComplianceStateChanged, onAgeGateSelected;
    Engine::Event<ComplianceOption, ComplianceStatus> onComplianceStatusSet;

private:
    CommonSdk::Uri GetEndpoint() const;
    Engine::Json MakeBody() const;
    StateFuture SendChoices();
    StateFuture Ask(CommonSdk::HttpRequestMethod method, const Engine::Json& body, const ComplianceState::Choices& sentChoices);
    void TakeReply(const std::map<ComplianceOption, bool>& options, const ComplianceState::Choices& sentChoices);
    void ChangeAgeClass(AgeClass ageClass, const std::string& countryCode);
    void Store();

    const Parts parts;
    CommonSdk::JsonHttpService http;
    std::vector<std::pair<IdentifierType, std::string>> identifiers;   // in the order in which they were added
    ComplianceState state;
    int choicesVersion = 0;   // grows with each change by the player, so that Ask() ignores answers to older requests
};

}  // namespace Vantor::ComplianceSdk

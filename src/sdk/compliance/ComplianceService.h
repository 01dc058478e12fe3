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

// What may be done with the player's data. A choice of his holds from the moment he makes it, also offline and at the next
// start; the service learns it when it can, and until then nothing that it says about this counts.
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

    static ComplianceService& GetService();   // that of the current scope, started at first use

    explicit ComplianceService(const Parts& parts);

    const ComplianceState& GetState();
    PermissionValue GetPermission(PermissionName name) const {
        return parts.permissions.Get(name, state.ageClass, state.choices);
    }
    bool IsPermittedUnderAge(PermissionName name) const { return parts.permissions.IsPermittedUnderAge(name, state); }

    using StateFuture = CommonSdk::IFuture<ComplianceState>;
    StateFuture SetComplianceStatus(ComplianceOption option, ComplianceStatus status);
    StateFuture RefreshComplianceStatus();    // sends what the service doesn't know yet, then asks it
    void SetIdentifier(IdentifierType type, const std::string& identifier);   // an empty one is removed

    bool ShouldShowAgeGate();
    void SetAge(int age);                     // whole years
    void Reset();
    CommonSdk::IFuture<std::int64_t> GetServerUtcEpochTime();

    Engine::Event<const ComplianceState&> onComplianceStateChanged, onAgeGateSelected;
    Engine::Event<ComplianceOption, ComplianceStatus> onComplianceStatusSet;

private:
    CommonSdk::Uri GetEndpoint() const;
    Engine::Json MakeBody() const;
    StateFuture SendChoices();
    StateFuture Ask(CommonSdk::HttpRequestMethod method, const Engine::Json& body, const ComplianceState::Choices& sent);
    void TakeReply(const std::map<ComplianceOption, bool>& options, const ComplianceState::Choices& sent);
    void ChangeAgeClass(AgeClass ageClass, const std::string& countryCode);
    void Store();

    const Parts parts;
    CommonSdk::JsonHttpService http;
    std::vector<std::pair<IdentifierType, std::string>> identifiers;   // in the order in which they came
    ComplianceState state;
    int choicesMade = 0;   // an answer to a request from before the last of them says nothing new
};

}  // namespace Vantor::ComplianceSdk

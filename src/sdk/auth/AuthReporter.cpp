#include "sdk/auth/AuthReporter.h"

#include "engine/core/Enum.h"
#include "sdk/analytics/AnalyticsService.h"
#include "sdk/analytics/events/Progress.h"
#include "sdk/common/injection/ServiceInjector.h"

namespace Vantor::AuthSdk {
namespace {

using AnalyticsSdk::AnalyticsService;
using vn::analytics::event::AuthenticationOperation;
using vn::analytics::event::AuthenticationResult;
using vn::analytics::event::GameLogin;
using vn::analytics::event::IdentityProvider;
using vn::analytics::event::PlayerAuthentication;

bool HasAnalytics() { return CommonSdk::ScopedService::IsInitialized<AnalyticsService>(); }

// Sends an analytics event about a login, or about an account that was added to the player or removed.
void Send(const std::string& playerId, AccountType type, AuthenticationOperation operation, AuthenticationResult result) {
    if (!HasAnalytics()) return;
    AnalyticsService::GetService().Send(PlayerAuthentication{
        .playerId = playerId,
        .identityProvider = Engine::FromName<IdentityProvider>(Engine::ToName(type)).value(),   // same names in both enums
        .authenticationOperation = operation,
        .authenticationResult = result,
    });
}

AuthenticationResult ToResult(bool isSuccess) { return isSuccess ? AuthenticationResult::Success : AuthenticationResult::Fail; }

}  // namespace

void AuthReporter::Identify(const PlayerInfoPointer& player) {
    if (!HasAnalytics()) return;
    AnalyticsService::GetService().GetIdentifiers().SetIdentifier(vn::analytics::event::IdType::PlayerId,
                                                                  player ? std::optional(player->playerId) : std::nullopt);
}

void AuthReporter::SendLogin(const std::string& playerId, AccountType type, LoginResultStatus result) {
    Send(playerId, type, AuthenticationOperation::Login, ToResult(result == LoginResultStatus::Success));
    if (HasAnalytics()) AnalyticsService::GetService().Send(GameLogin{.loginId = playerId});
}

void AuthReporter::SendLink(const std::string& playerId, AccountType type, LinkResultStatus result, bool force) {
    const bool isLinkedToOther = result == LinkResultStatus::AccountLinkedToAnotherPlayer;
    Send(playerId, type, force ? AuthenticationOperation::ForceLink : AuthenticationOperation::Link,
         isLinkedToOther ? AuthenticationResult::FailAccountLinkedToOtherPlayer : ToResult(result == LinkResultStatus::Success));
}

void AuthReporter::SendUnlink(const std::string& playerId, AccountType type, UnlinkResultStatus result) {
    Send(playerId, type, AuthenticationOperation::Unlink, ToResult(result == UnlinkResultStatus::Success));
}

}  // namespace Vantor::AuthSdk

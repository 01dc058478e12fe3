#include "sdk/auth/AvroAnalyticsReporter.h"

#include "sdk/analytics/AnalyticsService.h"
#include "sdk/analytics/events/Progress.h"

namespace Vantor::AuthSdk {
namespace {

using namespace vn::analytics::event;
using AnalyticsSdk::AnalyticsService;

void Send(const std::string& playerId, AccountType type, AuthenticationOperation operation, AuthenticationResult result) {
    const auto provider = Engine::FromName<IdentityProvider>(Engine::ToName(type));
    auto* analytics = AnalyticsService::FindService();
    if (!analytics || !provider) return;
    analytics->Send(PlayerAuthentication{.playerId = playerId, .identityProvider = *provider,
                                         .authenticationOperation = operation, .authenticationResult = result});
}

}  // namespace

void AvroAnalyticsReporter::SendLogin(const std::string& playerId, AccountType type, LoginResultStatus result) {
    const bool isIn = result == LoginResultStatus::Success;
    Send(playerId, type, AuthenticationOperation::Login, isIn ? AuthenticationResult::Success : AuthenticationResult::Fail);
    if (auto* analytics = AnalyticsService::FindService()) analytics->Send(GameLogin{.loginId = playerId});
}

void AvroAnalyticsReporter::SendLink(const std::string& playerId, AccountType type, LinkResultStatus result, bool force) {
    const auto outcome = result == LinkResultStatus::Success ? AuthenticationResult::Success
                         : result == LinkResultStatus::AccountLinkedToAnotherPlayer
                             ? AuthenticationResult::FailAccountLinkedToOtherPlayer
                             : AuthenticationResult::Fail;
    Send(playerId, type, force ? AuthenticationOperation::ForceLink : AuthenticationOperation::Link, outcome);
}

void AvroAnalyticsReporter::SendUnlink(const std::string& playerId, AccountType type, UnlinkResultStatus result) {
    const bool isDone = result == UnlinkResultStatus::Success;
    Send(playerId, type, AuthenticationOperation::Unlink, isDone ? AuthenticationResult::Success : AuthenticationResult::Fail);
}

void AvroAnalyticsReporter::SetPlayer(const std::string& playerId) {
    auto* analytics = AnalyticsService::FindService();
    if (!analytics) return;
    analytics->GetIdentifiers().SetIdentifier(IdType::PlayerId, playerId.empty() ? std::nullopt : std::optional(playerId));
}

}  // namespace Vantor::AuthSdk

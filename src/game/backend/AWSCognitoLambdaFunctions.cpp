#include <algorithm>

#include "engine/core/Enum.h"
#include "engine/core/JsonRecord.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/records/ClubRecords.h"
#include "game/backend/records/HallOfFameEntry.h"
#include "game/backend/records/PurchaseResult.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"

// The parameters and results of all backend functions.
namespace Corvex {

using Engine::Json;
using Engine::ToJson;
using enum LambdaInvocationType;

namespace {

constexpr int longTimeout = 20;   // in seconds, for calls that transfer a lot of data

// Returns the ordered bundle, but with the amounts from the backend's answer, because the backend may draw them at random.
// If the answer has an impossible amount, the ordered amounts are used.
PurchaseResult MergeWithOrder(PurchaseResult answer, Bundle ordered) {
    const auto isImpossible = [&](const auto& good) {
        const auto& [type, amount] = good;
        // If the contents are random, they are worth at most `maxValue` gold. Each piece costs 1 gold or more, so there can't be
        // more pieces than that.
        return amount < 0 || amount > std::max(ordered[type], ordered.randomizer.maxValue);
    };
    auto& goods = answer.bundle.goods;
    if (!goods.empty() && std::ranges::none_of(goods, isImpossible)) ordered.goods = std::move(goods);
    answer.bundle = std::move(ordered);
    // These are the player's new amounts, which replace those on the device. Negative ones must be wrong.
    std::erase_if(answer.protectedGoods, [](const auto& good) { return good.second < 0; });
    return answer;
}

// For optional texts: the backend expects null if there is no text.
Json NullIfEmpty(const Json& text) { return text == "" ? Json() : text; }

// Converts a record to JSON. The given texts become null if they are empty.
template <class T>
Json WriteWithNulls(const T& record, std::initializer_list<const char*> optionalTexts) {
    Json json = ToJson(record);
    for (const char* name : optionalTexts) json[name] = NullIfEmpty(json[name]);
    return json;
}
Json Write(const Clubs::ClubData& club) { return WriteWithNulls(club, {"clubMotto", "clubLanguage"}); }

// Converts the result of a backend function. If it has another format, the call fails.
template <class T>
T Read(const Json& result) {
    try {
        return Engine::FromJson<T>(result);
    } catch (const std::exception& error) {
        throw LambdaResultError(fmt::format("The result can't be read: {}", error.what()));
    }
}

// Backend functions return JSON, but most callers expect a record of type T. Returns callbacks that convert the result for them.
template <class T>
LambdaCallbacks<Json> ConvertResultFor(LambdaCallbacks<T> callbacks) {
    LambdaCallbacks<Json> jsonCallbacks{.onFailure = std::move(callbacks.onFailure)};
    if (!callbacks.onResult) return jsonCallbacks;
    jsonCallbacks.onResult = [onResult = std::move(callbacks.onResult)](const Json& result) {
        if constexpr (std::same_as<T, Json>) {
            onResult(result);
        } else if constexpr (std::same_as<T, void>) {
            onResult();
        } else {
            onResult(Read<T>(result));
        }
    };
    return jsonCallbacks;
}

}  // namespace

// Calls a backend function. `function` is the field of Lambdas that has its path, such as &Lambdas::GetInbox.
template <class T>
AWSCognitoLambda::Request AWSCognitoLambda::Run(std::string Lambdas::*function, Json parameters, Callbacks<T> callbacks,
                                                LambdaInvocationType invocationType, int timeout) {
    return RunLambdaFunction(GetLambdas().*function, std::move(parameters), invocationType, timeout,
                             ConvertResultFor(std::move(callbacks)));
}

// Calls a function about clubs. The answer also tells whether clubs are under maintenance. This is saved before the caller gets it.
template <class T>
AWSCognitoLambda::Request AWSCognitoLambda::RunClubs(std::string Lambdas::*function, Json parameters,
                                                     Callbacks<T> callbacks, LambdaInvocationType invocationType) {
    Callbacks<Json> jsonCallbacks = ConvertResultFor(std::move(callbacks));
    jsonCallbacks.onResult = [this, onResult = std::move(jsonCallbacks.onResult)](const Json& result) {
        SetClubsMaintenance(false);
        if (onResult) onResult(result);
    };
    jsonCallbacks.onFailure = [this, onFailure = std::move(jsonCallbacks.onFailure)](const ComposedErrorCode& failure) {
        if (failure.errorType == LambdaErrorType::Error) OnClubsApiError(failure.originJsonData);
        if (onFailure) onFailure(failure);
    };
    return Run(function, std::move(parameters), std::move(jsonCallbacks), invocationType);
}

using Request = AWSCognitoLambda::Request;

// --- The player

// Requests the game's configuration. `isAdOriented` means that the player has come from an ad campaign for people who like to watch
// ads.
Request AWSCognitoLambda::GetConfigurationAsync(bool isAtEndOfCurrentContent, bool isAdOriented,
                                                Callbacks<Json> callbacks) {
    return Run(&Lambdas::GetConfiguration,
               {{"isAtEndOfCurrentContent", isAtEndOfCurrentContent}, {"isAdOriented", isAdOriented}},
               std::move(callbacks), RunInParallel, longTimeout);
}

// Saves the player's progress (`userData`) on the server, so that they can continue on another phone. With `forceOverride`, it
// replaces the progress on the server, even if they differ. `isThirdPartyLogin` tells that the player has just logged in, for
// example with Facebook.
//
// If the phone and the server had different progress, and the player has chosen the server's, then `localProgressToBackup` is what
// was on the phone. The server keeps a copy of it.
Request AWSCognitoLambda::SyncUserAsync(const Json& userData, const List<LevelScore>& levelScores, bool forceOverride,
                                        bool isThirdPartyLogin, Callbacks<SyncProgressResult> callbacks,
                                        const Json& localProgressToBackup) {
    return Run(&Lambdas::SyncUser,
               {{"userData", userData},
                {"levelScores", ToJson(levelScores)},
                {"forceOverride", forceOverride},
                {"isThirdPartyLogin", isThirdPartyLogin},
                {"localProgressToBackup", localProgressToBackup}},
               std::move(callbacks), RunInParallel, longTimeout);   // is sent even if an earlier call is still running
}

// Links a login, such as the one from Facebook, to the player's account. With `removeLinkedAccount`, separates all logins from the
// account instead.
Request AWSCognitoLambda::ThirdPartyLoginAsync(ThirdPartyLoginTypes thirdPartyType, const std::string& thirdPartyId,
                                               const std::string& thirdPartyToken, bool removeLinkedAccount,
                                               Callbacks<ThirdPartyLoginResult> callbacks) {
    return Run(&Lambdas::ThirdPartyLogin,
               {{"thirdPartyType", thirdPartyType},
                {"thirdPartyId", thirdPartyId},
                {"thirdPartyToken", thirdPartyToken},
                {"removeLinkedAccount", removeLinkedAccount}},
               std::move(callbacks));
}

Request AWSCognitoLambda::SendSNSTokenAsync(const std::string& token, Callbacks<void> callbacks) {
    return Run(&Lambdas::SendSNSToken, {{"token", token}}, std::move(callbacks));
}

Request AWSCognitoLambda::SetPredictionsAsync(const Json& predictions, Callbacks<void> callbacks) {
    return Run(&Lambdas::SetPredictions, {{"predictions", predictions}}, std::move(callbacks));
}

Request AWSCognitoLambda::OnlineLoggerAsync(const Json& parameters, Callbacks<Json> callbacks) {
    return Run(&Lambdas::OnlineLogger, parameters.is_object() ? parameters : Json::object(), std::move(callbacks));
}

// Buys a product with virtual currency (VC), the shells of the Lantern Festival. The game takes the price when the server has answered.
Request AWSCognitoLambda::BuyWithVCAsync(const std::string& productId, const Json& additionalData,
                                         Callbacks<PurchaseResult> callbacks) {
    if (callbacks.onResult) {
        // The caller gets this bundle, with the amounts from the server's answer. Read it now, because a new configuration may no
        // longer contain it when the answer arrives.
        const Bundle ordered = GetConfiguration().GetBundleByProductId(productId).value_or(Bundle());
        callbacks.onResult = [ordered, notifyCaller = std::move(callbacks.onResult)](const PurchaseResult& answer) {
            notifyCaller(MergeWithOrder(answer, ordered));
        };
    }
    return Run(&Lambdas::BuyWithVC, {{"productId", productId}, {"additionalData", additionalData}}, std::move(callbacks));
}

// --- Gifts and friends

Request AWSCognitoLambda::GetInboxAsync(const Texts& excludedCodes, Callbacks<Json> callbacks) {
    return Run(&Lambdas::GetInbox, {{"excludedCodes", excludedCodes}}, std::move(callbacks), IgnoreNewWhenRunning);
}

Request AWSCognitoLambda::RedeemGiftCodesAsync(const Texts& giftCodes, Callbacks<void> callbacks) {
    return Run(&Lambdas::RedeemGiftCodes, {{"giftCodes", giftCodes}}, std::move(callbacks), IgnoreNewWhenRunning);
}

Request AWSCognitoLambda::GetFriendsProgressAsync(const std::string& accessToken, Callbacks<Json> callbacks) {
    return Run(&Lambdas::GetFriendsProgress, {{"accessToken", accessToken}}, std::move(callbacks), SubscribeToPending);
}

Request AWSCognitoLambda::SendHeartAsync(const Texts& userIds, const std::string& fromId, Callbacks<void> callbacks) {
    return Run(&Lambdas::SendHeart, {{"userIds", userIds}, {"fromId", fromId}}, std::move(callbacks));
}

Request AWSCognitoLambda::AskFriendsAsync(const Texts& userIds, const std::string& fromId, Callbacks<void> callbacks) {
    return Run(&Lambdas::AskFriends, {{"userIds", userIds}, {"fromId", fromId}}, std::move(callbacks));
}

// --- Rankings

Request AWSCognitoLambda::GetRankingAsync(RankingZones zone, RankingTypes type, Callbacks<Json> callbacks) {
    return Run(&Lambdas::GetRanking, {{"zone", zone}, {"type", type}}, std::move(callbacks));
}

Request AWSCognitoLambda::GetLevelRankingAsync(int absoluteLevelIndex, int count,
                                               Callbacks<List<RankingUserProfile>> callbacks) {
    return Run(&Lambdas::GetLevelRanking, {{"absoluteLevelIndex", absoluteLevelIndex}, {"count", count}},
               std::move(callbacks));
}

// Requests the ranking of a tournament. If `leaderboardId` is empty, this is the running tournament, or the last one if none is
// running.
Request AWSCognitoLambda::GetLeaderboardRankingAsync(TournamentTypes tournamentType, const std::string& leaderboardId,
                                                     int limit,
                                                     Callbacks<std::optional<LeaderboardRanking>> callbacks) {
    return Run(&Lambdas::GetLeaderboardRanking,
               {{"tournamentType", tournamentType}, {"leaderboardId", NullIfEmpty(leaderboardId)}, {"limit", limit}},
               std::move(callbacks));
}

Request AWSCognitoLambda::GetHallOfFameAsync(Callbacks<List<HallOfFameEntry>> callbacks) {
    return Run(&Lambdas::GetHallOfFame, Json::object(), std::move(callbacks), SubscribeToPending);
}

// --- Clubs

Request AWSCognitoLambda::GetPublicClubProfiles(const Texts& clubIds,
                                                Callbacks<List<Clubs::BasicClubProfile>> callbacks) {
    return RunClubs(&Lambdas::ClubsApiGetPublicClubProfiles, {{"clubIds", clubIds}}, std::move(callbacks));
}

Request AWSCognitoLambda::GetPublicClubProfile(const std::string& clubId,
                                               Callbacks<Clubs::PublicClubProfile> callbacks) {
    return RunClubs(&Lambdas::ClubsApiGetPublicClubProfile, {{"clubId", clubId}}, std::move(callbacks));
}

Request AWSCognitoLambda::GetPrivateClubProfile(Clubs::ClubInformation projectedAttributes,
                                                Callbacks<std::optional<Clubs::PrivateClubProfile>> callbacks) {
    return RunClubs(&Lambdas::ClubsApiGetPrivateClubProfile, {{"projectedAttributes", projectedAttributes}},
                    std::move(callbacks), SubscribeToPending);
}

Request AWSCognitoLambda::SearchClubs(const Clubs::SearchFilter& searchFilter,
                                      Callbacks<List<Clubs::BasicClubProfile>> callbacks) {
    return RunClubs(&Lambdas::ClubsApiSearchClubs, {{"searchFilter", WriteWithNulls(searchFilter, {"countryCode"})}},
                    std::move(callbacks));
}

Request AWSCognitoLambda::FetchSuitableClubs(Callbacks<List<Clubs::BasicClubProfile>> callbacks) {
    return RunClubs(&Lambdas::ClubsApiFetchSuitableClubs, Json::object(), std::move(callbacks));
}

Request AWSCognitoLambda::CreateClub(const Clubs::ClubData& clubData, Callbacks<Clubs::PrivateClubProfile> callbacks) {
    return RunClubs(&Lambdas::ClubsApiCreateClub, {{"clubData", Write(clubData)}}, std::move(callbacks));
}

Request AWSCognitoLambda::UpdateClub(const Clubs::ClubData& clubData, Callbacks<Clubs::PrivateClubProfile> callbacks) {
    return RunClubs(&Lambdas::ClubsApiUpdateClub, {{"clubData", Write(clubData)}}, std::move(callbacks));
}

Request AWSCognitoLambda::JoinClub(const std::string& clubId, Callbacks<Clubs::PrivateClubProfile> callbacks) {
    return RunClubs(&Lambdas::ClubsApiJoinClub, {{"clubId", clubId}}, std::move(callbacks));
}

Request AWSCognitoLambda::LeaveClub(Callbacks<void> callbacks) {
    return RunClubs(&Lambdas::ClubsApiLeaveClub, Json::object(), std::move(callbacks));
}

// Asks the leaders of a club to let the player join. `isDefaultMessage` is true if the player hasn't changed the suggested message.
Request AWSCognitoLambda::RequestInvite(const std::string& clubId, const std::string& message, bool isDefaultMessage,
                                        Callbacks<Clubs::ClubInviteRequest> callbacks) {
    return RunClubs(&Lambdas::ClubsApiRequestInvite,
                    {{"clubId", clubId}, {"message", message}, {"isDefaultMessage", isDefaultMessage}},
                    std::move(callbacks));
}

Request AWSCognitoLambda::HandleInviteRequest(const std::string& requestId, Clubs::ClubInviteRequestAction action,
                                              Callbacks<void> callbacks) {
    return RunClubs(&Lambdas::ClubsApiHandleInviteRequest,
                    {{"requestId", requestId}, {"action", Engine::ToName(action)}}, std::move(callbacks));
}

Request AWSCognitoLambda::KickUser(const std::string& cognitoIdToKick,
                                   Callbacks<Clubs::PrivateClubProfile> callbacks) {
    return RunClubs(&Lambdas::ClubsApiKickUser, {{"cognitoIdToKick", cognitoIdToKick}}, std::move(callbacks));
}

// Makes a member of the player's club its co-leader, or an ordinary member again.
Request AWSCognitoLambda::PromoteUser(const std::string& cognitoIdToPromote, Clubs::ClubMemberState newState,
                                      Callbacks<Clubs::PrivateClubProfile> callbacks) {
    return RunClubs(&Lambdas::ClubsApiPromoteUser,
                    {{"cognitoIdToPromote", cognitoIdToPromote}, {"newState", Engine::ToName(newState)}},
                    std::move(callbacks));
}

Request AWSCognitoLambda::RequestDonation(Callbacks<Clubs::ClubDonationRequestResponse> callbacks) {
    return RunClubs(&Lambdas::ClubsApiRequestDonation, Json::object(), std::move(callbacks));
}

Request AWSCognitoLambda::HandleDonationRequest(const std::string& requestId, Callbacks<void> callbacks) {
    return RunClubs(&Lambdas::ClubsApiHandleDonationRequest, {{"requestId", requestId}}, std::move(callbacks));
}

Request AWSCognitoLambda::HandleWeeklyContribution(const std::string& requestId,
                                                   Clubs::ClubWeeklyStatsUserType userType, Callbacks<void> callbacks) {
    return RunClubs(&Lambdas::ClubsApiHandleWeeklyContribution,
                    {{"requestId", requestId}, {"userType", Engine::ToName(userType)}}, std::move(callbacks));
}

Request AWSCognitoLambda::PushChatMessage(const std::string& message, Callbacks<Clubs::ClubChatMessage> callbacks) {
    return RunClubs(&Lambdas::ClubsApiPushChatMessage, {{"message", message}}, std::move(callbacks));
}

Request AWSCognitoLambda::FlagChatMessage(const std::string& messageId, Callbacks<void> callbacks) {
    return RunClubs(&Lambdas::ClubsApiFlagChatMessage, {{"messageId", messageId}}, std::move(callbacks));
}

Request AWSCognitoLambda::UpdateClubPinnedMessage(const std::string& message, Callbacks<void> callbacks) {
    return RunClubs(&Lambdas::ClubsApiUpdateClubPinnedMessage, {{"message", message}}, std::move(callbacks));
}

Request AWSCognitoLambda::ClaimGiftBox(const std::string& giftBoxUUID, Callbacks<Clubs::ClubGiftBox> callbacks) {
    return RunClubs(&Lambdas::ClubsApiClaimGiftBox, {{"giftBoxUUID", giftBoxUUID}}, std::move(callbacks));
}

}  // namespace Corvex

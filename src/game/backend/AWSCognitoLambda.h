#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Clock.h"
#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "game/backend/CloudFrontRequest.h"
#include "game/backend/LambdaCallbacks.h"
#include "game/backend/Lambdas.h"
#include "game/backend/records/SyncRecords.h"

namespace Corvex {

enum class TournamentTypes;
struct HallOfFameEntry;
struct LeaderboardRanking;
struct PurchaseResult;
struct RankingUserProfile;

namespace AnalyticsDataDispatching {
class AnalyticsDataDispatcher;
}

namespace Clubs {
enum class ClubInformation;
enum class ClubInviteRequestAction;
enum class ClubMemberState;
enum class ClubWeeklyStatsUserType;
struct BasicClubProfile;
struct ClubChatMessage;
struct ClubData;
struct ClubDonationRequestResponse;
struct ClubGiftBox;
struct ClubInviteRequest;
struct PrivateClubProfile;
struct PublicClubProfile;
struct SearchFilter;
}  // namespace Clubs

// What to do if the same function is already running.
enum class LambdaInvocationType { RunInParallel, SubscribeToPending, IgnoreNewWhenRunning };
enum class RankingZones { Global, Local };
enum class RankingTypes { Players, Clubs };
enum class StoreTypes { None, AppleAppStore, GooglePlayStore, AmazonAppStore, Editor, Facebook };

// Calls the functions of the game's backend:
//
//     lambda->JoinClub(clubId, {.onResult = ShowClub, .onFailure = ShowError});
//
// The configuration must be requested first. Other calls wait until it has arrived, and fail after their timeout.
//
// A call fails at once if there is no network, or if the function is already running and doesn't allow a second call. Then
// onFailure is called immediately, and the call returns null. In all other cases, callbacks are called in a later frame.
// Failed calls aren't repeated.
class AWSCognitoLambda : public Engine::Component {
public:
    using Json = Engine::Json;
    using Request = std::shared_ptr<CloudFrontRequest>;
    using Texts = std::vector<std::string>;
    template <class T>
    using Callbacks = LambdaCallbacks<T>;
    template <class T>
    using List = std::vector<T>;

    static constexpr int progressVersion = 2;   // the format of the player's state that this version of the game writes

    // --- The player
    Request GetConfigurationAsync(bool isAtEndOfCurrentContent, bool isAdOriented, Callbacks<Json> callbacks);
    Request SyncUserAsync(const Json& userData, const List<LevelScore>& levelScores, bool forceOverride,
                          bool isThirdPartyLogin, Callbacks<SyncProgressResult> callbacks,
                          const Json& localProgressToBackup = nullptr);
    Request ThirdPartyLoginAsync(ThirdPartyLoginTypes thirdPartyType, const std::string& thirdPartyId,
                                 const std::string& thirdPartyToken, bool removeLinkedAccount,
                                 Callbacks<ThirdPartyLoginResult> callbacks);
    Request SendSNSTokenAsync(const std::string& token, Callbacks<void> callbacks);
    Request SetPredictionsAsync(const Json& predictions, Callbacks<void> callbacks);
    Request OnlineLoggerAsync(const Json& parameters, Callbacks<Json> callbacks);
    Request BuyWithVCAsync(const std::string& productId, const Json& additionalData, Callbacks<PurchaseResult> callbacks);

    // --- Gifts and friends
    Request GetInboxAsync(const Texts& excludedCodes, Callbacks<Json> callbacks);
    Request RedeemGiftCodesAsync(const Texts& giftCodes, Callbacks<void> callbacks);
    Request GetFriendsProgressAsync(const std::string& accessToken, Callbacks<Json> callbacks);
    Request SendHeartAsync(const Texts& userIds, const std::string& fromId, Callbacks<void> callbacks);
    Request AskFriendsAsync(const Texts& userIds, const std::string& fromId, Callbacks<void> callbacks);

    // --- Rankings
    Request GetRankingAsync(RankingZones zone, RankingTypes type, Callbacks<Json> callbacks);
    Request GetLevelRankingAsync(int absoluteLevelIndex, int count, Callbacks<List<RankingUserProfile>> callbacks);
    Request GetLeaderboardRankingAsync(TournamentTypes tournamentType, const std::string& leaderboardId, int limit,
                                       Callbacks<std::optional<LeaderboardRanking>> callbacks);
    Request GetHallOfFameAsync(Callbacks<List<HallOfFameEntry>> callbacks);

    // --- Clubs. The answers also tell whether clubs are under maintenance: see GetClubsMaintenance().
    Request GetPublicClubProfiles(const Texts& clubIds, Callbacks<List<Clubs::BasicClubProfile>> callbacks);
    Request GetPublicClubProfile(const std::string& clubId, Callbacks<Clubs::PublicClubProfile> callbacks);
    Request GetPrivateClubProfile(Clubs::ClubInformation projectedAttributes,
                                  Callbacks<std::optional<Clubs::PrivateClubProfile>> callbacks);
    Request SearchClubs(const Clubs::SearchFilter& searchFilter, Callbacks<List<Clubs::BasicClubProfile>> callbacks);
    Request FetchSuitableClubs(Callbacks<List<Clubs::BasicClubProfile>> callbacks);
    Request CreateClub(const Clubs::ClubData& clubData, Callbacks<Clubs::PrivateClubProfile> callbacks);
    Request UpdateClub(const Clubs::ClubData& clubData, Callbacks<Clubs::PrivateClubProfile> callbacks);
    Request JoinClub(const std::string& clubId, Callbacks<Clubs::PrivateClubProfile> callbacks);
    Request LeaveClub(Callbacks<void> callbacks);
    Request RequestInvite(const std::string& clubId, const std::string& message, bool isDefaultMessage,
                          Callbacks<Clubs::ClubInviteRequest> callbacks);
    Request HandleInviteRequest(const std::string& requestId, Clubs::ClubInviteRequestAction action,
                                Callbacks<void> callbacks);
    Request KickUser(const std::string& cognitoIdToKick, Callbacks<Clubs::PrivateClubProfile> callbacks);
    Request PromoteUser(const std::string& cognitoIdToPromote, Clubs::ClubMemberState newState,
                        Callbacks<Clubs::PrivateClubProfile> callbacks);
    Request RequestDonation(Callbacks<Clubs::ClubDonationRequestResponse> callbacks);
    Request HandleDonationRequest(const std::string& requestId, Callbacks<void> callbacks);
    Request HandleWeeklyContribution(const std::string& requestId, Clubs::ClubWeeklyStatsUserType userType,
                                     Callbacks<void> callbacks);
    Request PushChatMessage(const std::string& message, Callbacks<Clubs::ClubChatMessage> callbacks);
    Request FlagChatMessage(const std::string& messageId, Callbacks<void> callbacks);
    Request UpdateClubPinnedMessage(const std::string& message, Callbacks<void> callbacks);
    Request ClaimGiftBox(const std::string& giftBoxUUID, Callbacks<Clubs::ClubGiftBox> callbacks);

    // Returns true if the backend has answered since the game was started. Its first answer is the configuration.
    bool HasFinishedGetConfiguration() const { return hasFinishedGetConfiguration; }
    // Returns true if the backend has answered since the game was started or came back to the foreground.
    bool HasSeenServer() const { return hadSeenServerThisSession; }
    bool GetClubsMaintenance() const { return clubsMaintenance; }
    std::optional<std::int64_t> GetClubsMaintenanceUntil() const { return clubsMaintenanceUntil; }
    Engine::Event<> serverSeen, maintenanceChange;
    Engine::Event<> configurationNeeded;   // a call is waiting for the configuration

    const Lambdas& GetLambdas();
    static StoreTypes GetStoreType();

    // Every backend call goes through this function. The timeout is in seconds.
    virtual Request RunLambdaFunction(const std::string& functionPath, Json parameters,
                                      LambdaInvocationType invocationType, int timeout, Callbacks<Json> callbacks);

protected:
    void OnStart() override;
    void OnFocus(bool hasFocus) override;
    void OnQuit() override { isQuitting = true; }
    void OnDestroy() override;

private:
    struct PendingLambdaRequest {
        std::string functionPath;
        Json sharingKey;                        // calls with the same key share this request; null if none may share it
        Request request;
        std::vector<Callbacks<Json>> callers;   // the callbacks of all calls that share this request
        std::optional<std::string> errorForAnalytics = {};   // the error message if the call has failed
        Engine::UtcTime startedAt = Engine::Clock::GetUtc();
    };
    using Pending = std::shared_ptr<PendingLambdaRequest>;

    template <class T>
    Request Run(std::string Lambdas::*function, Json parameters, Callbacks<T> callbacks,
                LambdaInvocationType invocationType = LambdaInvocationType::RunInParallel, int timeout = 10);
    template <class T>
    Request RunClubs(std::string Lambdas::*function, Json parameters, Callbacks<T> callbacks,
                     LambdaInvocationType invocationType = LambdaInvocationType::RunInParallel);

    Pending FindRequestToShare(const std::string& functionPath, const Json& sharingKey) const;
    void FailWithoutNetwork(const std::string& functionPath, const std::string& guid, const Callbacks<Json>& callbacks);
    void AddCommonFields(Json& parameters, const std::string& guid) const;
    Request Send(const std::string& functionPath, const Json& sharingKey, const Json& parameters, const std::string& guid,
                 int timeout, Callbacks<Json> callbacks);
    Engine::Routine SendWhenConfigured(Pending pending, int timeout);
    void OnReply(const Pending& pending, const std::string& text);
    std::shared_ptr<const Json> ReadConfiguration(const std::string& text);
    void OnResult(const Pending& pending, const Json& result, const std::string& text);
    static void CorrectClock(const PendingLambdaRequest& answered);
    void OnNoValidAnswer(const Pending& pending, const CloudFrontException& exception);
    void EndWithError(const Pending& pending, const ComposedErrorCode& failure);
    static void SetBackendReached(bool isReached);
    void End(const Pending& pending, const std::function<void(const Callbacks<Json>& caller)>& notify);

    void OnClubsApiError(const Json& error);
    void SetClubsMaintenance(bool isOn);
    AnalyticsDataDispatching::AnalyticsDataDispatcher& GetAnalytics() const;

    std::optional<Lambdas> lambdas;
    std::map<std::string, std::vector<Pending>> runningRequests;   // by path
    std::string configurationText;   // the text of `configuration`; if the next answer is equal, it isn't parsed
    std::shared_ptr<const Json> configuration;
    bool hasFinishedGetConfiguration = false;
    bool hadSeenServerThisSession = false;
    bool clubsMaintenance = false;
    std::optional<std::int64_t> clubsMaintenanceUntil;
    bool isQuitting = false;
};

}  // namespace Corvex

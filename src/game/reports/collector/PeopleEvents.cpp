#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/LevelFeatureRecords.h"
#include "game/analytics/records/ServiceRecords.h"
#include "game/analytics/records/SocialRecords.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/logins/FBHandler.h"
#include "game/reports/collector/CollectorEvents.h"
#include "game/reports/collector/SdkCallbacks.h"
#include "sdk/analytics/events/Crm.h"
#include "sdk/analytics/events/Pvp.h"
#include "sdk/analytics/events/Social.h"

namespace Corvex::AnalyticsDataDispatching {
namespace {

using namespace vn::analytics::event;
template <class Record>
using Args = AnalyticsEventArgs<Record>;

// --- Hearts and gifts

// Reports a message that was sent to a friend, or has arrived in the player's inbox.
void SendMessage(Inbox event, const PlayerSnapshots& player) {
    Entries(event).LocalTime(player);
    Send(event);
}

// Reports that the player has sent a life to a friend.
void OnSendHeart(const Args<AnalyticsGiftingData>& e) {
    const std::string friendId = e.eventData->GetFriendFBId().value_or("");
    if (friendId.empty()) return;
    SendMessage({.source = Source::Client,
                 .sendOrReceive = SendReceive::Send,
                 .receiverId = Identifier{IdType::FacebookId, friendId},
                 .messageSubject = "Heart",
                 .messageDetails = "Heart"},
                e.player);
}
void OnReceivedHeart(const Args<AnalyticsGiftingData>& e) {
    SendMessage({.source = Source::Server, .sendOrReceive = SendReceive::Receive, .messageSubject = "Heart",
                 .messageDetails = "Heart"}, e.player);
}
void OnGiftReceived(const Args<AnalyticsGiftingData>& e) {
    SendMessage({.source = Source::Server, .sendOrReceive = SendReceive::Receive, .messageSubject = e.eventData->GetType(),
                 .messageDetails = e.eventData->GetProductId()}, e.player);
}

// --- Logins

Identifier GetMyFacebookId() {
    const std::string id = DataFramework::Get<FBHandler>()->GetUserId();
    return {IdType::FacebookId, id.empty() ? "Unknown" : id};
}

// Called when the player has logged in on Facebook, or when this has failed. Reports to the publisher's server which account on
// Facebook belongs to which account of the game.
void SendConnection(ConnectChange change, const PlayerSnapshots& player) {
    const std::string accountId = GetLinkedId();
    if (accountId.empty()) return;   // the game doesn't know the player's account yet, so there is nothing to connect
    SocialConnect event{.changeType = change, .network = SocialNetwork::Facebook, .networkId = GetMyFacebookId()};
    Entries(event).Text("CognitoId", accountId).LocalTime(player);
    Send(event);
}

void OnThirdPartyLoginFailed(const Args<AnalyticsLoginData>& e) {
    if (e.eventData->GetThirdPartyLoginType() == "Facebook") SendConnection(ConnectChange::FailedToConnect, e.player);
}
void OnThirdPartyLoginCancelled(const Args<AnalyticsLoginData>& e) {
    if (e.eventData->GetThirdPartyLoginType() == "Facebook") SendConnection(ConnectChange::Disconnect, e.player);
}
void OnFacebookIdSet(const AnalyticsEventArgs<>& e) { SendConnection(ConnectChange::Connect, e.player); }

// --- Tournaments

// Reports an event about a tournament. `event` has what is special about it, and this adds the rest.
template <class Event>
void SendTournament(Event event, const Args<AnalyticsTournamentData>& e) {
    const AnalyticsTournamentData& data = *e.eventData;
    event.pvpUserId = GetLinkedId();   // the id of the player's account, the same for all of their logins
    event.eventId = data.GetId().value_or("");
    event.groupId = data.GetLeague().value_or("");   // players only compete with others in the same league
    Entries(event).Text("type", data.GetType()).LocalTime(e.player).IfPresent("leaderboardId", data.GetLeaderboardId());
    Send(event);
}

void OnTournamentStartedSeen(const Args<AnalyticsTournamentData>& e) { SendTournament(PvpJoinGroup(), e); }
void OnTournamentEndedSeen(const Args<AnalyticsTournamentData>& e) {
    SendTournament(
        PvpFinalResult{.score = e.eventData->GetScore().value_or(0), .position = e.eventData->GetOwnRank().value_or(-1)}, e);
}

}  // namespace

// Chooses which events about friends, gifts, logins and tournaments are reported to the publisher's server. `sink` is the service
// that sends the reports.
void SubscribePeople(AnalyticsDataDispatcher& analytics, AnalyticsDataDispatcherBase* sink) {
    analytics.onHeartSent.Add<&OnSendHeart>(sink);
    analytics.onHeartReceived.Add<&OnReceivedHeart>(sink);
    analytics.onGiftReceived.Add<&OnGiftReceived>(sink);
    analytics.onThirdPartyLoginFailed.Add<&OnThirdPartyLoginFailed>(sink);
    analytics.onThirdPartyLoginCancelled.Add<&OnThirdPartyLoginCancelled>(sink);
    analytics.onFacebookIdSet.Add<&OnFacebookIdSet>(sink);
    analytics.onTournamentStartedSeen.Add<&OnTournamentStartedSeen>(sink);
    analytics.onTournamentEndedSeen.Add<&OnTournamentEndedSeen>(sink);
}

}  // namespace Corvex::AnalyticsDataDispatching

#include "game/accounts/inbox/UnclaimedRequest.h"

#include "engine/core/JsonRecord.h"
#include "engine/text/Text.h"
#include "game/accounts/inbox/InboxHelper.h"
#include "game/accounts/inbox/InterfaceMessageItem.h"
#include "game/accounts/inbox/PopupInbox.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/analytics/records/SocialRecords.h"
#include "game/audio/AudioController.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/ComposedErrorCode.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/logins/FBHandler.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/state/ports/ITournaments.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/tournaments/popups/PopupEOCEnd.h"

namespace Corvex {

using AnalyticsDataDispatching::AnalyticsDataDispatcher;
using AnalyticsDataDispatching::AnalyticsGiftingData;
using AnalyticsDataDispatching::AnalyticsItemReceivedData;
using AnalyticsDataDispatching::ItemAction;
using AnalyticsDataDispatching::ItemReceivedReason;
using AnalyticsDataDispatching::ItemReceivedReasonGroup;
using Popup::PopupManager;
using vn::analytics::event::Identifier;
using vn::analytics::event::IdType;
using Zuzivaz::PopupInbox;

namespace {

// Reads an entry of the inbox. `T` is the subclass for its type.
template <class T>
std::shared_ptr<UnclaimedRequest> ReadAs(const Engine::Json& element) {
    const auto request = std::make_shared<T>();
    Engine::ReadJson(element, *request);
    return request;
}

// Returns the look of a tournament's gift box. The four best gifts have their own looks, and all others share one.
GiftType GetTournamentGift(int giftRank) {
    constexpr GiftType bestGifts[] = {GiftType::Tournament1, GiftType::Tournament2, GiftType::Tournament3, GiftType::Tournament4};
    return giftRank >= 0 && giftRank < std::ssize(bestGifts) ? bestGifts[giftRank] : GiftType::Tournament5;
}

}  // namespace

// Reads an entry of the inbox from the server's response, such as a gift, a message or a friend's request.
std::shared_ptr<UnclaimedRequest> UnclaimedRequest::Read(const Engine::Json& element) {
    const auto type = element.is_object() ? Engine::FromJson<Type>(element.value("type", Engine::Json())) : Type::None;
    switch (type) {
        case Type::None: return nullptr;
        case Type::FacebookConnect: return ReadAs<FacebookConnectRequest>(element);
        case Type::Support: return ReadAs<SupportRequest>(element);
        case Type::Tournament: return ReadAs<TournamentRequest>(element);
        case Type::Donation: return ReadAs<DonationRequest>(element);
        case Type::WeeklyStat: return ReadAs<WeeklyStatRequest>(element);
        case Type::ClubMessage: return ReadAs<ClubInboxMessage>(element);
        case Type::AppleSignIn: return ReadAs<UnclaimedRequest>(element);
        case Type::FacebookHeartRequest: return ReadAs<Corvex::FacebookHeartRequest>(element);
    }
    return nullptr;
}

// --- Rows

std::string UnclaimedRequest::GetDescription() const {
    return Translate(descriptionLocTag.empty() ? "pu_request_description" : descriptionLocTag);
}
std::string UnclaimedRequest::GetButtonText() const {
    return Translate(buttonLocTag.empty() ? "pu_request_button" : buttonLocTag);
}

// Returns the action of the button in this request's row. Does nothing if the inbox has been destroyed.
std::function<void()> UnclaimedRequest::MakeClaimAction(PopupInbox& inboxPopup, OnClaimEventHandler onClaimed) {
    return [self = shared_from_this(), popup = Engine::Handle(&inboxPopup), onClaimed = std::move(onClaimed)] {
        if (popup) self->ClaimRequest(*popup, onClaimed);
    };
}

GiftType UnclaimedRequest::GetGift() const {
    return giftId.empty() ? GiftType::Tournament5 : Engine::FromName<GiftType>(giftId).value_or(GiftType::None);
}

// Shows this gift in its row of the inbox.
void UnclaimedRequest::UpdateView(PopupInbox& inboxPopup, InterfaceMessageItem& item, OnClaimEventHandler onClaimed) {
    interfaceItem = &item;
    item.UpdateInformationForGift({.messageText = GetDescription(),
                                   .buttonText = GetButtonText(),
                                   .onClick = MakeClaimAction(inboxPopup, std::move(onClaimed)),
                                   .gift = GetGift()});
}

// Shows the player's prize from a tournament in its row of the inbox. The row has a gift box, the player's rank, and a button that
// claims the prize.
void TournamentRequest::UpdateView(PopupInbox& inboxPopup, InterfaceMessageItem& item, OnClaimEventHandler onClaimed) {
    interfaceItem = &item;
    std::string message = GetDescription();
    std::optional<int> snowGlobeRank;   // stays empty if the row has no snow globe
    const bool isRanked = tournamentRank != -1;   // false if the server hasn't sent a rank
    if (isRanked) {
        giftId = Engine::ToName(GetTournamentGift(tournamentGiftRank));   // GetGift() reads from it how the gift box looks
        message = Extension::StringExtensions::FormatWith(message, tournamentRank + 1);   // 0 is the best rank here, 1 for players
        // The snow globe is the symbol of the tournament of first wins. Its look depends on the rank.
        if (tournamentType == TournamentTypes::UserFirstWins) snowGlobeRank = tournamentRank;
    }
    item.UpdateInformationForGift({.messageText = message,
                                   .buttonText = GetButtonText(),
                                   .onClick = MakeClaimAction(inboxPopup, std::move(onClaimed)),
                                   .gift = GetGift(),
                                   .snowGlobeRank = snowGlobeRank});
}

// Shows a message about the player's club in its row of the inbox. The row only says that there is a message. Its button opens the
// message, see ClaimRequest().
void ClubInboxMessage::UpdateView(PopupInbox& inboxPopup, InterfaceMessageItem& item, OnClaimEventHandler onClaimed) {
    interfaceItem = &item;
    item.UpdateInformationForGift({.messageText = GetDescription(),
                                   .buttonText = GetButtonText(),
                                   .onClick = MakeClaimAction(inboxPopup, std::move(onClaimed))});
}

// Shows in a row of the inbox that a friend has sent a life, or asks for one. At first, the text doesn't contain the friend's name,
// because Facebook may return it late or never.
void FacebookHeartRequest::UpdateView(PopupInbox& inboxPopup, InterfaceMessageItem& item, OnClaimEventHandler onClaimed) {
    interfaceItem = &item;
    const bool isGift = requestType == RequestType::Receive;   // otherwise, the friend asks for a life
    item.UpdateInformationForFacebook(Translate(isGift ? "fb_accept_unknown" : "fb_send_unknown"),
                                      Translate(isGift ? "fb_accept_button" : "fb_send_button"),
                                      MakeClaimAction(inboxPopup, std::move(onClaimed)), requesterFacebookId);

    const auto onName = [isGift, row = Engine::Handle(&item)](const std::string& firstName) {
        const std::string name = Engine::Text::Escape(firstName);
        if (row) row->SetMessage(Translate(isGift ? "fb_accept_description" : "fb_send_description", name));
    };
    const auto onError = [=, this, self = shared_from_this(), popup = Engine::Handle(&inboxPopup)](const std::string& error) {
        if (isGift) return;   // the player can still claim a life from an unknown user
        const bool isUnknownUser = error.find("404") != error.npos;   // Facebook's library reports errors only as a text
        if (!popup || !isUnknownUser) return;
        popup->RemoveRequest(redeemCode);
        Engine::Log::Warning("Request of unknown user {} deleted.", requesterFacebookId);
    };
    DataFramework::Get<FBHandler>()->GetFirstName(requesterFacebookId, onName, onError);
}

bool FacebookHeartRequest::IsValid() const { return FacebookCache::IsId(requesterFacebookId); }
bool FacebookHeartRequest::IsListed() const { return requestType == RequestType::Receive || FBHandler::IsLoggedIn(); }

// --- Claiming

// Called when the player taps the button of a gift in the inbox.
void UnclaimedRequest::ClaimRequest(PopupInbox& inboxPopup, OnClaimEventHandler onClaimed) {
    RemoveAndGrant(inboxPopup, onClaimed);
}

// Called when the player has dealt with this entry of the inbox, for example when they have claimed a gift. Removes the entry, and
// grants its goods, if it has any. `onClaimed` shows them to the player. If the gift can't be claimed any more, the player sees an
// error message instead.
void UnclaimedRequest::RemoveAndGrant(PopupInbox& inboxPopup, const OnClaimEventHandler& onClaimed) {
    std::optional<Bundle> grantedGoods;
    const bool isClaimed = DataFramework::Get<InboxHelper>()->TryClaimRequest(*this, grantedGoods);
    if (isClaimed) {
        if (onClaimed) onClaimed(*this, grantedGoods ? &*grantedGoods : nullptr);
    } else {
        inboxPopup.RemoveRequest(redeemCode);
        PopupManager::GetInstance().ShowErrorPopup(Zuzivaz::ErrorType::Unknown);
    }
}

bool UnclaimedRequest::RefuseIfHeartsFull() {
    if (!GetPlayer().GetConsumables().HasMaxHearts()) return false;
    PopupManager::GetInstance().ShowToast(Translate("pu_error_heartsFull"));
    return true;
}

// Called when the player claims a life that a member of their club has given them. Players can only have a certain number of lives.
// If they have all of them, they see a message, and the gift stays in the inbox for later.
void DonationRequest::ClaimRequest(PopupInbox& inboxPopup, OnClaimEventHandler onClaimed) {
    const bool isRefused = RefuseIfHeartsFull();
    if (isRefused) return;
    RemoveAndGrant(inboxPopup, onClaimed);
}

// Opens a message about the player's club, and removes it from the inbox. Messages contain no goods, so nothing is granted.
void ClubInboxMessage::ClaimRequest(PopupInbox& inboxPopup, OnClaimEventHandler onClaimed) {
    RemoveAndGrant(inboxPopup, [=, this](const UnclaimedRequest& request, const Bundle* goods) {
        Zuzivaz::ShowNotice(Translate(messageLocTag, Engine::Text::Escape(clubName)));
        if (onClaimed) onClaimed(request, goods);
    });
}

// Called when the player taps the button of a friend's request in the inbox. The friend has either sent a life, or asks for one.
void FacebookHeartRequest::ClaimRequest(PopupInbox& inboxPopup, OnClaimEventHandler onClaimed) {
    interfaceItem->SetClaimable(false);   // so that a second tap does nothing
    if (requestType == RequestType::Ask) return SendLife(inboxPopup, onClaimed);
    const bool isRefused = RefuseIfHeartsFull();
    if (isRefused) return;   // the button stays disabled until the player opens the inbox again
    DataFramework::Get<AnalyticsDataDispatcher>()->FireHeartReceived(AnalyticsGiftingData().SetFriendFBId(requesterFacebookId));
    RemoveAndGrant(inboxPopup, onClaimed);
}

// Sends a life to a friend who has asked for one. Their request stays in the inbox until the server has confirmed it, so that the
// player can try again after an error.
void FacebookHeartRequest::SendLife(PopupInbox& inboxPopup, const OnClaimEventHandler& onClaimed) {
    // In spite of its name, "HeartAsked" tells analytics that the player has sent a life.
    DataFramework::Get<AnalyticsDataDispatcher>()->FireHeartAsked(AnalyticsGiftingData().SetFriendFBId(requesterFacebookId));
    AudioController::GetInstance().PlayAudio(SoundEffectType::SendHeart);
    const auto onFailure = [this, self = shared_from_this()](const ComposedErrorCode& error) {
        if (interfaceItem) interfaceItem->SetClaimable(true);
        PopupManager::GetInstance().ShowOutsideLevels([error] { PopupManager::GetInstance().ShowServerUnreachable(error); });
    };
    const auto onResult = [=, this, self = shared_from_this(), popup = Engine::Handle(&inboxPopup)] {
        // The friend has their life now, so their request leaves the player's inbox. It has no goods that could be granted.
        if (popup) return RemoveAndGrant(*popup, onClaimed);
        std::optional<Bundle> unusedGoods;   // stays empty
        DataFramework::Get<InboxHelper>()->TryClaimRequest(*this, unusedGoods);
    };
    DataFramework::Get<AWSCognitoLambda>()->SendHeartAsync(
        {requesterFacebookId}, DataFramework::Get<FBHandler>()->GetMe().facebookId,
        {.onResult = onResult, .onFailure = onFailure});
}

// --- Analytics and tournament results

void SupportRequest::FillRecord(AnalyticsItemReceivedData& record) const {
    record.SetReason(ItemReceivedReason::SupportRequest).SetSenderId(Identifier{IdType::BackendId, triggeredBy});
}

// Adds details about the tournament to the analytics event for its prize. There are more for the tournament of the Lantern Festival
// (EOC), which players reach after the last city.
void TournamentRequest::FillRecord(AnalyticsItemReceivedData& record) const {
    record.SetReason(ItemReceivedReason::TournamentReward)
        .SetTournamentType(static_cast<int>(tournamentType))
        .SetTournamentId(tournamentId)
        .SetTournamentRank(tournamentRank);
    if (tournamentType != TournamentTypes::UserEOC) return;
    EOCWorldSetting& festival = GetPlayer().GetProgress().GetEOCWorld();
    record.SetEOCTournamentWonLevel(festival.GetEOCWonLevels().GetValue())
        .SetEOCNumberOfTournamentPlayed(festival.CountTournamentsSinceLastCity());
}

void TournamentRequest::HandleEOCTournamentRequest() const {
    if (tournamentType != TournamentTypes::UserEOC) return;
    PopupManager::GetInstance().EnqueueUiBlockingCommands(
        ShowEOCEnd(std::static_pointer_cast<const TournamentRequest>(shared_from_this())));
}

// After the last city, players take part in tournaments of the Lantern Festival (EOC). When one has ended, this command grants the
// player's prize, and shows who has won.
CommandLibrary::CommandEnumerator TournamentRequest::ShowEOCEnd(std::shared_ptr<const TournamentRequest> request) {
    Zuzivaz::PopupEOCEndData data;
    // Grants the prize, and stores its goods in `data.bundle`, so that the popup can show them.
    const bool isClaimed = DataFramework::Get<InboxHelper>()->TryClaimRequest(*request, data.bundle);
    if (!isClaimed) co_return;   // the player has already seen this result, or has changed their account
    const auto& otherWinner = request->hallOfFameEntry.profile;
    const bool hasPlayerWon = !otherWinner;
    if (hasPlayerWon) {
        data.winner = DataFramework::Get<ITournaments>()->GetMyRankingEntry();
        data.winner.score = request->tournamentScore;   // this entry is for all tournaments, so it has no score yet
    } else {
        data.winner = *otherWinner;
    }
    data.rank = request->tournamentRank;
    data.score = request->tournamentScore;
    data.onClose = [] { DataFramework::Get<InboxHelper>()->FetchNewRequests(); };   // fetches requests that have arrived meanwhile
    co_yield PopupManager::GetInstance().ShowWhenFree<Zuzivaz::PopupEOCEnd>(data);
}

void DonationRequest::FillRecord(AnalyticsItemReceivedData& record) const {
    record.SetAction(ItemAction::SocialGift);
    record.SetReason(ItemReceivedReason::DonationRequestReceive);
}

void WeeklyStatRequest::FillRecord(AnalyticsItemReceivedData& record) const {
    record.SetAction(ItemAction::SocialGift);
    record.SetReason(ItemReceivedReason::WeeklyStatReceive);
}

// When the player claims a life from a friend, this tells analytics which friend has sent it.
void FacebookHeartRequest::FillRecord(AnalyticsItemReceivedData& record) const {
    if (requestType != RequestType::Receive) return;
    record.SetAction(ItemAction::SocialGift);
    record.SetReason(ItemReceivedReason::FBHeartClaimed)
        .SetReasonGroup(ItemReceivedReasonGroup::FacebookGifting)
        .SetSenderId(Identifier{IdType::FacebookId, requesterFacebookId});
}

}  // namespace Corvex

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

template <class T>
std::shared_ptr<UnclaimedRequest> ReadAs(const Engine::Json& element) {
    const auto request = std::make_shared<T>();
    Engine::ReadJson(element, *request);
    return request;
}

GiftType GetTournamentGift(int giftRank) {
    constexpr GiftType best[] = {GiftType::Tournament1, GiftType::Tournament2, GiftType::Tournament3, GiftType::Tournament4};
    return giftRank >= 0 && giftRank < std::ssize(best) ? best[giftRank] : GiftType::Tournament5;
}

}  // namespace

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

std::function<void()> UnclaimedRequest::MakeClaim(PopupInbox& inboxPopup, OnClaimEventHandler afterAction) {
    return [self = shared_from_this(), popup = Engine::Handle(&inboxPopup), afterAction = std::move(afterAction)] {
        if (popup) self->ClaimRequest(*popup, afterAction);
    };
}

GiftType UnclaimedRequest::GetGift() const {
    return giftId.empty() ? GiftType::Tournament5 : Engine::FromName<GiftType>(giftId).value_or(GiftType::None);
}

void UnclaimedRequest::UpdateView(PopupInbox& inboxPopup, InterfaceMessageItem& item, OnClaimEventHandler afterAction) {
    interfaceItem = &item;
    item.UpdateInformationForGift({.messageText = GetDescription(),
                                   .buttonText = GetButtonText(),
                                   .onClick = MakeClaim(inboxPopup, std::move(afterAction)),
                                   .gift = GetGift()});
}

void TournamentRequest::UpdateView(PopupInbox& inboxPopup, InterfaceMessageItem& item, OnClaimEventHandler afterAction) {
    interfaceItem = &item;
    const bool isRanked = tournamentRank != -1;
    if (isRanked) giftId = Engine::ToName(GetTournamentGift(tournamentGiftRank));
    const bool hasGlobe = isRanked && tournamentType == TournamentTypes::UserFirstWins;
    item.UpdateInformationForGift(
        {.messageText = isRanked ? Extension::StringExtensions::FormatWith(GetDescription(), tournamentRank + 1) : GetDescription(),
         .buttonText = GetButtonText(),
         .onClick = MakeClaim(inboxPopup, std::move(afterAction)),
         .gift = GetGift(),
         .snowGlobeLevel = hasGlobe ? std::optional(tournamentRank) : std::nullopt});
}

void ClubInboxMessage::UpdateView(PopupInbox& inboxPopup, InterfaceMessageItem& item, OnClaimEventHandler afterAction) {
    interfaceItem = &item;
    item.UpdateInformationForGift({.messageText = GetDescription(),
                                   .buttonText = GetButtonText(),
                                   .onClick = MakeClaim(inboxPopup, std::move(afterAction))});
}

// At first, the text doesn't contain the friend's name, because Facebook may return it late or never.
void FacebookHeartRequest::UpdateView(PopupInbox& inboxPopup, InterfaceMessageItem& item, OnClaimEventHandler afterAction) {
    interfaceItem = &item;
    const bool isGift = requestType == RequestType::Receive;
    item.UpdateInformationForFacebook(Translate(isGift ? "fb_accept_unknown" : "fb_send_unknown"),
                                      Translate(isGift ? "fb_accept_button" : "fb_send_button"),
                                      MakeClaim(inboxPopup, std::move(afterAction)), requesterFacebookId);
    item.SetClaimable(!isBeingSent);

    const auto onName = [isGift, row = Engine::Handle(&item)](const std::string& firstName) {
        const std::string name = Engine::Text::Escape(firstName);
        if (row) row->SetMessage(Translate(isGift ? "fb_accept_description" : "fb_send_description", name));
    };
    const auto onError = [=, this, self = shared_from_this(), popup = Engine::Handle(&inboxPopup)](const std::string& error) {
        if (isGift || !popup || error.find("404") == error.npos) return;   // lives from unknown users can still be claimed
        popup->DestroyRequestButton(redeemCode);
        Engine::Log::Warning("Request of unknown user {} deleted.", requesterFacebookId);
    };
    DataFramework::Get<FBHandler>()->GetFirstName(requesterFacebookId, onName, onError);
}

bool FacebookHeartRequest::IsValid() const { return FacebookCache::IsId(requesterFacebookId); }
bool FacebookHeartRequest::IsListed() const { return requestType == RequestType::Receive || FBHandler::IsLoggedIn(); }

// --- Claiming

void UnclaimedRequest::ClaimRequest(PopupInbox& inboxPopup, OnClaimEventHandler afterAction) {
    ClaimInternally(inboxPopup, afterAction);
}

void UnclaimedRequest::ClaimInternally(PopupInbox& inboxPopup, const OnClaimEventHandler& afterAction) {
    std::optional<Bundle> granted;
    if (DataFramework::Get<InboxHelper>()->TryClaimRequest(*this, granted)) {
        if (afterAction) afterAction(*this, granted ? &*granted : nullptr);
    } else {
        inboxPopup.DestroyRequestButton(redeemCode);
        PopupManager::GetInstance().ShowErrorPU(Zuzivaz::ErrorType::Unknown);
    }
}

bool UnclaimedRequest::RefuseIfHeartsFull() {
    if (!GetPlayer().GetConsumables().HasMaxHearts()) return false;
    PopupManager::GetInstance().ShowToast(Translate("pu_error_heartsFull"));
    return true;
}

void DonationRequest::ClaimRequest(PopupInbox& inboxPopup, OnClaimEventHandler afterAction) {
    if (!RefuseIfHeartsFull()) ClaimInternally(inboxPopup, afterAction);
}

void ClubInboxMessage::ClaimRequest(PopupInbox& inboxPopup, OnClaimEventHandler afterAction) {
    ClaimInternally(inboxPopup, [=, this](const UnclaimedRequest& request, const Bundle* goods) {
        Zuzivaz::ShowNotice(Translate(messageLocTag, Engine::Text::Escape(clubName)));
        if (afterAction) afterAction(request, goods);
    });
}

void FacebookHeartRequest::ClaimRequest(PopupInbox& inboxPopup, OnClaimEventHandler afterAction) {
    interfaceItem->SetClaimable(false);
    const auto analytics = DataFramework::Get<AnalyticsDataDispatcher>();
    if (requestType == RequestType::Receive) {
        if (RefuseIfHeartsFull()) return;
        analytics->FireHeartReceived(AnalyticsGiftingData().SetFriendFBId(requesterFacebookId));
        return ClaimInternally(inboxPopup, afterAction);
    }
    analytics->FireHeartAsked(AnalyticsGiftingData().SetFriendFBId(requesterFacebookId));
    AudioController::GetInstance().PlayAudio(SoundEffectType::SendHeart);
    isBeingSent = true;
    const auto fail = [this, self = shared_from_this()](const ComposedErrorCode& error) {
        isBeingSent = false;
        if (interfaceItem) interfaceItem->SetClaimable(true);
        PopupManager::GetInstance().ShowServerUnreachablePU(error);
    };
    const auto onResult = [=, this, self = shared_from_this(), popup = Engine::Handle(&inboxPopup)] {
        if (popup) return ClaimInternally(*popup, afterAction);
        std::optional<Bundle> granted;
        DataFramework::Get<InboxHelper>()->TryClaimRequest(*this, granted);
    };
    DataFramework::Get<AWSCognitoLambda>()->SendHeartAsync(
        {requesterFacebookId}, DataFramework::Get<FBHandler>()->GetMe().facebookId,
        {.onResult = onResult, .onFailure = fail});
}

// --- Analytics and tournament results

void SupportRequest::FillRecord(AnalyticsItemReceivedData& record) const {
    record.SetReason(ItemReceivedReason::SupportRequest).SetSenderId(Identifier{IdType::BackendId, triggeredBy});
}

void TournamentRequest::FillRecord(AnalyticsItemReceivedData& record) const {
    record.SetReason(ItemReceivedReason::TournamentReward)
        .SetTournamentType(static_cast<int>(tournamentType))
        .SetTournamentId(tournamentId)
        .SetTournamentRank(tournamentRank);
    if (tournamentType != TournamentTypes::UserEOC) return;
    EOCWorldSetting& world = GetPlayer().GetProgress().GetEOCWorld();
    record.SetEOCTournamentWonLevel(world.GetEOCWonLevels().GetValue())
        .SetEOCNumberOfTournamentPlayed(world.GetNumberOfTournamentPlayed());
}

void TournamentRequest::HandleEOCTournamentRequest() const {
    if (tournamentType != TournamentTypes::UserEOC) return;
    PopupManager::GetInstance().EnqueueUiBlockingCommands(
        ShowEOCEnd(std::static_pointer_cast<const TournamentRequest>(shared_from_this())));
}

CommandLibrary::CommandEnumerator TournamentRequest::ShowEOCEnd(std::shared_ptr<const TournamentRequest> request) {
    Zuzivaz::PopupEOCEndData data;
    if (!DataFramework::Get<InboxHelper>()->TryClaimRequest(*request, data.bundle)) co_return;
    const auto& champion = request->hallOfFameEntry.profile;
    data.winner = champion.value_or(DataFramework::Get<ITournaments>()->GetMyRankingEntry());
    if (!champion) data.winner.score = request->tournamentScore;
    data.rank = request->tournamentRank;
    data.score = request->tournamentScore;
    data.onClose = [] { DataFramework::Get<InboxHelper>()->FetchAllRequest(); };   // fetches requests that have arrived meanwhile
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

void FacebookHeartRequest::FillRecord(AnalyticsItemReceivedData& record) const {
    if (requestType != RequestType::Receive) return;
    record.SetAction(ItemAction::SocialGift);
    record.SetReason(ItemReceivedReason::FBHeartClaimed)
        .SetReasonGroup(ItemReceivedReasonGroup::FacebookGifting)
        .SetSenderId(Identifier{IdType::FacebookId, requesterFacebookId});
}

}  // namespace Corvex

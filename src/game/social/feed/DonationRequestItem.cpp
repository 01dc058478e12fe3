#include "game/social/feed/DonationRequestItem.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/analytics/records/SocialRecords.h"
#include "game/audio/AudioController.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/ComposedErrorCode.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/social/ClubPage.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex::Zuzivaz {

using namespace AnalyticsDataDispatching;
using Clubs::ClubDonationRequest;

REGISTER_COMPONENT(DonationRequestItem)

namespace {

// Distances from the edges of the feed. The distance of the text depends on what is beside it.
constexpr float distanceFromEdge = 14, besidePicture = 140, besideButton = 244, besideNothing = 32;

bool HasHelped(const ClubDonationRequest& request) {
    return std::ranges::any_of(request.contributions, IsMe);
}

bool CanHelp(const ClubDonationRequest& request) {
    const bool isOpen = !request.expired && std::ssize(request.contributions) < request.maxContributions;
    return isOpen && !HasHelped(request);
}

// Reports that the player has sent a life. `wasNeeded` is false if other members had already sent enough.
void ReportHelp(const ClubDonationRequest& request, bool wasNeeded) {
    AnalyticsDonationRequestData data;
    data.SetClubId(GetPlayer().GetSettings().GetClubSettings().GetClubId());
    data.SetTargetUserId(request.cognitoId);
    data.SetSuccessful(wasNeeded);
    DataFramework::Get<AnalyticsDataDispatcher>()->FireDonationSent(data);
}

}  // namespace

void DonationRequestItem::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, donationRequestSprite, myDonationRequestSprite, background, donationBar, textArea, nameText, objectInfoText,
                donationText, helpButton, playerImage);
}

void DonationRequestItem::OnCreate() {
    helpButton->SetYieldListener([this] { return OnHelpButtonPressed(); }, /*unlockAfterAction=*/false);
}

// Members of a club can ask each other for lives. Shows such a request in the club's chat, with the picture and the name of the
// member. Other members see a button that sends them a life.
void DonationRequestItem::Show(ClubDonationRequest& request) {
    const bool isMine = IsMe(request.cognitoId);   // the player has asked for lives themselves
    const ClubSettings& clubs = GetPlayer().GetSettings().GetClubSettings();
    background->SetSprite(isMine ? myDonationRequestSprite : donationRequestSprite);
    nameText->SetPlainText(clubs.GetUserName(request.cognitoId, /*fallbackName=*/""));
    objectInfoText->SetText(Translate(isMine ? "donationrequest_item_your" : "donationrequest_item_other"));
    helpButton->GetObject().SetActive(!isMine);
    playerImage->SetProfile(request.cognitoId, clubs.GetClubProfile().get());

    // The player's own request has its picture on the right. All others have it on the left, and the button on the right.
    PlaceOnSide(playerImage->GetTransform(), /*isRight=*/isMine, distanceFromEdge);
    const float leftMargin = isMine ? besideNothing : besidePicture;
    const float rightMargin = isMine ? besidePicture : besideButton;
    textArea->SetOffsets({leftMargin, 0}, {-rightMargin, 0});
    ShowProgress(request);
}

void DonationRequestItem::ShowProgress(const ClubDonationRequest& request) {
    const auto count = std::ssize(request.contributions);
    donationText->SetText(request.expired ? Translate("club_chat_donationExpired")
                                          : fmt::format("{}/{}", count, request.maxContributions));
    donationBar->SetFillAmount(request.maxContributions > 0 ? static_cast<float>(count) / request.maxContributions : 0);
    helpButton->SetLock(!CanHelp(request));
}

// Called when the player has helped a member who asked for lives. Adds this to the game's copy of the club's data, which the chat
// shows. It would otherwise only contain the player's help when the server sends the club again.
void DonationRequestItem::AddMyContribution(const std::string& requestId) {
    GetPlayer().GetSettings().GetClubSettings().ChangeClub([&](Clubs::PrivateClubProfile& club) {
        const auto request = std::ranges::find(club.donationRequests, requestId, &ClubDonationRequest::requestId);
        if (request == club.donationRequests.end()) return;
        const bool isComplete = std::ssize(request->contributions) >= request->maxContributions;   // others may have been quicker
        if (!isComplete) request->contributions.push_back(GetConfiguration().myLinkedCognitoId);
    });
}

// Called when the player wants to send a life to a club member. If they play a level meanwhile, the chat is created again, with a
// new button for the same member. It mustn't send a second life. So this function waits until all earlier attempts have ended, and
// sets `hasHelped` if one of them has succeeded.
Engine::Routine DonationRequestItem::WaitForEarlierAttempts(std::string requestId, bool& hasHelped) {
    // This is a loop, because several buttons can wait for the same attempt. If it fails, the first of them makes another attempt,
    // for which the others have to wait, too.
    while (!hasHelped && donationRequestsInHandling.contains(requestId)) {
        const auto result = donationRequestsInHandling[requestId];   // empty until the attempt has ended
        co_await Engine::Until{[result] { return result->has_value(); }};
        hasHelped = result->value();
    }
}

// Called when the player taps the button that sends a life to a club member. The button is locked and shows a spinner until this
// function ends.
Engine::Routine DonationRequestItem::OnHelpButtonPressed() {
    const Request request = record;   // `record` is replaced when the club's data changes
    // The chat is destroyed when the player starts a level, and created again afterwards. So there can be an earlier button for the
    // same request, which is still sending a life. The member mustn't get two.
    bool hasHelped = false;
    co_await WaitForEarlierAttempts(request->requestId, hasHelped);
    if (!hasHelped) co_await CloudFrountRequestExtension::Wait(SendLife(request));
}

// Tells the server that the player sends a life to a club member. When the server has accepted this, the player gets a little gold.
// Returns the request, so that the caller can wait for the response.
std::shared_ptr<const CloudFrontRequest> DonationRequestItem::SendLife(const Request& request) {
    const auto result = std::make_shared<std::optional<bool>>();
    donationRequestsInHandling[request->requestId] = result;
    const auto finish = [request, result, self = Engine::Handle(this)](bool hasHelped) {
        if (hasHelped) AddMyContribution(request->requestId);
        *result = hasHelped;   // WaitForEarlierAttempts() may be waiting for this
        donationRequestsInHandling.erase(request->requestId);
        if (self) self->ShowProgress(*self->record);
    };
    const auto payPlayer = [request, finish, gold = GetConfiguration().ui.club.requestHeartHelpGold](bool wasLifeNeeded) {
        GetPlayer().GetConsumables().UpdateVirtualGoods(
            {ItemAction::Bonus, ItemReceivedReason::DonationRequestSend, ItemReceivedReasonGroup::Clubs}, {{GoodType::Gold, gold}});
        AudioController::GetInstance().PlayAudio(SoundEffectType::GoldCard);
        finish(/*hasHelped=*/true);
        ReportHelp(*request, wasLifeNeeded);
    };
    const auto onFailure = [payPlayer, finish](const ComposedErrorCode& failure) {
        const bool wereOthersQuicker = failure.Is(ErrorCodes::donationCompleted);
        if (wereOthersQuicker) return payPlayer(/*wasLifeNeeded=*/false);   // the player wanted to help, so they get the gold
        finish(/*hasHelped=*/false);
        ClubPage::HandleClubsApiError(failure);
    };
    AudioController::GetInstance().PlayAudio(SoundEffectType::SendHeart);
    return DataFramework::Get<AWSCognitoLambda>()->HandleDonationRequest(
        request->requestId, {.onResult = [payPlayer] { payPlayer(/*wasLifeNeeded=*/true); }, .onFailure = onFailure});
}

}  // namespace Corvex::Zuzivaz

#include "game/social/feed/DonationRequestItem.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/SocialRecords.h"
#include "game/audio/AudioController.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/ComposedErrorCode.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/social/ClubPage.h"
#include "game/social/feed/OwedGoods.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex::Zuzivaz {

using namespace AnalyticsDataDispatching;
using Clubs::ClubDonationRequest;

REGISTER_COMPONENT(DonationRequestItem)

namespace {

// Distances from the edges of the feed. The distance of the text depends on what is beside it.
constexpr float distanceFromEdge = 14, besidePicture = 140, besideButton = 244, besideNothing = 32;

std::string GetActionId(const ClubDonationRequest& request) { return "help:" + request.requestId; }

bool HasHelped(const ClubDonationRequest& request) {
    return std::ranges::any_of(request.contributions, IsMe);
}

bool CanHelp(const ClubDonationRequest& request) {
    const bool isOpen = !request.expired && std::ssize(request.contributions) < request.maxContributions;
    return (isOpen && !HasHelped(request)) || OwedGoods::IsOwed(GetActionId(request));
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
    AUTHORED(fields, donationRequestSprite, myDonationRequestSprite, background, donationBar, textArea, nameText, objectInfoText,
             donationText, helpButton, playerImage);
}

void DonationRequestItem::OnCreate() {
    helpButton->SetYieldListener([this] { return OnHelpButtonPressed(); }, /*unlockAfterAction=*/false);
}

// Shows who asks for lives, and how many members have helped. The player's own request has the picture on the right, and no button.
// Other requests have the picture on the left, and the button on the right.
void DonationRequestItem::Show(ClubDonationRequest& request) {
    const bool isMine = IsMe(request.cognitoId);
    const ClubSettings& clubs = GetPlayer().GetSettings().GetClubSettings();
    background->SetSprite(isMine ? myDonationRequestSprite : donationRequestSprite);
    nameText->SetPlainText(clubs.GetUserName(request.cognitoId, ""));
    objectInfoText->SetText(Translate(isMine ? "donationrequest_item_your" : "donationrequest_item_other"));
    helpButton->GetObject().SetActive(!isMine);
    playerImage->SetProfile(request.cognitoId, clubs.GetClubProfile().get());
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

// Notes in the club's data that the player has helped. Looks for the request by its ID, because the server may have sent new data
// since the player pressed the button.
void DonationRequestItem::AddMyContributionToClub(const std::string& requestId) {
    GetPlayer().GetSettings().GetClubSettings().ChangeClub([&](Clubs::PrivateClubProfile& club) {
        const auto listed = std::ranges::find(club.donationRequests, requestId, &ClubDonationRequest::requestId);
        if (listed != club.donationRequests.end()) AddMyContribution(*listed);
    });
}

void DonationRequestItem::AddMyContribution(ClubDonationRequest& request) {
    if (!HasHelped(request)) request.contributions.push_back(GetConfiguration().myLinkedCognitoId);
}

// The feed can be rebuilt while a life is being sent. If the player then presses the button of the new item, it has to wait for the
// result of the first attempt. `hasHelped` tells whether an attempt has succeeded.
Engine::Routine DonationRequestItem::WaitForEarlierAttempts(std::string requestId, bool& hasHelped) {
    // Several items can wait for the same attempt. If it fails, one of them tries again, and the others wait for that.
    while (!hasHelped && donationRequestsInHandling.contains(requestId)) {
        const auto result = donationRequestsInHandling[requestId];
        co_await Engine::Until{[result] { return result->has_value(); }};
        hasHelped = **result;
    }
}

// Sends a life to the club member who asked for one. The player gets a little gold in return. The button is locked and shows a
// spinner until this function ends.
Engine::Routine DonationRequestItem::OnHelpButtonPressed() {
    const Request request = record;
    bool hasHelped = false;
    // If the feed was just rebuilt, the previous button for the same request may still be sending a life.
    co_await WaitForEarlierAttempts(request->requestId, hasHelped);
    if (hasHelped) {
        AddMyContribution(*request);   // the earlier item had its own copy of the request
        if (!IsDestroyed()) ShowProgress(*record);
        co_return;
    }

    const auto result = std::make_shared<std::optional<bool>>();
    donationRequestsInHandling[request->requestId] = result;
    const OwedGoods goods(GetActionId(*request));   // lets the player get the gold exactly once
    const auto finish = [request, result, self = Engine::Handle(this)](bool succeeded) {
        if (succeeded) {
            AddMyContribution(*request);
            AddMyContributionToClub(request->requestId);
        }
        *result = succeeded;   // other items may be waiting for it
        donationRequestsInHandling.erase(request->requestId);
        if (self) self->ShowProgress(*self->record);
    };
    const auto payPlayer = [request, goods, finish, gold = GetConfiguration().ui.club.requestHeartHelpGold](bool wasLifeNeeded) {
        goods.GrantGold(ItemReceivedReason::DonationRequestSend, gold);
        AudioController::GetInstance().PlayAudio(SoundEffectType::GoldCard);
        finish(/*succeeded=*/true);
        ReportHelp(*request, wasLifeNeeded);
    };
    const auto onFailure = [payPlayer, finish, goods](const ComposedErrorCode& failure) {
        const bool wereOthersQuicker = failure.Is(ErrorCodes::donationCompleted);
        if (wereOthersQuicker) return payPlayer(/*wasLifeNeeded=*/false);   // the player wanted to help, so they get the gold
        goods.CancelIfRefused(failure);
        finish(/*succeeded=*/false);
        ClubPage::HandleClubsApiError(failure);
    };
    AudioController::GetInstance().PlayAudio(SoundEffectType::SendHeart);
    const auto call = DataFramework::Get<AWSCognitoLambda>()->HandleDonationRequest(
        request->requestId, {.onResult = [payPlayer] { payPlayer(/*wasLifeNeeded=*/true); }, .onFailure = onFailure});
    co_await CloudFrountRequestExtension::Wait(call);
}

}  // namespace Corvex::Zuzivaz

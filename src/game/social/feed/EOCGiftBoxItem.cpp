#include "game/social/feed/EOCGiftBoxItem.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GiftEffect.h"
#include "game/social/ClubPage.h"
#include "game/social/feed/OwedGoods.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex::Zuzivaz {

using AnalyticsDataDispatching::ItemAction;
using AnalyticsDataDispatching::ItemReceivedReason;
using Clubs::ClubGiftBox;

REGISTER_COMPONENT(EOCGiftBoxItem)

namespace {

std::string GetActionId(const ClubGiftBox& box) { return "box:" + box.id; }

// Opens a popup with the contents of a gift box. The boxes look like in the feed: `spriteId` counts from GiftType::Friendship1.
void ShowGift(const ClubGiftBox& box) {
    constexpr int firstType = static_cast<int>(GiftType::Friendship1), lastType = static_cast<int>(GiftType::Friendship3);
    GiftEffectData data;
    data.gift.goods = box.bundle;
    data.gift.giftType = static_cast<GiftType>(firstType + std::clamp(box.spriteId, 0, lastType - firstType));
    Popup::PopupManager::GetInstance().ShowPopup<GiftEffect>(Popup::OpenFlags::None, data);
}

}  // namespace

void EOCGiftBoxItem::Describe(Engine::Fields& fields) {
    AUTHORED(fields, claimButton, claimedText, giftBoxes, bodyText, playerImage);
}

void EOCGiftBoxItem::OnCreate() {
    claimButton->SetYieldListener([this] { return ClaimGift(); }, /*unlockAfterAction=*/false);
}

// Shows who has given the box to the club, and whether the player can still claim their share. If the server has recorded the
// claim, but its response with the goods was lost, the player can claim the box again.
void EOCGiftBoxItem::Show(ClubGiftBox& giftBox) {
    const ClubSettings& clubs = GetPlayer().GetSettings().GetClubSettings();
    const bool isGifter = IsMe(giftBox.gifter.id);
    const auto claimer = giftBox.allowedClaimers.find(GetConfiguration().myLinkedCognitoId);   // {ID, whether they have claimed}
    const bool isClaimRecorded = claimer != giftBox.allowedClaimers.end() && claimer->second;
    ShowClaimed(isClaimRecorded && !OwedGoods::IsOwed(GetActionId(giftBox)));
    if (isGifter) {
        claimButton->GetObject().SetActive(false);
        claimedText->SetActive(false);
    }
    for (int i = 0; i < std::ssize(giftBoxes); ++i) giftBoxes[i]->SetActive(i == giftBox.spriteId);
    const std::string name = "<size=120%><b>" + Engine::Text::Escape(clubs.GetUserName(giftBox.gifter)) + "</b></size>";
    bodyText->SetText(isGifter ? Translate("club_giftBoxSent_you_message") : Translate("club_giftBoxSent_message", name));
    playerImage->SetProfile(giftBox.gifter.id, clubs.GetClubProfile().get());
    GetTransform().SetHeight(isGifter ? givenHeight : receivedHeight);
}

void EOCGiftBoxItem::ShowClaimed(bool isClaimed) {
    claimButton->GetObject().SetActive(!isClaimed);
    claimedText->SetActive(isClaimed);
}

// Asks the server for the player's share of the box. The goods are granted when the server responds. If there is no response, the
// player only gets the button back, without a message. The button locks itself and shows a spinner while this function runs.
Engine::Routine EOCGiftBoxItem::ClaimGift() {
    const auto box = record;
    const OwedGoods goods(GetActionId(*box));   // lets the player get the goods exactly once, even if a response is lost
    const auto self = Engine::Handle(this);
    const auto onResult = [self, box, goods](const ClubGiftBox& claimed) {
        goods.Grant(ItemReceivedReason::EOCFriendshipBox, claimed.bundle, ItemAction::SocialGift);
        box->allowedClaimers[GetConfiguration().myLinkedCognitoId] = true;
        ShowGift(claimed);
        if (self) self->ShowClaimed(true);
    };
    const auto onFailure = [self, goods](const ComposedErrorCode& failure) {
        goods.CancelIfRefused(failure);
        if (self) self->claimButton->SetLock(false);
        const bool hasServerRefused = failure.errorType == LambdaErrorType::Error;
        if (hasServerRefused) ClubPage::HandleClubsApiError(failure);
    };
    const auto call = DataFramework::Get<AWSCognitoLambda>()->ClaimGiftBox(
        box->id, {.onResult = onResult, .onFailure = onFailure});
    co_await CloudFrountRequestExtension::Wait(call);
}

}  // namespace Corvex::Zuzivaz

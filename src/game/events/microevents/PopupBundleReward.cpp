#include "game/events/microevents/PopupBundleReward.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/Int64Extension.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GiftEffect.h"
#include "game/popups/rewards/PopupRewardsFly.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Popup::PopupManager;

REGISTER_COMPONENT(PopupBundleReward)

void PopupBundleReward::Describe(Engine::Fields& fields) {
    MicroEventPopup::Describe(fields);
    LIST_FIELDS(fields, backgroundImage, completionText, collectButton, closeButton, boxButton, flightStart);
}

void PopupBundleReward::OnCreate() {
    MicroEventPopup::OnCreate();
    collectButton->clicked.Add(this, &PopupBundleReward::OnCollectButtonClicked);
    boxButton->clicked.Add(*this, [this] { ShowPreview(); });
    onBackButton = [this] { OnCloseButton(); };   // the phone's back button works even while the close button is hidden
}

// Celebrates a goal that the player has reached. If there is a reward, a button lets it fly to its counter, and the popup has no
// close button.
void PopupBundleReward::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<PopupBundleData>(newData);
    if (!data) return;
    config = data->config;
    end = Extension::Int64Extension::ToValidDateTime(data->endTimestamp, /*asLocal=*/false);
    collectButton->SetInteractable(true);
    completionText->SetText(data->rewardText);
    ShowReward(data->bundle);
    collectButton->GetObject().SetActive(reward.has_value());
    closeButton->GetObject().SetActive(!reward);
    backgroundImage->SetSprite(!reward && data->backgroundNoReward ? data->backgroundNoReward : data->backgroundReward);
    ShowStep(data->step, data->totalSteps);
    meter->GetObject().SetActive(data->target > 0);
    ShowMeter(data->lastProgress, data->target);
}

void PopupBundleReward::OnFadedIn() {
    if (meter->currentValue < meter->maxValue) Commands::RunOn(FillMeter(), *this);
}

CommandEnumerator PopupBundleReward::FillMeter() {
    collectButton->SetInteractable(false);
    co_yield meter->AnimateProgress(meter->maxValue);
    collectButton->SetInteractable(true);
}

// Shows the reward, which the player already owns. A single good flies to its counter, several goods come in a gift box.
void PopupBundleReward::OnCollectButtonClicked() {
    if (!reward) return ClosePopup();
    collectButton->SetInteractable(false);
    const auto close = [self = Engine::Handle(this)] {   // this popup disappears together with the one that shows the goods
        if (self) self->ClosePopup();
    };
    if (reward->GetNumberOfDifferentGoods() == 1) {
        PopupRewardsFlyData flight;
        flight.bundle = reward;
        flight.startPosition = flightStart->GetPosition();
        flight.onSeen = flight.onClose = close;
        PopupManager::GetInstance().ShowPopup<PopupRewardsFly>(Popup::OpenFlags::None, flight);
    } else {
        GiftEffectData gift;
        gift.gift = {.goods = *reward, .giftType = GiftType::MicroChallengeGift};
        gift.onSeen = gift.onClose = close;
        PopupManager::GetInstance().ShowPopup<GiftEffect>(Popup::OpenFlags::None, gift);
    }
}

// Called when the player presses the phone's back button, too. They still see their reward then.
void PopupBundleReward::OnCloseButton() {
    if (!reward) return ClosePopup();
    if (collectButton->IsInteractable()) OnCollectButtonClicked();
}

}  // namespace Corvex::Zuzivaz

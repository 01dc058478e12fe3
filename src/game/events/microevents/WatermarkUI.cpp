#include "game/events/microevents/WatermarkUI.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/content/EventAddressables.h"
#include "game/events/TriggerManager.h"
#include "game/events/microevents/PopupMicroEventPreview.h"
#include "game/events/offers/SkinnableText.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/DateTimeExtension.h"
#include "game/foundation/extensions/Int64Extension.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GiftEffect.h"
#include "game/popups/rewards/PopupRewardsFly.h"
#include "game/state/liveops/MicroEventsSetting.h"
#include "game/widgets/items/GoodAssets.h"

namespace Corvex {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Popup::PopupManager;

REGISTER_COMPONENT(WatermarkUI)

namespace {

MicroEventsManager& GetManager() { return DataFramework::Get<TriggerManager>()->GetMicroEventsManager(); }

// Returns the event in which the player collects fireflies from tiles, if one is running. The code calls them watermarks.
std::optional<WatermarkUI::Item> FindFireflyEvent() {
    const auto active = GetManager().GetActive();
    const auto found = std::ranges::find_if(active, [](const auto& item) {
        return item.config->goal && item.config->goal->goal == MicroEvent::Goal::CollectWatermarks;
    });
    return found == active.end() ? std::nullopt : std::optional(*found);
}

int GetTarget(const MicroEvent& microEvent) { return static_cast<int>(microEvent.goal->target); }

}  // namespace

void WatermarkUI::Describe(Engine::Fields& fields) {
    RewardedButton::Describe(fields);
    LIST_FIELDS(fields, look, button, rewardButton, watermarkImage, rewardImage, timeText, progressBar);
}

// The widget itself stays active, even if there is no event. Only its visible part, `look`, is hidden.
void WatermarkUI::OnCreate() {
    look->SetActive(false);
    button->clicked.Add(*this, [this] {
        if (shownItem.config) GetManager().ShowMicroEvent(shownItem, Placements::MenuButton);
    });
    rewardButton->clicked.Add(*this, [this] {
        if (const auto prize = GetPrize()) Zuzivaz::PopupMicroEventPreview::Open(*prize);
    });
    UpdatableContents<MicroEvent>::Add(*this);
    UpdateContent();
}

void WatermarkUI::OnDestroy() { UpdatableContents<MicroEvent>::Remove(*this); }

// Shows the time that is left. When it is up, the widget disappears from the map, but not during an animation.
void WatermarkUI::OnUpdate() {
    if (!look->IsActive()) return;
    const bool isOver = Engine::Clock::GetUnixMilliseconds() >= endTimestamp;
    const auto end = Extension::Int64Extension::ToDateTime(endTimestamp, /*asLocal=*/false);
    timeText->SetText(isOver ? "" : Extension::DateTimeExtension::FormatTimeLeft(end));
    if (isOver && !animation.IsHeld()) look->SetActive(false);
}

void WatermarkUI::RefreshContent(bool forced) {
    if (forced || IsActivated()) UpdateContent();
}

// Shows the event in which the player collects fireflies, or hides the widget if there is none. Doesn't disturb a running
// animation.
void WatermarkUI::UpdateContent() {
    if (animation.IsHeld() || DataFramework::IsNull()) return;   // null while the game is quitting
    const auto event = FindFireflyEvent();
    if (event) Show(*event);
    else look->SetActive(false);
}

// Shows the progress that the player has already seen here or in the event's popup. UpdateProgress() adds new progress.
void WatermarkUI::Show(const Item& newItem) {
    const auto& [microEvent, setting] = newItem;
    const bool isNew = !shownItem.config || shownItem.config->id != microEvent->id;
    shownItem = newItem;
    endTimestamp = setting->GetEndTimestamp(*microEvent);
    if (isNew) {
        ShowSkinPicture(watermarkImage, MicroEventAddressable(microEvent->skin).GetEventProgressBarWatermarkSpriteAddress());
    }
    progressBar->UpdateProgress(std::min(setting->GetLastSeenProgress().GetValue(), GetTarget(*microEvent)),
                                GetTarget(*microEvent));
    ShowPrize();
    look->SetActive(true);
}

std::optional<Bundle> WatermarkUI::GetPrize() const {
    return shownItem.setting->GetReward(*shownItem.config);
}

// Shows a picture of the reward for collecting all fireflies.
void WatermarkUI::ShowPrize() {
    const auto reward = GetPrize();
    rewardImage->GetObject().SetActive(reward && !reward->goods.empty() && !shownItem.config->hideBundlePreview);
    if (!reward || reward->goods.empty()) return;
    const bool isBox = reward->GetNumberOfDifferentGoods() > 1;
    rewardImage->SetSprite(isBox ? Engine::Sprite::Find("ui/gift") : GoodAssets::GetIcon(reward->goods.begin()->first));
}

// In some events, the player collects fireflies from tiles, and this widget on the map counts them. When the player returns from a
// level, the new fireflies fly to the widget. Returns how many there are.
int WatermarkUI::TakeNewRewardCount(const ProgressStruct& /*levelResult*/) const {
    const auto event = FindFireflyEvent();
    if (!event) return 0;
    MicroEventSetting& setting = *event->setting;
    const int collected = setting.GetProgressToTarget(), alreadyShown = setting.GetLastSeenProgress().GetValue();
    return collected - alreadyShown;
}

// In some tasks, the player collects fireflies from tiles, and this widget on the map counts them. Adds those that are new.
CommandEnumerator WatermarkUI::UpdateProgress(Item item) {
    const auto self = Engine::Hold(this);   // keeps this object until the command ends
    const auto& [microEvent, setting] = item;
    const bool isComplete = setting->GetRemainingProgressToTarget() < 1;
    if (isComplete) co_return;   // ShowReward() then counts up, and shows the reward
    co_yield Commands::WaitWhile([self] { return self->animation.IsHeld(); });   // another animation of this widget is running
    const CommandLibrary::Token ownAnimation = animation.Hold();                 // makes others wait as long as this exists
    Show(item);
    const int progress = setting->GetProgressToTarget();
    setting->GetLastSeenProgress().SetValue(progress);
    // The bar may still show a higher number from an earlier task. CountUp() can't count down.
    if (progress < progressBar->currentValue) progressBar->UpdateProgress(progress, GetTarget(*microEvent));
    co_yield CountUp(progress);
}

CommandEnumerator WatermarkUI::CountUp(int value) {
    while (progressBar->currentValue < std::min(value, progressBar->maxValue)) {
        co_yield progressBar->AnimateProgressOneStep(progressBar->currentValue + 1);
    }
}

// In some tasks, the player collects fireflies from tiles, and this widget on the map counts them. Called when they have enough.
// Fills the progress bar, and then shows the reward (`gift`), which the player already owns. `seenProgress` is the number of
// fireflies that the widget has shown before.
CommandEnumerator WatermarkUI::ShowReward(Item item, Zuzivaz::PopupData gift, int seenProgress) {
    const auto self = Engine::Hold(this);   // keeps this object until the command ends
    co_yield Commands::WaitWhile([self] { return self->animation.IsHeld(); });   // another animation of this widget is running
    const CommandLibrary::Token ownAnimation = animation.Hold();                 // makes others wait as long as this exists
    const auto& map = PopupManager::GetInstance().GetLevelMap();
    const CommandLibrary::Token mapLock = map ? map->Lock() : nullptr;   // the player can't use the map meanwhile
    Show(item);
    // Begin with `seenProgress`, because the saved progress may already count towards the next reward.
    progressBar->UpdateProgress(seenProgress, progressBar->maxValue);
    co_yield CountUp(progressBar->maxValue);

    const auto giftData = gift.As<Zuzivaz::GiftEffectData>();
    const Bundle reward = giftData ? giftData->gift.goods : Bundle();
    if (reward.GetNumberOfDifferentGoods() == 1) {   // flies from this widget to its counter
        Zuzivaz::PopupRewardsFlyData flight;
        flight.bundle = reward;
        flight.startPosition = GetTransform().GetPosition();
        co_yield PopupManager::GetInstance().ShowWhenFree<Zuzivaz::PopupRewardsFly>(flight);
    } else if (!reward.IsEmpty()) {   // several goods are in a gift box
        giftData->gift.giftType = GiftType::MicroChallengeGift;   // how the box looks; changes `gift`, which the next line uses
        co_yield PopupManager::GetInstance().ShowWhenFree<Zuzivaz::GiftEffect>(gift);
    }
    ShowEmptyBar(*item.config);
}

// Empties the progress bar, because the player has completed a task. If another task follows, the bar already shows its goal.
void WatermarkUI::ShowEmptyBar(const MicroEvent& completedTask) {
    const MicroEvent* nextTask = GetManager().GetNextStepInChain(completedTask);
    const bool hasNextGoal = nextTask && nextTask->goal;
    progressBar->UpdateProgress(0, GetTarget(hasNextGoal ? *nextTask : completedTask));
    if (!FindFireflyEvent()) look->SetActive(false);   // hides the widget, because there is nothing to collect any more
}

}  // namespace Corvex

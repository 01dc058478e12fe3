#include <algorithm>

#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/content/AddressableManager.h"
#include "game/content/EventAddressables.h"
#include "game/events/MicroEventsManager.h"
#include "game/events/TriggerManager.h"
#include "game/events/microevents/PopupBundleReward.h"
#include "game/events/microevents/WatermarkUI.h"
#include "game/events/offers/IUpdatableContent.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GiftEffect.h"
#include "game/state/events/TileSetEventSetting.h"
#include "game/state/liveops/MicroEventsSetting.h"
#include "game/state/liveops/SegmentationSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"
#include "game/tutorials/FTUEManager.h"

// Grants and shows the rewards of micro events.
namespace Corvex {

class TileSetEventsFirstRefreshFTUE;
class TileSetEventsFirstSessionSuccessFTUE;

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Popup::PopupManager;

namespace {

bool IsPartOfChain(const MicroEvent& microEvent) { return microEvent.isChained || !microEvent.chainedME.empty(); }

// Tells analytics for which goal the player gets a reward.
AnalyticsDataDispatching::AnalyticsItemReceivedData DescribeGoal(const MicroEvent& microEvent, MicroEventSetting& setting) {
    using namespace AnalyticsDataDispatching;
    const int maxRepeats = microEvent.goal->repeatCount;
    const bool hasLimitedRepeats = maxRepeats >= 1;
    const int finishedRepeats = hasLimitedRepeats ? maxRepeats - setting.GetRepeatsLeft() : -1;
    AnalyticsItemReceivedData record(ItemAction::Bonus, ItemReceivedReason::EventGoalComplete,
                                     ItemReceivedReasonGroup::EventComplete);
    record.SetMEId(microEvent.numericId)
        .SetMEVariantId(microEvent.variantId)
        .SetMEImpressionId(setting.GetImpressionId().GetValue())
        .SetMEGoalTarget(setting.GetTarget())
        .SetMEGoalCurrent(setting.GetProgressToTarget())
        .SetMEGoalRepeat(finishedRepeats)
        .SetMEGoalType(std::string(Engine::ToName(*microEvent.goal->goal)))
        .SetMEGoalRepeatTarget(static_cast<int>(microEvent.goal->target));   // despite its name, the target for one time
    return record;
}

bool IsOnMapPage() {
    const auto& map = PopupManager::GetInstance().GetLevelMap();
    return map && map->IsMapPageSelected();
}

}  // namespace

// A goal that the player has reached. They already own its reward, but they haven't seen it yet.
struct MicroEventsManager::ReachedGoal {
    // Copies everything that the reward's popup shows, because the event may end or restart before the popup opens.
    ReachedGoal(MicroEventsManager& manager, const Item& item)
        : item(item), artInUse(manager, *item.config), art(manager.GetAddressable(*item.config)) {
        const auto& [microEvent, setting] = item;
        popupData.config = microEvent;
        popupData.endTimestamp = setting->GetEndTimestamp(*microEvent);
        popupData.lastProgress = setting->GetLastSeenProgress().GetValue();
        popupData.target = setting->GetTarget();
        popupData.step = setting->GetStep();
        popupData.totalSteps = setting->GetTotalSteps();
    }

    Item item;
    ShownSkin artInUse;   // keeps the event's pictures in memory
    Addressable art;
    // Data for showing the reward, or null if there is no reward. The player already has the reward, but the counters on the map
    // don't include it until it has been shown.
    Zuzivaz::PopupData gift;
    Zuzivaz::PopupBundleData popupData;
    bool isChainRepeated = false;
    bool hasPlayerAsked = false;   // the player has tapped the event to collect the reward

    // If the player hasn't requested the popup, it waits until they aren't busy.
    template <class Popup, class Data> CommandEnumerator ShowPopup(const Data& data) const {
        PopupManager& popups = PopupManager::GetInstance();
        return hasPlayerAsked ? popups.ShowPopupAndWait<Popup>(data) : popups.ShowWhenFree<Popup>(data);
    }
};

// Grants the rewards of all goals that the player has reached, before the first reward is shown. So the player gets them even if
// the game is killed in between. Checks the kinds of goals in `goals`, or all kinds if it is empty. Never checks those in
// `skipGoals`.
CommandEnumerator MicroEventsManager::CheckCompletedGoals(Goals goals, Goals skipGoals) {
    if (!HasItems()) co_return;
    const auto contains = [](const Goals& kinds, MicroEvent::Goal goal) { return std::ranges::find(kinds, goal) != kinds.end(); };
    std::vector<std::shared_ptr<ReachedGoal>> reachedGoals;
    Items unfinishedWatermarkEvents;   // in these, the player collects fireflies ("watermarks") from tiles
    for (const MicroEvent& microEvent : GetAllItems()) {
        if (!HasSetting(microEvent) || !microEvent.goal || !microEvent.goal->goal) continue;
        const MicroEvent::Goal goal = *microEvent.goal->goal;
        const bool isWanted = goals.empty() || contains(goals, goal);
        if (!isWanted || contains(skipGoals, goal)) continue;
        const Item item = GetItem(microEvent);
        if (auto reachedGoal = GrantIfReached(item)) {
            reachedGoals.push_back(std::move(reachedGoal));
        } else if (goal == MicroEvent::Goal::CollectWatermarks && item.setting->IsActive(microEvent)) {
            unfinishedWatermarkEvents.push_back(item);
        }
    }
    for (const auto& reachedGoal : reachedGoals) co_yield ShowReachedGoal(reachedGoal);
    for (const Item& item : unfinishedWatermarkEvents) {   // their widget on the map counts up
        if (auto* widget = UpdatableContents<MicroEvent>::Find<WatermarkUI>()) co_yield widget->UpdateProgress(item);
    }
}

// Grants and shows the event's reward, if the player has reached its goal. hasPlayerAsked is true if they have tapped the event.
CommandEnumerator MicroEventsManager::ShowCompleteGoal(Item item, bool hasPlayerAsked) {
    const auto reachedGoal = GrantIfReached(item);
    if (!reachedGoal) co_return;
    reachedGoal->hasPlayerAsked = hasPlayerAsked;
    co_yield ShowReachedGoal(reachedGoal);
}

// --- Granting rewards

// If the player has reached the event's goal, grants the reward and returns what its popup shows. Then starts the same goal again,
// or ends the event. All of this happens in one frame, and so in one save.
std::shared_ptr<MicroEventsManager::ReachedGoal> MicroEventsManager::GrantIfReached(const Item& item) {
    const auto& [microEvent, setting] = item;
    const bool isDue = microEvent->goal && setting->IsRunning() && setting->ReachedTarget() && !setting->GetRewardClaimed();
    if (!isDue || !microEvent->IsValid()) return nullptr;
    const auto reachedGoal = std::make_shared<ReachedGoal>(*this, item);
    const bool canRepeatGoal = setting->GetRepeatsLeft() != 0;   // negative if there is no limit
    SegmentationSetting& history = GetPlayer().GetSettings().GetSegmentation();
    // The rules that select players for offers and events can name a finished event by either ID.
    history.UpdateFinishedME(microEvent->id);
    history.UpdateFinishedME(microEvent->numericId);
    GrantReward(*reachedGoal);
    UnlockNextStep(item);   // in a chain of events, reaching the goal once is enough for the next step
    if (canRepeatGoal) {
        setting->Repeat();
    } else {
        setting->ClaimReward();
        setting->DeactivateIfPossible(*microEvent, /*force=*/false, Placements::None, ItemEndReason::Claimed);
    }
    const bool isLastStep = microEvent->isChained && microEvent->chainedME.empty();
    if (isLastStep) reachedGoal->isChainRepeated = TryRepeatChain(*microEvent);
    return reachedGoal;
}

// Events can form a chain, in which each step unlocks the next. If the next step has the same goal, what the player has collected
// beyond the goal of this step counts towards it.
void MicroEventsManager::UnlockNextStep(const Item& finishedStep) {
    const auto& [microEvent, setting] = finishedStep;
    const std::string& nextStepId = microEvent->chainedME;
    if (nextStepId.empty()) return;
    GetPlayer().GetSettings().GetSegmentation().UpdateChainedME(nextStepId);   // unlocks the step
    const MicroEvent* nextStep = GetNextStepInChain(*microEvent);
    const bool hasSameGoal = nextStep && nextStep->goal && nextStep->goal->goal == microEvent->goal->goal;
    const int surplus = setting->GetProgressToTarget() - setting->GetTarget();
    if (hasSameGoal && surplus > 0) {
        GetPlayer().GetSettings().GetMicroEvents().GetLeftoverProgress()[nextStepId].SetValue(surplus);
    }
}

// Gives the player the reward, in a box that looks like that of the first daily task. The counters on the map don't include the
// reward until the player has seen it in a popup.
void MicroEventsManager::GrantReward(ReachedGoal& reachedGoal) {
    const auto& [microEvent, setting] = reachedGoal.item;
    const auto configured = setting->GetReward(*microEvent);
    if (!configured) return;
    Zuzivaz::GiftEffectData giftData;
    // CopyWithoutRandomizer(): the reward only has the goods that are listed in the configuration, and no random ones.
    giftData.gift = {.goods = configured->CopyWithoutRandomizer(), .giftType = GiftType::Challenge1};
    AnalyticsDataDispatching::AnalyticsItemReceivedData record = DescribeGoal(*microEvent, *setting);
    if (IsPartOfChain(*microEvent)) record.SetMEQuestRun(GetOrStartChainRun(*microEvent));
    GetPlayer().GetConsumables().GrantUnseen(std::move(record), giftData.gift.goods);
    if (!giftData.gift.goods.IsEmpty()) reachedGoal.gift = std::move(giftData);
}

// Events can form a chain, in which each step unlocks the next. Some chains run several times. Returns 1 in the first run, and so
// on. The number is saved under the ID of the chain's last step.
int MicroEventsManager::GetOrStartChainRun(const MicroEvent& microEvent) {
    const MicroEvent* lastStep = &microEvent;
    for (int i = 0; i < maxChainLength; ++i) {
        const MicroEvent* next = GetNextStepInChain(*lastStep);
        if (!next) break;
        lastStep = next;
    }
    Setting<int>& savedRun = GetPlayer().GetProgress().GetMEQuestRepeatCount()[lastStep->numericId];
    const bool isFirstRun = !savedRun.IsModified();
    if (isFirstRun) savedRun.SetValue(1);
    return savedRun.GetValue();
}

// Runs when the player has finished the last step of a chain. If the chain runs again, resets all of its steps and returns true.
// Otherwise ends the separate event that tells players about the chain.
bool MicroEventsManager::TryRepeatChain(const MicroEvent& lastStep) {
    constexpr int endless = -1;
    const int run = GetOrStartChainRun(lastStep), maxRuns = lastStep.questRunsCount.value_or(0);
    Setting<int>& savedRun = GetPlayer().GetProgress().GetMEQuestRepeatCount()[lastStep.numericId];
    if (maxRuns == endless || run < maxRuns) {
        std::vector<const MicroEvent*> steps;
        // maxChainLength prevents an endless loop if a faulty configuration contains a chain that leads back to itself.
        for (const MicroEvent* step = &lastStep; step && std::ssize(steps) < maxChainLength; step = GetPreviousStep(*step)) {
            steps.push_back(step);
        }
        savedRun.SetValue(run + 1);
        GetPlayer().GetSettings().GetSegmentation().LockAndResetSteps(steps);
        return true;
    }
    for (const auto& [microEvent, setting] : GetActive()) {
        if (microEvent->numericId != lastStep.announcerNumericId) continue;
        setting->Deactivate(*microEvent, Placements::None, "ChainedME");
        break;
    }
    savedRun.Reset();
    return false;
}

// --- Showing rewards

// Shows the reward for a goal that the player has reached, and then what comes next if the event is part of a chain.
CommandEnumerator MicroEventsManager::ShowReachedGoal(std::shared_ptr<ReachedGoal> reachedGoal) {
    UpdatableContents<MicroEvent>::RefreshAll();   // removes the event's button from the map if the event has ended
    const MicroEvent& microEvent = *reachedGoal->item.config;
    // If the player had to collect fireflies ("watermarks"), the reward comes out of the widget on the map that has counted them.
    const bool isForWatermarks = microEvent.goal->goal == MicroEvent::Goal::CollectWatermarks;
    co_yield isForWatermarks ? ShowRewardOnMap(reachedGoal) : ShowReward(reachedGoal);
    // If the whole chain runs again, its first step may start now.
    if (reachedGoal->isChainRepeated) co_yield GetTriggersManager().ShowOnMap(/*onlyNewItems=*/false);
    if (!microEvent.chainedME.empty()) co_yield ShowNextStep(microEvent.chainedME);
}

// Shows the reward for a goal that the player has reached. If the event has its own picture for this, it is shown in a popup with
// the reward. Otherwise, a gift box opens.
CommandEnumerator MicroEventsManager::ShowReward(std::shared_ptr<ReachedGoal> reachedGoal) {
    if (!reachedGoal->gift) co_return;
    const auto content = DataFramework::Get<AddressableManager>();
    const auto art = std::static_pointer_cast<const MicroEventAddressable>(reachedGoal->art);
    if (art && content->HasKey(art->GetEventGoalCompleteSpriteAddress())) {
        co_yield Commands::WaitForCall([=](Commands::Done done) {
            const auto usePicture = [=](const Engine::SpriteRef& picture) {
                reachedGoal->popupData.backgroundReward = picture;
                done();
            };
            content->LoadAddressableAsset<Engine::Sprite>(art->GetEventGoalCompleteSpriteAddress(), usePicture,
                                                          /*errorCallback=*/done);
        });
    }
    const bool hasOwnPicture = reachedGoal->popupData.backgroundReward != nullptr;   // false if it couldn't be loaded
    if (!hasOwnPicture) {
        co_yield reachedGoal->ShowPopup<Zuzivaz::GiftEffect>(reachedGoal->gift);
        co_return;
    }
    const std::string& textKey = reachedGoal->item.config->rewardTag;
    const auto giftPopupData = reachedGoal->gift.As<Zuzivaz::GiftEffectData>();
    reachedGoal->popupData.bundle = giftPopupData->gift.goods;
    if (!textKey.empty()) reachedGoal->popupData.rewardText = Translate(textKey);
    co_yield reachedGoal->ShowPopup<Zuzivaz::PopupBundleReward>(reachedGoal->popupData);
}

// The reward comes out of the event's widget on the map. So this first asks the menu to show the map. If there is no widget, a
// popup shows the reward.
CommandEnumerator MicroEventsManager::ShowRewardOnMap(std::shared_ptr<ReachedGoal> reachedGoal) {
    if (!IsOnMapPage()) {
        const auto gift = reachedGoal->gift.As<Zuzivaz::GiftEffectData>();
        if (gift) gift->gift.goods.MarkAsSeen();   // update the counters now, in case the menu doesn't switch to the map
        co_yield MoveToMapPage();
    }
    if (auto* widget = UpdatableContents<MicroEvent>::Find<WatermarkUI>()) {
        co_yield widget->ShowReward(reachedGoal->item, reachedGoal->gift, reachedGoal->popupData.lastProgress);
    } else {
        co_yield ShowReward(reachedGoal);
    }
}

// Switches to the map as soon as the player isn't busy.
CommandEnumerator MicroEventsManager::MoveToMapPage() {
    co_yield Commands::WaitWhile([] {
        return PopupManager::GetInstance().IsPlayerBusy() || GetPlayer().GetProgress().GetTileSetEvent().IsInLevel();
    });
    // TileSetEventsFirstSessionSuccessFTUE is followed by a second tutorial on the same page. Stay on that page until the second
    // tutorial has started.
    constexpr int secondTutorialTimeout = 300;   // frames
    co_yield Commands::WaitWhile([] {
        const FTUEManager& tutorials = *FTUEManager::GetInstance();
        return tutorials.HasPlayedFTUE<TileSetEventsFirstSessionSuccessFTUE>() &&
               !tutorials.HasPlayedFTUE<TileSetEventsFirstRefreshFTUE>();
    }, secondTutorialTimeout);
    constexpr int pageChangeTimeout = 120;   // frames
    co_yield Commands::WaitForSeconds(1);
    mapPageWanted();
    co_yield Commands::WaitWhile([] { return !IsOnMapPage(); }, pageChangeTimeout);
    co_yield Commands::WaitForSeconds(0.8);   // the map slides into view
}

// Opens the popup for the next step of a chain. If something else is open, the popup appears later.
CommandEnumerator MicroEventsManager::ShowNextStep(std::string id) {
    const auto canAppearOnMap = [](const TriggerConditionData& triggers) {
        return triggers.onMenu == true || triggers.returnToMenu.onLevelWon == true;
    };
    const auto isNextStep = [&](const auto& item) { return item.config->id == id; };
    TriggerItems nextStep = UpdateAvailableItems(canAppearOnMap, /*madeAvailableBefore=*/{});   // all events that are new now
    std::erase_if(nextStep, std::not_fn(isNextStep));
    if (nextStep.empty()) {   // the step isn't new, because it has become available earlier
        const Items items = GetActiveOrAvailable();
        const auto found = std::ranges::find_if(items, isNextStep);
        if (found != items.end()) nextStep.emplace_back(found->config, found->setting);
    }
    if (!nextStep.empty()) GetTriggersManager().TryShowItemPopup(nextStep, {.hasPlayerAsked = false}, /*afterLastItemAction=*/{});
    co_yield Commands::WaitWhile([triggers = Engine::Hold(&GetTriggersManager())] { return triggers->IsShowingPopups(); });
}

}  // namespace Corvex

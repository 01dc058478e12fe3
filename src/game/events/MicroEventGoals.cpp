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
        .SetMEGoalRepeatTarget(static_cast<int>(microEvent.goal->target));   // the goal's target, and not a number of repeats
    return record;
}

bool IsOnMapPage() {
    const auto& map = PopupManager::GetInstance().GetLevelMap();
    return map && map->IsMapPageSelected();
}

// Returns true if the event's goal is one of `goals`, or if `goals` is empty. Never returns true for goals in `skipGoals`.
bool HasWantedGoal(const MicroEvent& microEvent, const MicroEventsManager::Goals& goals,
                   const MicroEventsManager::Goals& skipGoals) {
    if (!microEvent.goal || !microEvent.goal->goal) return false;   // some events are only a discount, for example
    const auto contains = [&](const MicroEventsManager::Goals& kinds) {
        return std::ranges::find(kinds, *microEvent.goal->goal) != kinds.end();
    };
    const bool isWanted = goals.empty() || contains(goals);
    return isWanted && !contains(skipGoals);
}

// Returns true if the player has reached the event's goal, and hasn't got the reward yet.
bool IsRewardDue(const MicroEvent& microEvent, const MicroEventSetting& setting) {
    const bool isGoalReached = microEvent.goal && setting.IsRunning() && setting.ReachedTarget();
    return isGoalReached && !setting.GetRewardClaimed() && microEvent.IsValid();
}

// Some offers and events are only for players who have finished a certain event before. The configuration can name that event by
// either of its two IDs, so this saves both.
void SaveAsFinished(const MicroEvent& microEvent) {
    SegmentationSetting& history = GetPlayer().GetSettings().GetSegmentation();
    history.UpdateFinishedME(microEvent.id);
    history.UpdateFinishedME(microEvent.numericId);
}

// Loads a picture that may have to be downloaded. Doesn't call onLoaded() if that fails.
CommandLibrary::CommandDelegate LoadPicture(std::string address, std::function<void(const Engine::SpriteRef& picture)> onLoaded) {
    return Commands::WaitForCall([=](Commands::Done done) {
        const auto usePicture = [=](const Engine::SpriteRef& picture) {
            onLoaded(picture);
            done();
        };
        DataFramework::Get<AddressableManager>()->LoadAddressableAsset<Engine::Sprite>(address, usePicture, /*errorCallback=*/done);
    });
}

// Two tutorials introduce the tile set event, and the second follows some time after the first. Returns true between them.
bool IsSecondTutorialExpected() {
    const FTUEManager& tutorials = *FTUEManager::GetInstance();
    return tutorials.HasPlayedFTUE<TileSetEventsFirstSessionSuccessFTUE>() &&
           !tutorials.HasPlayedFTUE<TileSetEventsFirstRefreshFTUE>();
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

// Micro events are small tasks, for example to win some levels. Gives the player the rewards of all tasks that they have completed,
// and then shows these rewards one after another. Checks the kinds of tasks in `goals`, or all kinds if it is empty. Never checks
// those in `skipGoals`.
CommandEnumerator MicroEventsManager::CheckCompletedGoals(Goals goals, Goals skipGoals) {
    if (!HasItems()) co_return;
    // First grant all rewards. So the player has them even if the game is closed while they look at the first one.
    std::vector<std::shared_ptr<ReachedGoal>> reachedGoals;
    Items unfinishedFireflyTasks;
    for (const MicroEvent& microEvent : GetAllItems()) {
        if (!HasSetting(microEvent) || !HasWantedGoal(microEvent, goals, skipGoals)) continue;
        const bool isFireflyTask = microEvent.goal->goal == MicroEvent::Goal::CollectWatermarks;
        const Item item = GetItem(microEvent);
        if (auto reachedGoal = GrantIfReached(item)) {
            reachedGoals.push_back(std::move(reachedGoal));
        } else if (isFireflyTask && item.setting->IsActive(microEvent)) {
            unfinishedFireflyTasks.push_back(item);
        }
    }
    for (const auto& reachedGoal : reachedGoals) co_yield ShowReachedGoal(reachedGoal);
    // Fireflies are collected from tiles. A widget on the map counts them, and now adds those from the last level.
    for (const Item& item : unfinishedFireflyTasks) {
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

// A micro event is a small task with a goal, for example to win some levels. If the player has reached the goal, gives them the
// reward, and returns what its popup shows later. Otherwise returns null. Everything here happens in one frame, so that it is saved
// together, and the player gets the reward exactly once.
std::shared_ptr<MicroEventsManager::ReachedGoal> MicroEventsManager::GrantIfReached(const Item& item) {
    const auto& [microEvent, setting] = item;
    if (!IsRewardDue(*microEvent, *setting)) return nullptr;
    const auto reachedGoal = std::make_shared<ReachedGoal>(*this, item);   // copies the progress, which is reset below
    const bool canRepeatGoal = setting->GetRepeatsLeft() != 0;   // negative if there is no limit
    SaveAsFinished(*microEvent);
    GrantReward(*reachedGoal);
    UnlockNextStep(item);   // some tasks are followed by another task
    if (canRepeatGoal) {
        setting->Repeat();   // the player can reach the same goal again
    } else {
        setting->ClaimReward();   // only marks the reward as claimed; GrantReward() has given it to the player
        setting->DeactivateIfPossible(*microEvent, /*force=*/false, Placements::None, ItemEndReason::Claimed);
    }
    const bool isLastTaskOfChain = microEvent->isChained && microEvent->chainedME.empty();
    if (isLastTaskOfChain) reachedGoal->isChainRepeated = TryRepeatChain(*microEvent);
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

// Gives the player the reward for reaching a goal. They only see it later, in a popup: until then, the counters on the map don't
// include it. Prepares the data for this popup in `reachedGoal`.
void MicroEventsManager::GrantReward(ReachedGoal& reachedGoal) {
    const auto& [microEvent, setting] = reachedGoal.item;
    const auto configured = setting->GetReward(*microEvent);
    if (!configured) return;   // this event has no reward
    Zuzivaz::GiftEffectData popupData;
    popupData.gift.giftType = GiftType::Challenge1;   // how the gift box looks
    popupData.gift.goods = configured->CopyWithoutRandomizer();   // always the goods in the configuration, never random ones
    AnalyticsDataDispatching::AnalyticsItemReceivedData record = DescribeGoal(*microEvent, *setting);
    if (IsPartOfChain(*microEvent)) record.SetMEQuestRun(GetOrStartChainRun(*microEvent));
    GetPlayer().GetConsumables().GrantUnseen(std::move(record), popupData.gift.goods);
    if (!popupData.gift.goods.IsEmpty()) reachedGoal.gift = std::move(popupData);
}

// Micro events are small tasks. They can form a chain, in which each task unlocks the next. Players can go through some chains
// several times. Returns 1 if they do this for the first time, then 2, and so on.
int MicroEventsManager::GetOrStartChainRun(const MicroEvent& microEvent) {
    const MicroEvent* lastTask = &microEvent;
    for (int i = 0; i < maxChainLength; ++i) {   // the limit prevents an endless loop if a faulty chain leads back to itself
        const MicroEvent* next = GetNextStepInChain(*lastTask);
        if (!next) break;
        lastTask = next;
    }
    // The number belongs to the whole chain. It is saved under the last task, because TryRepeatChain() changes it there.
    Setting<int>& savedRun = GetPlayer().GetProgress().GetMEQuestRepeatCount()[lastTask->numericId];
    const bool isFirstRun = !savedRun.IsModified();
    if (isFirstRun) savedRun.SetValue(1);
    return savedRun.GetValue();
}

// Micro events are small tasks. They can form a chain, in which each task unlocks the next. Players can go through some chains
// several times. Called when the player has completed the last task. Returns true if the chain starts again.
bool MicroEventsManager::TryRepeatChain(const MicroEvent& lastStep) {
    constexpr int endless = -1;
    const int run = GetOrStartChainRun(lastStep);   // 1 for the first time
    const int maxRuns = lastStep.questRunsCount.value_or(0);
    Setting<int>& savedRun = GetPlayer().GetProgress().GetMEQuestRepeatCount()[lastStep.numericId];
    const bool startsAgain = maxRuns == endless || run < maxRuns;
    if (startsAgain) {
        savedRun.SetValue(run + 1);
        GetPlayer().GetSettings().GetSegmentation().LockAndResetSteps(GetStepsUntil(lastStep));
    } else {
        EndChainAnnouncement(lastStep);   // some chains have another event, which only tells the player about the chain
        savedRun.Reset();
    }
    return startsAgain;
}

// Returns all events of a chain, the last one first.
std::vector<const MicroEvent*> MicroEventsManager::GetStepsUntil(const MicroEvent& lastStep) const {
    std::vector<const MicroEvent*> steps;
    const MicroEvent* step = &lastStep;
    while (step && std::ssize(steps) < maxChainLength) {   // without the limit, a faulty chain that leads back to itself never ends
        steps.push_back(step);
        step = GetPreviousStep(*step);
    }
    return steps;
}

// A chain of events can have another event that only tells the player about it. Ends that event, because the chain is over.
void MicroEventsManager::EndChainAnnouncement(const MicroEvent& lastStep) {
    for (const auto& [microEvent, setting] : GetActive()) {
        if (microEvent->numericId != lastStep.announcerNumericId) continue;
        setting->Deactivate(*microEvent, Placements::None, "ChainedME");
        return;
    }
}

// --- Showing rewards

// A micro event is a small task. Called when the player has completed it, and already has the reward. Shows the reward, and then
// the next task if there is one.
CommandEnumerator MicroEventsManager::ShowReachedGoal(std::shared_ptr<ReachedGoal> reachedGoal) {
    UpdatableContents<MicroEvent>::RefreshAll();   // removes the task's button from the map if the task has ended
    const MicroEvent& microEvent = *reachedGoal->item.config;
    // For fireflies ("watermarks"), there is a widget on the map, which counts them. The reward comes out of this widget.
    const bool isFireflyTask = microEvent.goal->goal == MicroEvent::Goal::CollectWatermarks;
    co_yield isFireflyTask ? ShowRewardOnMap(reachedGoal) : ShowReward(reachedGoal);
    // Tasks can form a chain. If this was the last one, the whole chain may start again. Then the map shows its first task.
    if (reachedGoal->isChainRepeated) co_yield GetTriggersManager().ShowOnMap(/*onlyNewItems=*/false);
    const std::string& nextTaskId = microEvent.chainedME;
    if (!nextTaskId.empty()) co_yield ShowNextStep(nextTaskId);
}

// Shows the reward for a small task that the player has completed. Some tasks have their own picture for this, which appears in a
// popup with the reward. For all others, a gift box opens.
CommandEnumerator MicroEventsManager::ShowReward(std::shared_ptr<ReachedGoal> reachedGoal) {
    if (!reachedGoal->gift) co_return;   // the task had no reward
    const auto art = std::static_pointer_cast<const MicroEventAddressable>(reachedGoal->art);
    const std::string pictureAddress = art ? art->GetEventGoalCompleteSpriteAddress() : "";
    const bool hasOwnPicture = art && DataFramework::Get<AddressableManager>()->HasKey(pictureAddress);
    if (hasOwnPicture) {
        const auto usePicture = [reachedGoal](const Engine::SpriteRef& picture) {
            reachedGoal->popupData.backgroundReward = picture;
        };
        co_yield LoadPicture(pictureAddress, usePicture);
    }
    const bool isPictureLoaded = reachedGoal->popupData.backgroundReward != nullptr;
    if (!isPictureLoaded) {
        co_yield reachedGoal->ShowPopup<Zuzivaz::GiftEffect>(reachedGoal->gift);   // the gift box
        co_return;
    }
    const auto giftBoxData = reachedGoal->gift.As<Zuzivaz::GiftEffectData>();
    reachedGoal->popupData.bundle = giftBoxData->gift.goods;
    const std::string& textKey = reachedGoal->item.config->rewardTag;
    if (!textKey.empty()) reachedGoal->popupData.rewardText = Translate(textKey);
    co_yield reachedGoal->ShowPopup<Zuzivaz::PopupBundleReward>(reachedGoal->popupData);
}

// In some tasks, the player collects fireflies. A widget on the map counts them, and when there are enough, the reward comes out of
// this widget. So this function first switches to the map, and then shows the reward there.
CommandEnumerator MicroEventsManager::ShowRewardOnMap(std::shared_ptr<ReachedGoal> reachedGoal) {
    if (!IsOnMapPage()) {
        // Usually, the counters of the player's goods only include the reward when it is shown. But MoveToMapPage() can take long,
        // because it waits until the player isn't busy. So the counters include the reward from now on.
        const auto gift = reachedGoal->gift.As<Zuzivaz::GiftEffectData>();
        if (gift) gift->gift.goods.MarkAsSeen();
        co_yield MoveToMapPage();
    }
    if (auto* widget = UpdatableContents<MicroEvent>::Find<WatermarkUI>()) {
        co_yield widget->ShowReward(reachedGoal->item, reachedGoal->gift, reachedGoal->popupData.lastProgress);
    } else {
        co_yield ShowReward(reachedGoal);   // in a popup
    }
}

// The menu has several pages, and one of them is the map. Switches to the map, because the player gets a reward there. Waits until
// they aren't busy with something else.
CommandEnumerator MicroEventsManager::MoveToMapPage() {
    // The tile set event is on another page, and has its own levels and two tutorials. Don't take the player away from these.
    co_yield Commands::WaitWhile([] {
        return PopupManager::GetInstance().IsPlayerBusy() || GetPlayer().GetProgress().GetTileSetEvent().IsInLevel();
    });
    constexpr int tutorialTimeout = 300;   // frames
    co_yield Commands::WaitWhile(&IsSecondTutorialExpected, tutorialTimeout);
    co_yield Commands::WaitForSeconds(1);
    mapPageWanted();   // asks the menu to show the map
    constexpr int pageChangeTimeout = 120;   // frames
    co_yield Commands::WaitWhile([] { return !IsOnMapPage(); }, pageChangeTimeout);
    co_yield Commands::WaitForSeconds(0.8);   // the map slides into view
}

// Micro events are small tasks. They can form a chain, in which each task unlocks the next. Called when the player has completed a
// task. Opens a popup with the next one, which has this ID, and waits until the popup has closed.
CommandEnumerator MicroEventsManager::ShowNextStep(std::string id) {
    const TriggerItems nextTask = FindNextStep(id);   // empty if the task can't start yet
    if (!nextTask.empty()) GetTriggersManager().TryShowItemPopup(nextTask, {.hasPlayerAsked = false}, /*afterLastItemAction=*/{});
    co_yield Commands::WaitWhile([triggers = Engine::Hold(&GetTriggersManager())] { return triggers->IsShowingPopups(); });
}

// Returns the event with this ID, if the player can have it now. Otherwise returns an empty list.
TriggerItems MicroEventsManager::FindNextStep(const std::string& id) {
    const auto hasId = [&](const auto& item) { return item.config->id == id; };
    const auto canAppearOnMap = [](const TriggerConditionData& triggers) {
        return triggers.onMenu == true || triggers.returnToMenu.onLevelWon == true;
    };
    // Gives the player all events that can appear now, and returns the new ones.
    TriggerItems nextStep = UpdateAvailableItems(canAppearOnMap, /*madeAvailableBefore=*/{});
    std::erase_if(nextStep, std::not_fn(hasId));   // the other new events can appear on later occasions
    if (!nextStep.empty()) return nextStep;
    // The event isn't new if the player has got it on an earlier occasion.
    const Items items = GetActiveOrAvailable();
    const auto found = std::ranges::find_if(items, hasId);
    if (found != items.end()) nextStep.emplace_back(found->config, found->setting);
    return nextStep;
}

}  // namespace Corvex

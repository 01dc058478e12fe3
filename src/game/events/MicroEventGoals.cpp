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

bool HasChain(const MicroEvent& microEvent) { return microEvent.isChained || !microEvent.chainedME.empty(); }
bool IsOnMapPage() {
    const auto& map = PopupManager::GetInstance().GetLevelMap();
    return map && map->IsMapPageSelected();
}

}  // namespace

// A goal whose reward was just granted. Keeps the values that the reward's popup shows, because the event may have ended or
// restarted when the popup opens.
struct MicroEventsManager::PaidGoal {
    PaidGoal(MicroEventsManager& manager, const Item& item)
        : item(item), skin(manager, *item.first), art(manager.GetAddressable(*item.first)) {
        const MicroEventSetting& setting = *item.second;
        shown.config = item.first;
        shown.endTimestamp = setting.GetEndTimestamp(*item.first);
        shown.lastProgress = item.second->GetLastSeenProgress().GetValue();
        shown.target = setting.GetTarget();
        shown.step = setting.GetStep();
        shown.totalSteps = setting.GetTotalSteps();
    }

    Item item;
    ShownSkin skin;
    Addressable art;
    // Data for showing the reward, or null if there is no reward. The player already has the reward, but the counters on the map
    // don't include it until it has been shown.
    Zuzivaz::PopupData gift;
    Zuzivaz::PopupBundleData shown;
    bool isQuestRepeated = false;
    bool isRequested = false;   // the player has tapped the event to collect the reward

    template <class Popup, class Data> CommandEnumerator ShowPopup(const Data& data) const {
        PopupManager& popups = PopupManager::GetInstance();
        return isRequested ? popups.ShowPUAndWaitForClose<Popup>(data) : popups.ShowWhenFree<Popup>(data);
    }
};

CommandEnumerator MicroEventsManager::CheckCompletedGoals(Goals goals, Goals skipGoals) {
    if (!HasItems()) co_return;
    std::vector<std::shared_ptr<PaidGoal>> allPaid;
    Items toUpdate;
    for (const MicroEvent& microEvent : GetAllItems()) {
        if (!HasSetting(microEvent) || !microEvent.goal || !microEvent.goal->goal) continue;
        const auto isIn = [&](const Goals& kinds) { return std::ranges::find(kinds, *microEvent.goal->goal) != kinds.end(); };
        if ((!goals.empty() && !isIn(goals)) || isIn(skipGoals)) continue;
        const Item item = GetItem(microEvent);
        if (auto paid = Pay(item)) {
            allPaid.push_back(std::move(paid));
        } else if (*microEvent.goal->goal == MicroEvent::Goal::CollectWatermarks && item.second->IsActive(microEvent)) {
            toUpdate.push_back(item);
        }
    }
    for (const auto& paid : allPaid) co_yield ShowPaidGoal(paid);
    for (const Item& item : toUpdate) {
        if (auto* widget = UpdatableContents<MicroEvent>::Find<WatermarkUI>()) co_yield widget->UpdateProgress(item);
    }
}

CommandEnumerator MicroEventsManager::ShowCompleteGoal(Item item, bool isRequested) {
    const auto paid = Pay(item);
    if (!paid) co_return;
    paid->isRequested = isRequested;
    co_yield ShowPaidGoal(paid);
}

// --- Granting rewards

std::shared_ptr<MicroEventsManager::PaidGoal> MicroEventsManager::Pay(const Item& item) {
    const auto& [microEvent, setting] = item;
    const bool isDue = microEvent->goal && setting->IsRunning() && setting->ReachedTarget() && !setting->GetRewardClaimed();
    if (!isDue || !microEvent->IsValid()) return nullptr;
    const auto paid = std::make_shared<PaidGoal>(*this, item);
    const int repeats = microEvent->goal->repeatCount, left = setting->GetRepeatCount();
    SegmentationSetting& facts = GetPlayer().GetSettings().GetSegmentation();
    facts.UpdateFinishedME(microEvent->id);
    facts.UpdateFinishedME(microEvent->numericId);
    Grant(*paid, repeats < 1 ? -1 : repeats - left);

    if (!microEvent->chainedME.empty()) {
        facts.UpdateChainedME(microEvent->chainedME);
        const MicroEvent* next = GetNextStepInChain(*microEvent);
        const int leftover = -setting->GetRemainingProgressToTarget();
        if (next && leftover > 0 && next->goal && next->goal->goal == microEvent->goal->goal) {
            GetPlayer().GetSettings().GetMicroEvents().GetLeftoverProgress()[microEvent->chainedME].SetValue(leftover);
        }
    }
    if (left != 0) {
        setting->Repeat();
    } else {
        setting->ClaimReward();
        setting->DeactivateIfPossible(*microEvent, false, Placements::None, ItemEndReason::Claimed);
    }
    if (microEvent->isChained && microEvent->chainedME.empty()) paid->isQuestRepeated = TryRepeatQuest(*microEvent);
    return paid;
}

void MicroEventsManager::Grant(PaidGoal& paid, int goalRepeat) {
    using namespace AnalyticsDataDispatching;
    const auto& [microEvent, setting] = paid.item;
    const auto configured = setting->GetReward(*microEvent);
    if (!configured) return;
    Zuzivaz::GiftEffectData gift;
    gift.gift = {.goods = configured->UpdatedGoldCopy(0), .giftType = GiftType::Challenge1};
    AnalyticsItemReceivedData record(ItemAction::Bonus, ItemReceivedReason::EventGoalComplete,
                                     ItemReceivedReasonGroup::EventComplete);
    record.SetMEId(microEvent->numericId)
        .SetMEVariantId(microEvent->variantId)
        .SetMEImpressionId(setting->GetImpressionId().GetValue())
        .SetMEGoalTarget(setting->GetTarget())
        .SetMEGoalCurrent(setting->GetProgressToTarget())
        .SetMEGoalRepeat(goalRepeat)
        .SetMEGoalType(std::string(Engine::ToName(*microEvent->goal->goal)))
        .SetMEGoalRepeatTarget(static_cast<int>(microEvent->goal->target));
    if (HasChain(*microEvent)) record.SetMEQuestRun(GetQuestRun(*microEvent));
    GetPlayer().GetConsumables().GrantUnseen(std::move(record), gift.gift.goods);
    if (!gift.gift.goods.IsEmpty()) paid.gift = std::move(gift);
}

// How often the chain has started, including the current run. Saved under the last step of the chain.
int MicroEventsManager::GetQuestRun(const MicroEvent& microEvent) const {
    const MicroEvent* last = &microEvent;
    for (int i = 0; i < maxChainLength; ++i) {
        const MicroEvent* next = GetNextStepInChain(*last);
        if (!next) break;
        last = next;
    }
    Setting<int>& run = GetPlayer().GetProgress().GetMEQuestRepeatCount()[last->numericId];
    if (!run.IsModified()) run.SetValue(1);
    return run.GetValue();
}

bool MicroEventsManager::TryRepeatQuest(const MicroEvent& lastStep) {
    const int run = GetQuestRun(lastStep), runs = lastStep.questRunsCount.value_or(0);
    Setting<int>& count = GetPlayer().GetProgress().GetMEQuestRepeatCount()[lastStep.numericId];
    if (runs == -1 || run < runs) {
        std::vector<const MicroEvent*> steps;
        for (const MicroEvent* step = &lastStep; step && std::ssize(steps) < maxChainLength; step = GetPreviousStep(*step)) {
            steps.push_back(step);
        }
        count.SetValue(run + 1);
        GetPlayer().GetSettings().GetSegmentation().ResetChainedME(steps);
        return true;
    }
    const Items active = GetActive();
    const auto announcer =
        std::ranges::find(active, lastStep.announcerNumericId, [](const Item& item) { return item.first->numericId; });
    if (announcer != active.end()) announcer->second->Deactivate(*announcer->first, Placements::None, "ChainedME");
    count.Reset();
    return false;
}

// --- Showing rewards

CommandEnumerator MicroEventsManager::ShowPaidGoal(std::shared_ptr<PaidGoal> paid) {
    UpdatableContents<MicroEvent>::RefreshAll();
    const MicroEvent& microEvent = *paid->item.first;
    const bool isForWatermarks = microEvent.goal->goal == MicroEvent::Goal::CollectWatermarks;
    co_yield isForWatermarks ? ShowRewardOnMap(paid) : ShowReward(paid);
    if (paid->isQuestRepeated) co_yield GetTriggersManager().QueueForegroundTrigger(false);
    if (!microEvent.chainedME.empty()) co_yield ShowNextStep(microEvent.chainedME);
}

CommandEnumerator MicroEventsManager::ShowReward(std::shared_ptr<PaidGoal> paid) {
    if (!paid->gift) co_return;
    const auto content = DataFramework::Get<AddressableManager>();
    const auto art = std::static_pointer_cast<const MicroEventAddressable>(paid->art);
    if (art && content->HasKey(art->GetEventGoalCompleteSpriteAddress())) {
        co_yield Commands::WaitForCall([=](Commands::Done done) {
            const auto take = [=](const Engine::SpriteRef& picture) {
                paid->shown.backgroundReward = picture;
                done();
            };
            content->LoadAddressableAsset<Engine::Sprite>(art->GetEventGoalCompleteSpriteAddress(), take, done);
        });
    }
    if (paid->shown.backgroundReward) {
        const std::string& tag = paid->item.first->rewardTag;
        paid->shown.bundle = paid->gift.As<Zuzivaz::GiftEffectData>()->gift.goods;
        paid->shown.rewardText = tag.empty() ? tag : Translate(tag);
        co_yield paid->ShowPopup<Zuzivaz::PopupBundleReward>(paid->shown);
    } else {
        co_yield paid->ShowPopup<Zuzivaz::GiftEffect>(paid->gift);
    }
}

// The reward comes out of the event's widget on the map. So this first switches to the map.
CommandEnumerator MicroEventsManager::ShowRewardOnMap(std::shared_ptr<PaidGoal> paid) {
    if (!IsOnMapPage()) {
        const auto gift = paid->gift.As<Zuzivaz::GiftEffectData>();
        if (gift) gift->gift.goods.MarkAsSeen();   // update the counters now, because the player may stay on another page
        co_yield MoveToMapPage();
    }
    if (auto* widget = UpdatableContents<MicroEvent>::Find<WatermarkUI>()) {
        co_yield widget->ShowReward(paid->item, paid->gift, paid->shown.lastProgress);
    } else {
        co_yield ShowReward(paid);
    }
}

CommandEnumerator MicroEventsManager::MoveToMapPage() {
    co_yield Commands::WaitWhile([] {
        return PopupManager::GetInstance().IsPlayerBusy() || GetPlayer().GetProgress().GetTileSetEvent().IsInLevel();
    });
    // TileSetEventsFirstSessionSuccessFTUE is followed by a second tutorial on the same page. Stay on that page until the second
    // tutorial has started.
    constexpr int secondLessonTimeout = 300;   // frames
    co_yield Commands::WaitWhile([] {
        const FTUEManager& lessons = *FTUEManager::GetInstance();
        return lessons.HasPlayedFTUE<TileSetEventsFirstSessionSuccessFTUE>() &&
               !lessons.HasPlayedFTUE<TileSetEventsFirstRefreshFTUE>();
    }, secondLessonTimeout);
    constexpr int longestMove = 120;     // frames
    co_yield Commands::WaitForSeconds(1);
    mapPageWanted();
    co_yield Commands::WaitWhile([] { return !IsOnMapPage(); }, longestMove);
    co_yield Commands::WaitForSeconds(0.8);
}

// Opens the popup for the next step of a chain. If something else is open, the popup appears later.
CommandEnumerator MicroEventsManager::ShowNextStep(std::string id) {
    const auto fits = [](const TriggerConditionData& triggers) {
        return triggers.onMenu == true || triggers.returnToMenu.onLevelWon == true;
    };
    TriggerItems next = UpdateAvailableItems(fits, {});
    std::erase_if(next, [&](const auto& item) { return item.first->id != id; });
    if (next.empty()) {
        for (const auto& [microEvent, setting] : GetActiveOrAvailable()) {
            if (next.empty() && microEvent->id == id) next.emplace_back(microEvent, setting);
        }
    }
    if (!next.empty()) GetTriggersManager().TryShowItemPopup(next, {.isRequested = false}, {});
    co_yield Commands::WaitWhile([triggers = Engine::Hold(&GetTriggersManager())] { return triggers->IsShowingPopups(); });
}

}  // namespace Corvex

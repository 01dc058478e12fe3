#include "game/play/popups/entry/PreLevelBoosters.h"

#include <algorithm>
#include <set>
#include <utility>

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/board/content/LevelContext.h"
#include "game/board/content/LevelData.h"
#include "game/board/model/GameModel.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/events/Challenges.h"
#include "game/events/EventManager.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/play/popups/PopupBoosterSale.h"
#include "game/play/popups/PopupBuyBundles.h"
#include "game/play/popups/entry/TutorialChoice.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/BoosterSaleSetting.h"
#include "game/state/events/LuckyStreakSetting.h"
#include "game/state/events/PLBAdsSetting.h"
#include "game/state/events/SuperBoosterSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/tutorials/FTUEManager.h"

namespace Corvex::Zuzivaz {

using AnalyticsDataDispatching::AnalyticsItemReceivedData;
using AnalyticsDataDispatching::ItemAction;
using AnalyticsDataDispatching::ItemReceivedReason;
using AnalyticsDataDispatching::ItemReceivedReasonGroup;

REGISTER_COMPONENT(PreLevelBoosters)

namespace {

struct LuckyStreakReward {
    std::string_view id;   // name in the event's configuration
    BoostTypes booster;
};
constexpr LuckyStreakReward luckyStreakRewards[] = {
    {"Highlight", BoostTypes::LuckyStreakHighlight},
    {"Bomb", BoostTypes::LuckyStreakBomb},
    {"Hint", BoostTypes::LuckyStreakHint},
    {"UniqueExtraCombo", BoostTypes::LuckyStreakUniqueExtraCombo},
    {"Doggie", BoostTypes::Bunny},
    {"ScoreBooster", BoostTypes::ScoreMultiplier},
};

// Tells analytics that the player uses free boosters in a level. They were never in the player's stock: an "immediate good" is used
// at once.
void ReportFreeBoosters(ItemReceivedReason reason, const std::set<ImmediateGoodType>& boosters) {
    if (boosters.empty()) return;
    const AnalyticsItemReceivedData record(ItemAction::Use, reason, ItemReceivedReasonGroup::PrelevelScreen);
    GetPlayer().GetConsumables().UpdateVirtualGoods(record, /*goods=*/{}, boosters);
}

// There is a daily task to use boosters. It counts boosters from the player's stock by itself, but not those that they have got for
// watching a video. Call this if the player uses any of these.
void CountVideoBoostersForDailyTask() {
    const auto challenges = DataFramework::Get<Challenges>();
    challenges->IncreaseProgress(ChallengeType::UseBoost, 1);
    challenges->ApplyDailyChallengeProgress();
}

// Returns what players can buy before a level if they have run out of this booster.
std::optional<Bundle> FindBundle(const BoosterKind& kind) {
    const auto bundleIdField = kind.bundleId;   // the configuration has a field for each kind of booster
    const std::string& id = GetConfiguration().ui.playPopup.*bundleIdField;
    auto bundle = GetConfiguration().GetBundleById(id);
    Assertions::Assert::IsTrue(bundle.has_value(), "bundle (" + id + ") is null");
    return bundle;
}

}  // namespace

void PreLevelBoosters::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, slots); }

void PreLevelBoosters::OnCreate() {
    for (const auto& slot : slots) {
        slot->GetSelection().GetButton().clicked.Add(*this, [this, slot] { OnSlotTapped(*slot); });
    }
    GetPlayer().GetConsumables().boostChanged.Add(*this, [this](auto&) { ShowStock(); });
}

InterfaceBoost& PreLevelBoosters::GetSlot(BoostTypes type) const {
    return **std::ranges::find_if(slots, [type](const auto& slot) { return slot->GetKind().type == type; });
}

bool PreLevelBoosters::IsForced(const InterfaceBoost& slot) const {
    return std::ranges::find(forcedSlots, &slot) != forcedSlots.end();
}

// Called when the popup before a level opens. It has a slot for each booster, in which the player can select it for the level.
void PreLevelBoosters::Open(const LevelData& level, const LevelContext& context) {
    isUsed = false;
    presetBoosters.clear();
    forcedSlots.clear();
    slotInTutorial = nullptr;
    for (const auto& slot : slots) {
        const BoosterKind& kind = slot->GetKind();
        slot->bundle = FindBundle(kind);
        slot->ResetUI();
        const bool isUsable = kind.IsIntroduced() && GameModel::CanHold(level, kind.type);   // the level may have too few tiles
        slot->SetEnabled(isUsable);
    }
    // For some players, the flashlight isn't a booster, but has a button below the board.
    const bool isFlashlightAvailable = TutorialChoice::IsFlashlightBoosterAvailable(level, context);
    GetSlot(flashlight).GetObject().SetActive(isFlashlightAvailable);
    ShowStock();
    GiveLuckyStreakRewards(level, context);
}

// Players who win several levels in a row have a lucky streak. As long as it lasts, they get free boosters in each level.
void PreLevelBoosters::GiveLuckyStreakRewards(const LevelData& level, const LevelContext& context) {
    const LuckyStreakSetting& streak = GetPlayer().GetProgress().GetEvent<LuckyStreakSetting>();
    if (!streak.IsLuckyStreakAvailable() || streak.GetLuckyStreakLevel() < 1) return;
    const int city = level.worldLevelIndex.worldIndex;
    if (!streak.CountsForStreak(context, city)) return;   // for example, levels of earlier cities are too easy
    for (const std::string& id : streak.GetCurrentRewards()) {
        const auto reward = std::ranges::find(luckyStreakRewards, id, &LuckyStreakReward::id);
        if (reward == std::end(luckyStreakRewards)) {
            Engine::Log::Warning("Unknown Lucky Streak Boost: {}", id);
            continue;
        }
        AddForFree(reward->booster);
        // Players can add boosters of their own. But a second flashlight would have no effect, so don't let them spend one.
        const bool isFlashlight = reward->booster == BoostTypes::LuckyStreakHighlight;
        if (isFlashlight) BlockFlashlightSlot();
    }
}

// The player has got a free flashlight for their lucky streak. Its slot shows that, and no longer reacts to taps.
void PreLevelBoosters::BlockFlashlightSlot() {
    InterfaceBoost& slot = GetSlot(flashlight);
    slot.Select();
    slot.SetSelectedByLuckyStreak(true);
    forcedSlots.push_back(&slot);
}

void PreLevelBoosters::SelectForFree(InterfaceBoost& slot, bool isFromVideo) {
    AddForFree(slot.GetKind().type);
    slot.Select(isFromVideo);
    forcedSlots.push_back(&slot);
}

// Called when a tutorial about a booster starts. If `isForced` is true, the player can't deselect the booster, because players who
// don't know it yet may tap twice by accident.
void PreLevelBoosters::OfferInTutorial(InterfaceBoost& slot, bool isForced) {
    slotInTutorial = &slot;
    if (isForced) forcedSlots.push_back(&slot);
    slot.SetEnabled(true);
    ShowStock();
}

// Updates in each slot how many boosters the player has, and how long the booster is unlimited.
void PreLevelBoosters::ShowStock() {
    for (const auto& slot : slots) {
        if (slot->IsLocked()) continue;
        const BoosterKind& kind = slot->GetKind();
        const int minAmount = slotInTutorial == &*slot ? 1 : 0;   // a tutorial gives the player at least one booster
        slot->SetAmountAndUnlimitedTime(std::max(minAmount, GetPlayer().GetConsumables().GetBoostAmount(kind.type)),
                                        GetPlayer().GetConsumables().GetUnlimitedTimeLeft(kind.unlimitedGood));
    }
}

// Updates the remaining time of unlimited boosters.
Engine::Routine PreLevelBoosters::RefreshEachSecond() {
    while (true) {
        ShowStock();
        co_await Engine::Seconds{1};
    }
}

// Selects or deselects the booster. If the player has run out of it, offers to buy more.
void PreLevelBoosters::OnSlotTapped(InterfaceBoost& slot) {
    FTUEManager::GetInstance()->StepFTUE(FTUEGameState::Interaction);   // a tutorial may wait for this tap
    // Some players tap the booster again and again when a tutorial points at it. This mustn't deselect it.
    constexpr double longestDoubleTap = 0.5;
    const bool isInTutorial = slotInTutorial == &slot;
    const double now = Engine::Clock::GetWatchedTime();
    const bool isDoubleTap = isInTutorial && now < lastTapInTutorial + longestDoubleTap;
    if (isInTutorial) lastTapInTutorial = now;
    const bool mustStaySelected = slot.IsSelected() && (IsForced(slot) || isDoubleTap);
    if (isUsed || mustStaySelected || slot.IsUnlimitedTime() || slot.IsLocked()) return;
    if (slot.IsSelected()) {
        slot.Deselect();
    } else if (slot.GetAmount() > 0) {
        slot.Select();
    } else if (PopupBuyBundles::UseBundlePurchasing()) {
        OpenBundlePopup(slot);
    } else {
        OpenSalePopup(slot);
    }
}

// Called when the player has tapped a booster that they have run out of. Opens a popup in which they can buy several at once, or
// watch a video to get some. It is only for players in an experiment.
void PreLevelBoosters::OpenBundlePopup(InterfaceBoost& slot) {
    BuyBundlesData data;
    data.selectedBundleType = slot.GetKind().good;
    data.onClose = [slot = Engine::Handle(slot)] {
        const bool isBought = slot && GetPlayer().GetConsumables().GetBoostAmount(slot->GetKind().type) > 0;
        if (isBought) slot->Select();
    };
    Popup::PopupManager::GetInstance().ShowPopup<PopupBuyBundles>(Popup::OpenFlags::None, data);
}

// Called when the player has tapped a booster that they have run out of. Opens a popup that sells it. If they buy it, the popup
// also selects it for the level, and lets it fly to the slot.
void PreLevelBoosters::OpenSalePopup(InterfaceBoost& slot) {
    PopupBoosterSaleData data;
    data.selectedBundleType = slot.GetKind().good;
    data.boosterButton = slot;
    // During an event, players get special offers for boosters. This starts or ends the event if that is due. The command never
    // waits, so it is over before the next line.
    BoosterSaleSetting& sale = GetPlayer().GetProgress().GetEvent<BoosterSaleSetting>();
    CommandLibrary::Commands::RunOn(DataFramework::Get<EventManager>()->TryActivateEvent(sale), *this);
    const bool isOnSale = !PopupBoosterSale::GetBundleIdOnSale(data.selectedBundleType).empty();
    if (!isOnSale && slot.bundle) data.boosterBundleId = slot.bundle->id;   // if this stays empty, the popup asks the event
    Popup::PopupManager::GetInstance().ShowPopup<PopupBoosterSale>(Popup::OpenFlags::None, data);
}

// Returns where the player has got this booster from, if they use it in the level that is about to start. Boosters can be free, for
// example because of a video. Returns Source::None if the player doesn't use the booster.
PreLevelBoosters::Source PreLevelBoosters::FindSource(const BoosterKind& kind) const {
    const InterfaceBoost& slot = GetSlot(kind);
    UserConsumables& goods = GetPlayer().GetConsumables();
    if (slot.IsLocked()) return Source::None;
    const bool isFreeInTutorial = slotInTutorial == &slot && slot.IsSelected();
    // Unlimited boosters are always used. But players who don't know the booster yet have to select it, in its tutorial.
    const bool isUnlimited = kind.IsIntroduced() && slot.IsUnlimitedTime();
    if (isFreeInTutorial || isUnlimited) return Source::TutorialOrUnlimited;
    if (goods.*kind.hasBoosterFromVideo) return Source::Video;
    if (slot.IsSelectedByLuckyStreak()) return Source::LuckyStreak;
    // The game itself selects free boosters, and the player can't deselect them ("forced"). So they never cost one from the stock.
    const bool isChosenByPlayer = slot.IsSelected() && !IsForced(slot);
    return isChosenByPlayer && goods.GetBoostAmount(kind.type) > 0 ? Source::Stock : Source::None;
}

// Called when the player starts the level. `context` tells the level which boosters it has. Those that aren't free are taken from
// the player's stock.
void PreLevelBoosters::Use(LevelContext& context) {
    isUsed = true;
    context.boosts = presetBoosters;   // free boosters from videos and from a lucky streak; the loop below adds the others
    context.boostsForVideos.clear();
    UserConsumables::Goods usedFromStock;
    std::set<ImmediateGoodType> usedFromVideos, usedFromLuckyStreak;   // only reported to analytics
    for (const BoosterKind& kind : boosterKinds) {
        switch (FindSource(kind)) {
            case Source::None: break;   // the player doesn't use this booster
            case Source::TutorialOrUnlimited: context.boosts.push_back(kind.type); break;
            case Source::Stock:
                context.boosts.push_back(kind.type);
                usedFromStock[kind.good] = 1;
                break;
            case Source::Video:   // already in presetBoosters
                context.boostsForVideos.push_back(kind.type);
                usedFromVideos.insert(kind.immediateGood);
                break;
            case Source::LuckyStreak:   // already in presetBoosters
                usedFromLuckyStreak.insert(kind.immediateGood);
                break;
        }
        // If the slot is locked, the player keeps a booster from a video for a level in which they can use it.
        if (!GetSlot(kind).IsLocked()) GetPlayer().GetConsumables().*kind.hasBoosterFromVideo = false;
    }
    GetPlayer().GetConsumables().TakeBoostersIntoLevel(usedFromStock);
    ReportFreeBoosters(ItemReceivedReason::RewardedAd, usedFromVideos);
    if (!usedFromVideos.empty()) CountVideoBoostersForDailyTask();   // the task counts boosters from the stock by itself
    ReportFreeBoosters(ItemReceivedReason::LuckyStreak, usedFromLuckyStreak);
}

// Called if the level couldn't start. Gives the player back the boosters that were taken from their stock, and those that they
// have got for watching videos. Calling this again has no effect.
void PreLevelBoosters::RefundBoosters(const LevelData& level, LevelContext& context) {
    GetPlayer().GetConsumables().ReturnBoostersFromLevel();

    // When the player tapped "Play", the boosters from videos counted as used, and the videos became available again. This takes
    // both back: the player still has the boosters, and has watched the videos.
    const auto fromVideos = std::exchange(context.boostsForVideos, {});
    for (const BoosterKind& kind : boosterKinds) {
        if (!std::ranges::count(fromVideos, kind.type)) continue;
        GetPlayer().GetConsumables().*kind.hasBoosterFromVideo = true;
        GetPlayer().GetProgress().GetEvent<PLBAdsSetting>().AddWatched(level.absoluteLevelNumber, kind.video);
    }
    // The player earns a super booster by several wins, and loses it if they don't win a level. This level doesn't count.
    GetPlayer().GetProgress().GetEvent<SuperBoosterSetting>().SetBoosterIsActiveInLevel(false);
}

}  // namespace Corvex::Zuzivaz

#include "game/play/popups/entry/PreLevelBoosters.h"

#include <algorithm>
#include <set>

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
#include "game/events/LuckyStreakManager.h"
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

// Reports to analytics that boosters are used, and takes `goodsFromStock` from the player. Free boosters are only reported.
void TakeAndReport(ItemReceivedReason reason, const std::set<ImmediateGoodType>& freeGoods,
                   const UserConsumables::Goods& goodsFromStock) {
    if (freeGoods.empty() && goodsFromStock.empty()) return;
    const AnalyticsItemReceivedData record(ItemAction::Use, reason, ItemReceivedReasonGroup::PrelevelScreen);
    GetPlayer().GetConsumables().UpdateVirtualGoods(record, {}, freeGoods, goodsFromStock);
}

}  // namespace

void PreLevelBoosters::Describe(Engine::Fields& fields) { AUTHORED(fields, slots); }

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

// Called when the popup opens for a level. Locks the slots of boosters that the player doesn't know yet, or that have no effect in
// this level.
void PreLevelBoosters::Open(const LevelData& level, const LevelContext& context) {
    GameConfigurationWrapper& configuration = GetConfiguration();
    isUsed = false;
    presetBoosters.clear();
    forcedSlots.clear();
    slotInTutorial = nullptr;
    slotToBuy = nullptr;
    for (const auto& slot : slots) {
        const BoosterKind& kind = slot->GetKind();
        const auto bundleIdField = kind.bundleId;   // the configuration has a field for each kind of booster
        const std::string& id = configuration.ui.playPopup.*bundleIdField;
        slot->bundle = configuration.GetBundleById(id);   // what the player can buy here
        Assertions::Assert::IsTrue(slot->bundle.has_value(), "bundle (" + id + ") is null");
        slot->ResetUI();
        slot->SetEnabled(kind.IsIntroduced() && GameModel::CanHold(level, kind.type));
    }
    const bool isFlashlightAvailable = TutorialChoice::IsFlashlightBoosterAvailable(level, context);
    GetSlot(flashlight).GetObject().SetActive(isFlashlightAvailable);
    ShowStock();
    GiveLuckyStreakRewards(level, context);
}

// In a lucky streak, players get free boosters for winning several levels in a row. They can add boosters of their own. But a
// second flashlight would have no effect. So its slot is selected, and they can't waste one of their own.
void PreLevelBoosters::GiveLuckyStreakRewards(const LevelData& level, const LevelContext& context) {
    const LuckyStreakSetting& streak = GetPlayer().GetProgress().GetEvent<LuckyStreakSetting>();
    if (!streak.IsLuckyStreakAvailable() || streak.GetLuckyStreakLevel() < 1) return;
    const int city = level.worldLevelIndex.worldIndex;
    if (!DataFramework::Get<LuckyStreakManager>()->IsLuckyStreakLevel(context, city, /*checkProgress=*/false)) return;
    for (const std::string& id : streak.GetCurrentRewards()) {
        const auto reward = std::ranges::find(luckyStreakRewards, id, &LuckyStreakReward::id);
        if (reward == std::end(luckyStreakRewards)) {
            Engine::Log::Warning("Unknown Lucky Streak Boost: {}", id);
            continue;
        }
        AddForFree(reward->booster);
        const bool isFlashlight = reward->booster == BoostTypes::LuckyStreakHighlight;   // it highlights free tiles
        if (!isFlashlight) continue;
        InterfaceBoost& slot = GetSlot(flashlight);
        slot.Select();
        slot.SetSelectedByLuckyStreak(true);
        forcedSlots.push_back(&slot);
    }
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
        const int freeAmount = slotInTutorial == &*slot ? 1 : 0;
        slot->SetAmountAndUnlimitedTime(std::max(freeAmount, GetPlayer().GetConsumables().GetBoostAmount(kind.type)),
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
    if (isUsed || (IsForced(slot) && slot.IsSelected()) || slot.IsUnlimitedTime() || slot.IsLocked()) return;
    if (slot.IsSelected()) {
        slot.Deselect();
    } else if (slot.GetAmount() > 0) {
        slot.Select();
    } else {
        Buy(slot);
    }
}

// Opens a popup that sells the booster. If the player buys it, `finish` selects it when it has arrived in its slot.
void PreLevelBoosters::Buy(InterfaceBoost& slot) {
    SelectBought();   // another booster may still be flying to its slot; selects it now
    slotToBuy = &slot;
    const auto finish = [self = Engine::Handle(this), slot = &slot](bool isBought) {
        if (!self || self->slotToBuy != slot) return;   // the player has tapped another slot since, or started the level
        if (isBought) self->SelectBought();
        self->slotToBuy = nullptr;
    };
    if (PopupBuyBundles::UseBundlePurchasing()) {
        BuyBundlesData data;
        data.selectedBundleType = slot.GetKind().good;
        // This popup doesn't tell whether the player has bought something. SelectBought() only selects boosters that they own.
        data.onClose = [finish] { finish(/*isBought=*/true); };
        Popup::PopupManager::GetInstance().ShowPopup<PopupBuyBundles>(Popup::OpenFlags::None, data);
        return;
    }
    PopupBoosterSaleData data;
    data.selectedBundleType = slot.GetKind().good;
    data.boosterButton = slot;
    // The sale may have started or ended since the popup opened. The command updates it at once, before the next line.
    BoosterSaleSetting& sale = GetPlayer().GetProgress().GetEvent<BoosterSaleSetting>();
    CommandLibrary::Commands::RunOn(DataFramework::Get<EventManager>()->TryActivateEvent(sale), *this);
    const bool isOnSale = !PopupBoosterSale::GetBundleIdOnSale(data.selectedBundleType).empty();
    if (!isOnSale && slot.bundle) data.boosterBundleId = slot.bundle->id;
    data.onFinish = finish;
    Popup::PopupManager::GetInstance().ShowPopup<PopupBoosterSale>(Popup::OpenFlags::None, data);
}

void PreLevelBoosters::SelectBought() {
    const auto slot = std::exchange(slotToBuy, nullptr);
    const bool isBought = slot && GetPlayer().GetConsumables().GetBoostAmount(slot->GetKind().type) > 0;
    if (isBought && !slot->IsSelected()) slot->Select();
}

// Returns where the level gets this booster from, or Source::None if the player doesn't use it.
PreLevelBoosters::Source PreLevelBoosters::FindSource(const BoosterKind& kind) const {
    const InterfaceBoost& slot = GetSlot(kind);
    UserConsumables& goods = GetPlayer().GetConsumables();
    if (slot.IsLocked()) return Source::None;
    const bool isFreeInTutorial = slotInTutorial == &slot && slot.IsSelected();
    // A tutorial can offer a booster that the player doesn't know yet. They only use it if they select it, even if it is unlimited.
    const bool isUnlimited = kind.IsIntroduced() && slot.IsUnlimitedTime();
    if (isFreeInTutorial || isUnlimited) return Source::TutorialOrUnlimited;
    if (goods.*kind.hasBoosterFromVideo) return Source::Video;
    if (slot.IsSelectedByLuckyStreak()) return Source::LuckyStreak;
    const bool isChosenByPlayer = slot.IsSelected() && !IsForced(slot);   // the game itself selects free boosters ("forced")
    return isChosenByPlayer && goods.GetBoostAmount(kind.type) > 0 ? Source::Stock : Source::None;
}

// Called when the player starts the level. Tells the level which boosters it has, and takes those that aren't free from the
// player's stock.
void PreLevelBoosters::Use(LevelContext& context) {
    SelectBought();   // the player may tap "Play" while the booster is still flying to its slot
    isUsed = true;
    context.boosts = presetBoosters;   // from videos and a lucky streak; the player can't deselect them
    context.boostsFromStock.clear();
    context.boostsForVideos.clear();
    UserConsumables::Goods goodsFromStock;
    std::set<ImmediateGoodType> goodsFromVideos, goodsFromLuckyStreak;   // for analytics; they were never in the stock
    for (const BoosterKind& kind : boosterKinds) {
        const Source source = FindSource(kind);
        if (source == Source::TutorialOrUnlimited || source == Source::Stock) context.boosts.push_back(kind.type);
        if (source == Source::Stock) {
            context.boostsFromStock.push_back(kind.type);
            goodsFromStock[kind.good] = 1;
        } else if (source == Source::Video) {
            context.boostsForVideos.push_back(kind.type);
            goodsFromVideos.insert(kind.immediateGood);
        } else if (source == Source::LuckyStreak) {
            goodsFromLuckyStreak.insert(kind.immediateGood);
        }
        // If the slot is locked, the player keeps a booster from a video for a level in which they can use it.
        if (!GetSlot(kind).IsLocked()) GetPlayer().GetConsumables().*kind.hasBoosterFromVideo = false;
    }
    TakeAndReport(ItemReceivedReason::ConsumeBoost, /*freeGoods=*/{}, goodsFromStock);
    TakeAndReport(ItemReceivedReason::RewardedAd, goodsFromVideos, /*goodsFromStock=*/{});
    if (!goodsFromVideos.empty()) {   // Challenges only notices by itself when boosters from the player's stock are used
        const auto challenges = DataFramework::Get<Challenges>();
        challenges->IncreaseProgress(ChallengeType::UseBoost, 1);
        challenges->ApplyDailyChallengeProgress();
    }
    TakeAndReport(ItemReceivedReason::LuckyStreak, goodsFromLuckyStreak, /*goodsFromStock=*/{});
}

// Called if the level couldn't start. Gives the player back the boosters that were taken from their stock, and those that they
// watched a video for. Calling this again has no effect.
void PreLevelBoosters::RefundBoosters(const LevelData& level, LevelContext& context) {
    UserConsumables::Goods goods;
    for (const auto boost : std::exchange(context.boostsFromStock, {})) {
        if (const auto good = UserConsumables::GetBoostGoodType(boost)) ++goods[*good];
    }
    // For analytics, this is the opposite of Use(), which takes the boosters with the same reason.
    const AnalyticsItemReceivedData reason(ItemAction::Bonus, ItemReceivedReason::ConsumeBoost,
                                           ItemReceivedReasonGroup::ConsumeBoost);
    if (!goods.empty()) GetPlayer().GetConsumables().UpdateVirtualGoods(reason, goods);
    // The start of the level has marked boosters from videos as used, and has forgotten which videos the player has watched.
    const auto fromVideos = std::exchange(context.boostsForVideos, {});
    for (const BoosterKind& kind : boosterKinds) {
        if (!std::ranges::count(fromVideos, kind.type)) continue;
        GetPlayer().GetConsumables().*kind.hasBoosterFromVideo = true;
        GetPlayer().GetProgress().GetEvent<PLBAdsSetting>().AddWatched(level.absoluteLevelNumber, kind.video);
    }
    // The level hasn't started, so the super booster isn't used up.
    GetPlayer().GetProgress().GetEvent<SuperBoosterSetting>().SetBoosterIsActiveInLevel(false);
}

}  // namespace Corvex::Zuzivaz

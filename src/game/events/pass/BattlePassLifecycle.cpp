#include "game/events/pass/BattlePassLifecycle.h"

#include "engine/core/Clock.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/events/BattlePassManager.h"
#include "game/events/EventManager.h"
#include "game/events/pass/BattlePassEnterButton.h"
#include "game/events/pass/BattlePassPopups.h"
#include "game/events/pass/PopupBattlePassPage.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GiftEffect.h"
#include "game/state/events/BattlePassSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/tutorials/EventTutorials.h"
#include "game/tutorials/FTUEManager.h"

namespace Corvex {

using namespace AnalyticsDataDispatching;
using Assertions::Assert;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Engine::Clock;
using Popup::PopupManager;
using Zuzivaz::PopupBattlePassPageV2;

namespace {

constexpr int pictureTimeout = 180, buttonTimeout = 60;   // in frames

BattlePassSetting& GetPass() { return GetPlayer().GetProgress().GetEvent<BattlePassSetting>(); }

// New players don't get a city pass until they have reached its minimum level, or the second city.
bool HasUnlockedPass(const CorvexEvent& event) {
    const UserProgress& progress = GetPlayer().GetProgress();
    const bool hasReachedSecondCity = progress.GetMaxWorld() > 0;
    return hasReachedSecondCity || progress.GetMaxLevel() >= dynamic_cast<const BattlePass&>(event).minLevel;
}

}  // namespace

// The city pass is an event in which players collect points for gifts. Players who buy its golden ticket get more gifts.
// Called when the player is on the map. Starts or ends the city pass if it is time for that, and shows popups about it.
CommandEnumerator BattlePassLifecycle::Check() {
    manager.UpdateState();
    switch (manager.GetBPState()) {
        case BattlePassState::Unknown: co_return;   // the server hasn't sent the calendar of events yet
        case BattlePassState::Idle: co_yield StartNextPass(); break;
        case BattlePassState::Ended: co_yield ShowPassEnd(); break;
        case BattlePassState::Running:
            if (!GetPass().GetIntroduced()) {   // the player hasn't seen the announcement yet
                co_yield ShowNewPass();
            } else if (ShouldRemindOfTicket()) {
                co_yield RemindOfTicket();
            }
            break;
    }
    co_yield ShowTutorial();   // does nothing if the player has seen it, or if no city pass is running
}

// Players can buy a golden ticket for the city pass, an event with gifts, and get more gifts with it. Tells the player that they
// can only buy this ticket for a few more days.
CommandEnumerator BattlePassLifecycle::RemindOfTicket() {
    Zuzivaz::BattlePassTicketPurchasePopupData data;
    data.onSeen = [this] { wasTicketReminderShown = true; };   // if another popup replaces the reminder, it comes again
    data.placement = Zuzivaz::BattlePassTicketPurchasePopupData::Placement::DayLeftPU;
    co_yield PopupManager::GetInstance().ShowIfFree<Zuzivaz::PopupBattlePassDayLeft>(data);
}

// --- Starting a city pass

// Starts the next city pass, and announces it to the player. Does nothing if none is due, or if the player is still too new for it.
CommandEnumerator BattlePassLifecycle::StartNextPass() {
    const auto announce = [this] { return ShowNewPass(); };
    return DataFramework::Get<EventManager>()->TryActivateEvent(GetPass(), Placements::None, HasUnlockedPass, announce);
}

// Announces a city pass that has just started. If its pictures can't be loaded in time, the announcement follows later, because the
// city pass doesn't count as introduced until the player has seen it.
CommandEnumerator BattlePassLifecycle::ShowNewPass() {
    manager.UpdateState();
    manager.LoadArt();
    co_yield Commands::WaitWhile([this] { return !manager.IsAddressableReady(); }, pictureTimeout);
    if (!manager.IsAddressableReady() || !manager.HasBattlePass()) co_return;
    Zuzivaz::BattlePassEnterPopupData data;
    data.onSeen = [] { GetPass().SetIntroduced(true); };
    data.title = manager.GetBPConfig()->battlePassNameLocalTag;
    co_yield PopupManager::GetInstance().ShowIfFree<Zuzivaz::PopupBattlePassEnter>(data);
}

// Starts the tutorial if the player hasn't seen it yet. The tutorial shows the first gift, so it is skipped if the player has
// already claimed that gift, or if the page would open at a later stage. Ends when the tutorial is over and all popups are closed.
CommandEnumerator BattlePassLifecycle::ShowTutorial() {
    FTUEManager& lessons = *FTUEManager::GetInstance();
    const bool isAnnounced = manager.GetBPState() == BattlePassState::Running && GetPass().GetIntroduced();
    if (!isAnnounced || !lessons.IsDue<BattlePassFTUE>()) co_return;
    if (manager.GetCurrentLevel() > 0 || GetPass().IsFreeRewardCollected(0)) co_return;
    const auto getButton = [] {
        const auto& widget = BattlePassEnterButton::GetInstance();
        return widget && widget->GetObject().IsActive() ? widget->GetComponentInChildren<Engine::Button>() : nullptr;
    };
    co_yield Commands::WaitWhile([getButton] { return !getButton() || PopupManager::IsAnimating(); }, buttonTimeout);
    // The tutorial doesn't start without the button, or if the player is busy. It stays due, so it starts another time.
    lessons.TryStartFTUE<BattlePassFTUE>(Attention::IfPlayerIsFree(),
                                         [&](BattlePassFTUE& tutorial) { tutorial.button = getButton(); });
    co_yield Commands::WaitForFrames(1);   // also if the tutorial hasn't started
    co_yield Commands::WaitWhile([] { return FTUEManager::GetInstance()->IsRunningFTUE<BattlePassFTUE>(); });
    co_yield Commands::WaitWhile([] { return PopupManager::GetInstance().HasOpenPopup(); });
}

// Whether to remind the player to buy the golden ticket before the city pass ends.
// The reminder isn't possible until the store knows the price.
bool BattlePassLifecycle::ShouldRemindOfTicket() const {
    if (!manager.IsPurchasable() || wasTicketReminderShown || !Zuzivaz::PopupBattlePassTicketPurchase::GetProduct()) return false;
    return manager.GetRemainTimeSpan() < std::chrono::days(manager.GetBPConfig()->showDayLeftDays);
}

// --- Ending a city pass

// Checks once a second if the city pass is over. The player may be looking at its page then, or playing a level. ShowPassEnd()
// waits until they are back on the map. Then it grants the rewards that they haven't claimed, and tells them about the end.
void BattlePassLifecycle::Update() {
    if (Clock::GetUnscaledTime() < nextCheckTime) return;
    nextCheckTime = Clock::GetUnscaledTime() + 1;
    const bool hasJustEnded = manager.GetBPState() == BattlePassState::Running && manager.HasEnded();
    if (hasJustEnded) {
        CloseEndedPassPage();
        manager.UpdateState();
    }
    const bool isEndToBeShown = manager.GetBPState() == BattlePassState::Ended;
    if (!isEndToBeShown) return;
    PopupManager::GetInstance().EnqueueUiBlockingCommands(ShowPassEnd(), "CityPass");   // ignored if already queued
}

void BattlePassLifecycle::CloseEndedPassPage() {
    // Don't call ClosePopup() here, because it would offer the golden ticket.
    if (const auto page = PopupManager::GetInstance().GetPopup<PopupBattlePassPageV2>()) page->Close();
}

// Ends the city pass, tells the player about it, and shows a gift with the rewards that they hadn't claimed.
CommandEnumerator BattlePassLifecycle::ShowPassEnd() {
    manager.UpdateState();
    // Check again, because the device's date may have been wrong when the city pass seemed to be over.
    if (manager.GetBPState() != BattlePassState::Ended) co_return;
    const bool wasGolden = manager.IsGolden();
    const std::optional<Bundle> unclaimedRewards = EndPass();
    const bool hasEnded = unclaimedRewards.has_value();   // the bundle is empty if the player has claimed everything
    if (!hasEnded) co_return;
    Zuzivaz::BattlePassExitPopupData endData;
    endData.hasGifts = !unclaimedRewards->IsEmpty();
    co_yield PopupManager::GetInstance().ShowWhenFree<Zuzivaz::PopupBattlePassExit>(endData);
    if (unclaimedRewards->IsEmpty()) co_return;
    Zuzivaz::GiftEffectData giftData;
    giftData.gift = {.goods = *unclaimedRewards, .giftType = wasGolden ? GiftType::BattlePassBrand : GiftType::BattlePassStandard};
    co_yield PopupManager::GetInstance().ShowWhenFree<Zuzivaz::GiftEffect>(giftData);
}

// Grants all rewards that the player hasn't claimed, and resets the city pass for the next one. Returns the rewards, which the
// player hasn't seen yet, or nothing if there is no city pass to end.
std::optional<Bundle> BattlePassLifecycle::EndPass() {
    const auto events = DataFramework::Get<EventManager>();
    if (!GetPass().IsConfigurableActive()) return {};
    const bool canEnd = events->CanDisable(GetPass());
    Assert::IsTrue(canEnd, "the city pass is over, but can't be disabled");
    if (!canEnd) return {};

    Bundle unclaimedRewards;
    for (const Bundle& reward : GetPass().TakeUncollectedRewards()) unclaimedRewards.AddGoods(reward);
    if (!unclaimedRewards.IsEmpty()) {
        GetPlayer().GetConsumables().GrantUnseen(
            {ItemAction::Bonus, ItemReceivedReason::BattlePassEnd, ItemReceivedReasonGroup::BattlePass}, unclaimedRewards);
    }
    events->EndIfOver(GetPass(), Placements::None);
    // The page of the next city pass then animates the player's progress from the first stage on.
    GetPass().SetLastSeenPoints(0);
    GetPass().SetLastSeenLevel(0);
    GetPass().SetPointsSinceLastSeen(0);
    wasTicketReminderShown = false;   // the next city pass needs a new reminder
    manager.ForgetImages();
    manager.UpdateState();
    GetPlayer().SyncWithServer();
    return unclaimedRewards;
}

}  // namespace Corvex

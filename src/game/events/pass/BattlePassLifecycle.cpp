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

// Returns the button on the map that opens the page of the city pass, or null while the button is hidden.
Engine::Handle<Engine::Button> FindPassButton() {
    const auto& widget = BattlePassEnterButton::GetInstance();
    const bool isVisible = widget && widget->GetObject().IsActive();
    return isVisible ? widget->GetComponentInChildren<Engine::Button>() : nullptr;
}

// Gives the player the rewards of the city pass that they have earned, but not claimed. The brand reward, an additional one in the
// last stage, isn't among them: players only get it if they claim it. Returns the rewards, so that the caller can show them. The
// caller has to end the pass at once, because the rewards aren't marked as claimed.
Bundle GrantUnclaimedRewards() {
    Bundle unclaimedRewards;
    const bool isGolden = GetPass().IsGolden();
    for (const Bundle& reward : GetPass().GetUncollectedRewards(/*includePaid=*/isGolden)) unclaimedRewards.AddGoods(reward);
    if (!unclaimedRewards.IsEmpty()) {
        GetPlayer().GetConsumables().GrantUnseen(
            {ItemAction::Bonus, ItemReceivedReason::BattlePassEnd, ItemReceivedReasonGroup::BattlePass}, unclaimedRewards);
    }
    return unclaimedRewards;
}

}  // namespace

// The city pass is an event in which players collect points for gifts. Players who buy its golden ticket get more gifts.
// Called when the player is on the map. Starts or ends the city pass if it is time for that, and shows popups about it.
CommandEnumerator BattlePassLifecycle::Check() {
    co_yield StartNextPass();
    switch (manager.GetBPState()) {
        case BattlePassState::Unknown: co_return;   // the server hasn't sent the calendar of events yet
        case BattlePassState::Idle: co_return;      // no city pass is due, or the player is still too new for it
        case BattlePassState::Ended: co_yield ShowPassEnd(); break;
        case BattlePassState::Running:
            if (!manager.IsAddressableReady()) manager.LoadArt();   // the download may have failed before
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

// Starts the next city pass if one is due. Check() then announces it.
CommandEnumerator BattlePassLifecycle::StartNextPass() {
    manager.UpdateState();
    if (manager.GetBPState() != BattlePassState::Idle) co_return;
    co_yield DataFramework::Get<EventManager>()->TryActivateEvent(GetPass(), Placements::None, HasUnlockedPass);
    manager.UpdateState();
    if (manager.GetBPState() == BattlePassState::Running) manager.LoadArt();   // for the button on the map
}

// Called when the player returns to the open game, and after Check(), which is skipped if they have already seen enough popups.
// Starts the next city pass without a popup, so that the levels that they win now already count. Check() announces it another time.
// New players only get it together with the announcement, because the tutorial follows.
CommandEnumerator BattlePassLifecycle::StartUnannounced() {
    const bool knowsPass = FTUEManager::GetInstance()->HasPlayedFTUE<BattlePassFTUE>();
    if (knowsPass) co_yield StartNextPass();
}

// Announces a city pass that has just started. If its pictures can't be loaded in time, the announcement follows later, because the
// city pass doesn't count as introduced until the player has seen it.
CommandEnumerator BattlePassLifecycle::ShowNewPass() {
    co_yield Commands::WaitWhile([this] { return !manager.IsAddressableReady(); }, pictureTimeout);
    if (!manager.IsAddressableReady() || !manager.HasBattlePass()) co_return;
    Zuzivaz::BattlePassEnterPopupData data;
    data.onSeen = [] { GetPass().SetIntroduced(true); };
    data.title = manager.GetBPConfig()->battlePassNameLocalTag;
    co_yield PopupManager::GetInstance().ShowIfFree<Zuzivaz::PopupBattlePassEnter>(data);
}

// Starts the tutorial that explains the city pass, if it is due. It begins at the button on the map that opens the page of the
// pass.
CommandEnumerator BattlePassLifecycle::ShowTutorial() {
    if (!IsTutorialDue()) co_return;
    co_yield Commands::WaitWhile([] { return !FindPassButton() || PopupManager::IsAnimating(); }, buttonTimeout);
    // The tutorial doesn't start without the button, or if the player is busy. It stays due, so it starts another time.
    FTUEManager::GetInstance()->TryStartFTUE<BattlePassFTUE>(
        Attention::IfPlayerIsFree(), [](BattlePassFTUE& tutorial) { tutorial.button = FindPassButton(); });
    // Whatever the caller shows next has to wait until the tutorial is over, and until the player has closed all popups.
    co_yield Commands::WaitForFrames(1);
    co_yield Commands::WaitWhile([] { return FTUEManager::GetInstance()->IsRunningFTUE<BattlePassFTUE>(); });
    co_yield Commands::WaitWhile([] { return PopupManager::GetInstance().HasOpenPopup(); });
}

// Returns true if the player hasn't seen the tutorial about the city pass yet. The tutorial lets them claim the gift of the first
// stage. So it isn't due if they already have that gift, or if they have reached the next stage, because the page then opens there.
bool BattlePassLifecycle::IsTutorialDue() const {
    const bool isAnnounced = manager.GetBPState() == BattlePassState::Running && GetPass().GetIntroduced();
    if (!isAnnounced || !FTUEManager::GetInstance()->IsDue<BattlePassFTUE>()) return false;
    const bool isAtFirstStage = manager.GetCurrentLevel() <= 0;   // stages are counted from 0
    return isAtFirstStage && !GetPass().IsFreeRewardCollected(0);
}

// Whether to remind the player to buy the golden ticket before the city pass ends.
// The reminder isn't possible until the store knows the price.
bool BattlePassLifecycle::ShouldRemindOfTicket() const {
    if (!manager.IsPurchasable() || wasTicketReminderShown || !Zuzivaz::PopupBattlePassTicketPurchase::GetProduct()) return false;
    return manager.GetRemainTimeSpan() < std::chrono::days(manager.GetBPConfig()->showDayLeftDays);
}

// --- Ending a city pass

// Called in each frame. Checks once a second if the time of the city pass is up, because that can happen whatever the player is
// doing.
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
    // During a level, the player doesn't hear about the end. The queue waits until they are back on the map. It ignores this call
    // if the name is already in the queue.
    PopupManager::GetInstance().EnqueueUiBlockingCommands(ShowPassEnd(), /*name=*/"CityPass");
}

void BattlePassLifecycle::CloseEndedPassPage() {
    // Don't call ClosePopup() here, because it would offer the golden ticket.
    if (const auto page = PopupManager::GetInstance().GetPopup<PopupBattlePassPageV2>()) page->Close();
}

// Ends the city pass, an event in which players earn rewards. Tells the player about the end, and shows them a gift with the
// rewards that they have earned, but not claimed.
CommandEnumerator BattlePassLifecycle::ShowPassEnd() {
    manager.UpdateState();
    // Check again, because Check() and Update() both call this function, and the other call may already have ended the pass.
    if (manager.GetBPState() != BattlePassState::Ended) co_return;
    const bool wasGolden = manager.IsGolden();   // for players who have bought the golden ticket, the gift looks different
    const std::optional<Bundle> unclaimedRewards = EndPass();   // an empty bundle if the player has claimed everything
    const bool hasEnded = unclaimedRewards.has_value();   // false if the city pass couldn't be ended
    if (!hasEnded) co_return;
    Zuzivaz::BattlePassExitPopupData endData;
    endData.hasGifts = !unclaimedRewards->IsEmpty();
    co_yield PopupManager::GetInstance().ShowWhenFree<Zuzivaz::PopupBattlePassExit>(endData);
    if (unclaimedRewards->IsEmpty()) co_return;
    Zuzivaz::GiftEffectData giftData;
    giftData.gift = {.goods = *unclaimedRewards, .giftType = wasGolden ? GiftType::BattlePassBrand : GiftType::BattlePassStandard};
    co_yield PopupManager::GetInstance().ShowWhenFree<Zuzivaz::GiftEffect>(giftData);
}

// Ends the city pass, an event in which players earn rewards. They get those that they haven't claimed. Returns these rewards, so
// that the caller can show them, or nothing if there is no city pass to end.
std::optional<Bundle> BattlePassLifecycle::EndPass() {
    const auto events = DataFramework::Get<EventManager>();
    if (!GetPass().IsConfigurableActive()) return {};
    const bool canEnd = events->CanDisable(GetPass());
    Assert::IsTrue(canEnd, "the city pass is over, but can't be disabled");
    if (!canEnd) return {};

    Bundle unclaimedRewards = GrantUnclaimedRewards();
    events->EndIfOver(GetPass(), Placements::None);
    // The page remembers which progress the player has seen. Forget that, so that the next city pass begins at the first stage.
    GetPass().SetLastSeenPoints(0);
    GetPass().SetLastSeenLevel(0);
    GetPass().SetPointsSinceLastSeen(0);
    wasTicketReminderShown = false;   // the next city pass needs a new reminder
    manager.ForgetImages();           // each city pass has its own pictures
    manager.UpdateState();
    GetPlayer().SyncWithServer();
    return unclaimedRewards;
}

}  // namespace Corvex

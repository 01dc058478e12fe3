#include "game/events/pass/BattlePassCourse.h"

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

constexpr int longestWaitForArt = 180, longestWaitForButton = 60;   // frames

BattlePassSetting& GetPass() { return GetPlayer().GetProgress().GetEvent<BattlePassSetting>(); }

bool IsFarEnough(const CorvexEvent& event) {
    const UserProgress& progress = GetPlayer().GetProgress();
    return progress.GetMaxWorld() > 0 || progress.GetMaxLevel() >= dynamic_cast<const BattlePass&>(event).minLevel;
}

}  // namespace

CommandEnumerator BattlePassCourse::Check() {
    using enum BattlePassState;
    manager.UpdateState();
    if (manager.GetBPState() == OfflineWithoutConfig) co_return;
    if (manager.GetBPState() == Idle) {
        co_yield DataFramework::Get<EventManager>()->TryActivateEvent(GetPass(), Placements::None, IsFarEnough,
                                                                      [this] { return ShowNewPass(); });
    } else if (manager.GetBPState() == InLastBattlePass) {
        co_yield HandOut();
    } else if (manager.GetBPState() == InCurrentBattlePass && !GetPass().GetIntroduced()) {
        co_yield ShowNewPass();
    } else if (CanShowDayLeft()) {
        Zuzivaz::BattlePassTicketPurchasePopupData data;
        data.onSeen = [this] { dayLeftPUShowed = true; };
        data.placement = Zuzivaz::BattlePassTicketPurchasePopupData::Placement::DayLeftPU;
        co_yield PopupManager::GetInstance().ShowUnasked<Zuzivaz::PopupBattlePassDayLeft>(data);
    }
    co_yield Teach();
}

// --- Its beginning

CommandEnumerator BattlePassCourse::ShowNewPass() {
    manager.UpdateState();
    manager.CheckAllAddressables();
    co_yield Commands::WaitWhile([this] { return !manager.IsAddressableReady(); }, longestWaitForArt);
    if (!manager.IsAddressableReady() || !manager.HasBattlePass()) co_return;
    Zuzivaz::BattlePassEnterPopupData data;
    data.onSeen = [] { GetPass().SetIntroduced(true); };
    data.title = manager.GetBPConfig()->battlePassNameLocalTag;
    co_yield PopupManager::GetInstance().ShowUnasked<Zuzivaz::PopupBattlePassEnter>(data);
}

// Once; but also on a later visit, if he was on his way elsewhere. It shows the first gift: who has that, or has come so far that
// the page opens below it, goes without.
CommandEnumerator BattlePassCourse::Teach() {
    FTUEManager& lessons = *FTUEManager::GetInstance();
    const bool isKnown = manager.GetBPState() == BattlePassState::InCurrentBattlePass && GetPass().GetIntroduced();
    if (!isKnown || !lessons.IsDue<BattlePassFTUE>()) co_return;
    if (manager.GetCurrentLevel() > 0 || GetPass().IsFreeRewardCollected(0)) co_return;
    const auto getButton = [] {
        const auto& widget = BattlePassEnterButton::GetInstance();
        return widget && widget->GetObject().IsActive() ? widget->GetComponentInChildren<Engine::Button>() : nullptr;
    };
    co_yield Commands::WaitWhile([getButton] { return !getButton() || PopupManager::IsAnimating(); }, longestWaitForButton);
    lessons.TryStartFTUE<BattlePassFTUE>(Attention::Ask(), [&](BattlePassFTUE& tutorial) { tutorial.button = getButton(); });
    co_yield Commands::WaitForFrames(1);
    co_yield Commands::WaitWhile([] { return FTUEManager::GetInstance()->IsRunningFTUE<BattlePassFTUE>(); });
    co_yield Commands::WaitWhile([] { return PopupManager::GetInstance().HasOpenPu(); });
}

// While nobody knows the price, nobody is asked.
bool BattlePassCourse::CanShowDayLeft() const {
    if (!manager.IsPurchasable() || dayLeftPUShowed || !Zuzivaz::PopupBattlePassTicketPurchase::GetProduct()) return false;
    return manager.GetRemainTimeSpan() < std::chrono::days(manager.GetBPConfig()->showDayLeftDays);
}

// --- Its end

void BattlePassCourse::Update() {
    if (Clock::GetUnscaledTime() < nextLookAt) return;
    nextLookAt = Clock::GetUnscaledTime() + 1;
    if (manager.GetBPState() == BattlePassState::InCurrentBattlePass && manager.HasEnded()) LeaveEndedPass();
    const bool isRestLeft = manager.GetBPState() == BattlePassState::InLastBattlePass;
    if (isRestLeft) PopupManager::GetInstance().EnqueueUiBlockingCommands(HandOut(), "CityPass");
}

void BattlePassCourse::LeaveEndedPass() {
    if (const auto page = PopupManager::GetInstance().GetPopup<PopupBattlePassPageV2>()) page->Close();   // without an offer
    manager.UpdateState();
}

CommandEnumerator BattlePassCourse::HandOut() {
    manager.UpdateState();
    if (manager.GetBPState() != BattlePassState::InLastBattlePass) co_return;   // the date was wrong, and is put right
    const bool wasGolden = manager.IsGolden();
    const std::optional<Bundle> rest = Close();
    if (!rest) co_return;
    Zuzivaz::BattlePassExitPopupData end;
    end.hasGifts = !rest->IsEmpty();
    co_yield PopupManager::GetInstance().ShowWhenFree<Zuzivaz::PopupBattlePassExit>(end);
    if (rest->IsEmpty()) co_return;
    Zuzivaz::GiftEffectData data;
    data.gift = {.goods = *rest, .giftType = wasGolden ? GiftType::BattlePassBrand : GiftType::BattlePassStandard};
    co_yield PopupManager::GetInstance().ShowWhenFree<Zuzivaz::GiftEffect>(data);
}

std::optional<Bundle> BattlePassCourse::Close() {
    const auto events = DataFramework::Get<EventManager>();
    if (!GetPass().IsConfigurableActive()) return {};
    const bool canEnd = events->CanDisable(GetPass());
    Assert::IsTrue(canEnd, "the city pass can be disabled");
    if (!canEnd) return {};

    Bundle rest;
    for (const Bundle& reward : GetPass().TakeUncollectedRewards()) rest.AddGoods(reward);
    if (!rest.IsEmpty()) {
        GetPlayer().GetConsumables().GrantUnseen(
            {ItemAction::Bonus, ItemReceivedReason::BattlePassEnd, ItemReceivedReasonGroup::BattlePass}, rest);
    }
    events->TryDisableEvent(GetPass(), Placements::None);
    GetPass().SetLastSeenPoints(0);
    GetPass().SetLastSeenLevel(0);
    GetPass().SetLastAddedPoints(0);
    dayLeftPUShowed = false;   // the next one has its last day, too
    manager.ForgetImages();
    manager.UpdateState();
    GetPlayer().SyncWithServer();
    return rest;
}

}  // namespace Corvex

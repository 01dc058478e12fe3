#include "game/events/BattlePassManager.h"

#include "engine/scene/ComponentTypes.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/backend/GameConfigLoader.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/events/EventManager.h"
#include "game/events/pass/PopupBattlePassPage.h"
#include "game/events/pass/PopupBattlePassPreview.h"
#include "game/events/pass/PopupBattlePassTicketPurchase.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/Int64Extension.h"
#include "game/foundation/extensions/TimeHelper.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GiftEffect.h"
#include "game/popups/rewards/GoodsFlight.h"
#include "game/popups/rewards/PopupRewardsFly.h"
#include "game/state/events/BattlePassSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

using namespace AnalyticsDataDispatching;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Engine::Clock;
using Popup::OpenFlags;
using Popup::PopupManager;
using Zuzivaz::BattlePassTicketPurchasePopupData;
using Zuzivaz::PopupBattlePassPageV2;
using Placement = BattlePassTicketPurchasePopupData::Placement;

REGISTER_COMPONENT(BattlePassManager)

namespace {

constexpr double ticketAnimation = 4.2;   // seconds

void ShowBox(const Bundle& reward, bool isBrand) {
    Zuzivaz::GiftBoxPreviewData data;
    data.list = reward.goods;
    data.isBrand = isBrand;
    PopupManager::GetInstance().ShowPU<Zuzivaz::PopupBattlePassPreview>(OpenFlags::None, data);
}

void OpenBox(const Bundle& reward, bool isBrand) {
    Zuzivaz::GiftEffectData data;
    data.gift = {.goods = reward, .giftType = isBrand ? GiftType::BattlePassBrand : GiftType::BattlePassStandard};
    PopupManager::GetInstance().ShowPU<Zuzivaz::GiftEffect>(OpenFlags::None, data);
}

void LetFly(const Bundle& reward, const Engine::SceneObject& buttonObj) {
    Zuzivaz::PopupRewardsFlyData data;
    data.bundle = reward;
    data.startPosition = buttonObj.GetTransform().GetPosition();
    PopupManager::GetInstance().ShowPU<Zuzivaz::PopupRewardsFly>(OpenFlags::None, data);
}

}  // namespace

// --- Setup

void BattlePassManager::OnCreate() {
    if (const auto content = DataFramework::Find<AddressableManager>()) {
        content->catalogUpdated.Add(this, &BattlePassManager::CheckAllAddressables);
    }
    DataFramework::Get<EventManager>()->corvexEventsUpdated.Add(*this, [this] {
        UpdateState();
        CheckAllAddressables();
    });
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded.Add(*this, [this] {
        // The new configuration can have other rewards.
        state == BattlePassState::OfflineWithoutConfig ? UpdateState() : onUpdateUI();
    });
}

void BattlePassManager::OnEnable() {
    if (const auto content = DataFramework::Find<AddressableManager>()) content->AddAddressesRegister(art);
}

void BattlePassManager::OnDisable() {
    if (const auto content = DataFramework::Find<AddressableManager>()) content->RemoveAddressesRegister(art);
}

void BattlePassManager::CheckAllAddressables() {
    artLoading.Stop();
    artLoading = StartRoutine(art.Load([this] {
        onAddressableReady();
        onUpdateUI();
    }));
}

// --- State and progress

Engine::Handle<BattlePassManager> BattlePassManager::GetInstance() { return DataFramework::Get<BattlePassManager>(); }
BattlePassSetting& BattlePassManager::GetBPSetting() { return GetPlayer().GetProgress().GetEvent<BattlePassSetting>(); }
const BattlePass* BattlePassManager::GetBPConfig() { return GetBPSetting().GetCurrentConfig(); }
int BattlePassManager::GetCurrentLevel() const { return GetBPSetting().GetCurrentLevel(); }
int BattlePassManager::GetBPMaxLevel() const { return GetBPSetting().GetMaxLevel(); }
int BattlePassManager::GetColletedPoints() const { return GetBPSetting().GetCollectedPoints(); }
bool BattlePassManager::IsGolden() const { return GetBPSetting().IsGolden(); }

std::vector<int> BattlePassManager::GetPointsRequired() const {
    const BattlePass* pass = GetBPConfig();
    return pass ? pass->GetRequiredPoints() : std::vector<int>();
}

int BattlePassManager::GetPointsRequired(int level) const {
    const std::vector<int> steps = GetPointsRequired();
    return level >= 0 && level < static_cast<int>(steps.size()) ? steps[level] : 0;
}

Extension::TimeSpan BattlePassManager::GetRemainTimeSpan() const {
    const BattlePass* pass = GetBPConfig();
    if (!pass) return {};
    return Extension::Int64Extension::ToDateTime(GetBPSetting().GetEndTimestamp(*pass, false), false) - Clock::GetUtc();
}

bool BattlePassManager::HasEnded() const { return !HasBattlePass() || GetRemainTimeSpan() < Extension::TimeSpan(0); }

std::string BattlePassManager::GetRemainingTimeText() const {
    const BattlePass* pass = GetBPConfig();
    if (pass && GetBPSetting().GetEndTimestamp(*pass, false) == CorvexConfigurable::never) return {};
    return TimeHelper::GenerateTimeString("", GetRemainTimeSpan(), "", false, true);
}

BattlePassState BattlePassManager::FindState() const {
    using enum BattlePassState;
    const BattlePass* pass = GetBPConfig();
    if (!pass && !DataFramework::Get<GameConfigLoader>()->GetServerConfigurationsReceived()) return OfflineWithoutConfig;
    if (!GetBPSetting().IsConfigurableActive()) return Idle;
    if (HasEnded()) return InLastBattlePass;
    const bool isRunning = state == InCurrentBattlePass || GetBPSetting().GetRunningBattlePassId() == pass->numericId;
    return isRunning ? InCurrentBattlePass : InLastBattlePass;
}

void BattlePassManager::UpdateState() {
    if (DataFramework::Get<EventManager>()->TryResume(GetBPSetting())) CheckAllAddressables();
    state = FindState();
    if (state != BattlePassState::OfflineWithoutConfig) onUpdateUI();
}

// --- Points

int BattlePassManager::CalculatePoints(int retry, bool isMarkedHard, const BattlePass* pass) const {
    if (!pass) pass = GetBPConfig();
    if (!pass) return 0;
    const int points = retry == 0 ? pass->firstTryMultiplier : retry == 1 ? pass->secondTryMultiplier : 1;
    return isMarkedHard ? points * pass->hardLevelMultiplier : points;
}

void BattlePassManager::AddCollectedPoints(int amount) {
    UpdateState();
    addedPointsOnMapReturn = 0;
    if (state != BattlePassState::InCurrentBattlePass) return;
    addedPointsOnMapReturn = amount;
    UpdateLastStateOfProgressBar(BattlePassProgressType::ShowIncreaseAnimationInGame);
    BattlePassSetting& pass = GetBPSetting();
    pass.AddPoints(amount);
    pass.SetLastAddedPoints(pass.GetLastAddedPoints() + amount);
    while (pass.GetCurrentLevel() < GetBPMaxLevel()) {
        const int required = GetPointsRequired(pass.GetCurrentLevel());
        if (pass.GetCollectedPoints() < required) break;
        pass.SetCollectedPoints(pass.GetCollectedPoints() - required);
        pass.SetCurrentLevel(pass.GetCurrentLevel() + 1);
    }
    UpdateState();
}

void BattlePassManager::UpdateLastStateOfProgressBar(BattlePassProgressType progressType) {
    BattlePassSetting& pass = GetBPSetting();
    if (progressType == BattlePassProgressType::ShowIncreaseAnimationInGame) {
        lastPointInGame = pass.GetCollectedPoints();
        lastLevelInGame = pass.GetCurrentLevel();
    }
    if (progressType != BattlePassProgressType::ShowIncreaseAnimationInPage && pass.GetLastSeenLevel() >= 0) return;
    pass.SetLastSeenPoints(pass.GetCollectedPoints());
    pass.SetLastSeenLevel(pass.GetCurrentLevel());
    pass.SetLastAddedPoints(0);
}

int BattlePassManager::GetLastPointInPage() const { return GetBPSetting().GetLastSeenPoints(); }
int BattlePassManager::GetLastLevelInPage() const { return GetBPSetting().GetLastSeenLevel(); }
int BattlePassManager::GetLastAddedPointsInPage() const { return GetBPSetting().GetLastAddedPoints(); }

// --- The pass's page

void BattlePassManager::OpenBattlePassPage() {
    UpdateState();
    if (state != BattlePassState::InCurrentBattlePass) return;
    if (GetBPSetting().GetLastSeenLevel() < 0) UpdateLastStateOfProgressBar(BattlePassProgressType::ShowIncreaseAnimationInPage);
    PopupManager::GetInstance().ShowPU<PopupBattlePassPageV2>();
}

int BattlePassManager::GetAvailableRewardsAmount() const {
    if (state != BattlePassState::InCurrentBattlePass) return 0;
    const BattlePassSetting& pass = GetBPSetting();
    int count = 0;
    for (int level = 0; level <= pass.GetReachedLevel(); ++level) {
        count += !pass.IsFreeRewardCollected(level);
        count += IsGolden() && !pass.IsPaidRewardCollected(level);
    }
    return count;
}

bool BattlePassManager::ReceiveReward(int level, bool isGoldenReward, bool isBrand, const Engine::SceneObject& buttonObj) {
    UpdateState();
    if (state != BattlePassState::InCurrentBattlePass) return false;
    BattlePassSetting& pass = GetBPSetting();
    std::optional<Bundle> reward = isBrand ? pass.GetBrandReward() : pass.GetBundleAtLevel(level, isGoldenReward);
    if (!reward) return false;
    const bool isLocked = isGoldenReward && !IsGolden(), isBox = reward->goods.size() >= 2;
    if (isLocked || pass.GetCurrentLevel() < level) {
        if (isBox) {
            ShowBox(*reward, isBrand);
        } else if (isLocked) {
            OfferTicket(Placement::GoldenRewardClaimAttempt);
        }
        return false;
    }
    if (!Grant(*reward, level, isGoldenReward, isBrand)) return false;
    isBox ? OpenBox(*reward, isBrand) : LetFly(*reward, buttonObj);
    GetPlayer().SyncWithServer();
    onUpdateUI();
    return true;
}

bool BattlePassManager::Grant(Bundle& reward, int level, bool isGoldenReward, bool isBrand) {
    BattlePassSetting& pass = GetBPSetting();
    const bool isTaken = isBrand          ? pass.HasCollectedBrandReward()
                         : isGoldenReward ? pass.IsPaidRewardCollected(level)
                                          : pass.IsFreeRewardCollected(level);
    if (isTaken) return false;
    const auto reason = isGoldenReward ? ItemReceivedReason::BattlePassPaidReward : ItemReceivedReason::BattlePassFreeReward;
    GetPlayer().GetConsumables().UpdateVirtualGoods({ItemAction::Bonus, reason, ItemReceivedReasonGroup::BattlePass}, &reward);
    if (isBrand) {
        pass.CollectBrandReward();
    } else if (isGoldenReward) {
        pass.CollectPaidRewardAt(level);
    } else {
        pass.CollectFreeRewardAt(level);
    }
    return true;
}

// --- The golden ticket

bool BattlePassManager::EnableGoldenPass(const std::string& purchasedId) {
    BattlePassSetting& pass = GetBPSetting();
    if (!pass.IsConfigurableActive() || pass.IsGolden()) return false;
    pass.EnableGoldenPass(purchasedId);
    return true;
}

void BattlePassManager::ShowTicketPurchase() { OfferTicket(Placement::GoldenTicketClicked); }

void BattlePassManager::OfferTicket(Placement placement) {
    BattlePassTicketPurchasePopupData data;
    data.placement = placement;
    data.onClose = [this] {
        const bool isTicketFlying = GoodsFlight::IsUnderWay();   // then ShowNewTicket() updates the page when the ticket lands
        if (!isTicketFlying) onUpdateUI();
    };
    PopupManager::GetInstance().ShowPU<Zuzivaz::PopupBattlePassTicketPurchase>(OpenFlags::None, data);
}

void BattlePassManager::AfterEnableGoldenPassPopup() { Commands::RunOn(ShowNewTicket(), *this); }

// Called when the player has bought the golden ticket, and has closed the popup that shows it. The ticket then flies to the page of
// the city pass, if that is open. When it lands, the page shows that the player owns it, and the locks of all golden rewards open.
CommandEnumerator BattlePassManager::ShowNewTicket() {
    const auto page = PopupManager::GetInstance().GetPopup<PopupBattlePassPageV2>();
    CommandLibrary::Token inputHold = page ? page->HoldInput() : nullptr;
    co_yield Commands::WaitWhile(&GoodsFlight::IsUnderWay, GoodsFlight::watchTimeout);
    onUpdateUI();
    onGoldenActivePopupClose();   // the locks hold the page's input, too, until they have opened
    inputHold = nullptr;
    co_yield Commands::WaitForSeconds(ticketAnimation);
    UpdateState();
}

}  // namespace Corvex

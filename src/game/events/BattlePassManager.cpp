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

constexpr double locksOpeningSeconds = 4.2;

// Shows what is in a gift box that the player can't open yet. A brand reward is an additional gift box in the last stage.
void ShowBox(const Bundle& reward, bool isBrand) {
    Zuzivaz::GiftBoxPreviewData data;
    data.list = reward.goods;
    data.isBrand = isBrand;
    PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupBattlePassPreview>(OpenFlags::None, data);
}

// Shows how the player gets several goods, after ReceiveReward() has granted them.
void OpenBox(const Bundle& reward, bool isBrand) {
    Zuzivaz::GiftEffectData data;
    data.gift = {.goods = reward, .giftType = isBrand ? GiftType::BattlePassBrand : GiftType::BattlePassStandard};
    PopupManager::GetInstance().ShowPopup<Zuzivaz::GiftEffect>(OpenFlags::None, data);
}

// Lets a single good fly from the reward's button to its counter.
void LetFly(const Bundle& reward, const Engine::SceneObject& rewardButton) {
    Zuzivaz::PopupRewardsFlyData data;
    data.bundle = reward;
    data.startPosition = rewardButton.GetTransform().GetPosition();
    PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupRewardsFly>(OpenFlags::None, data);
}

}  // namespace

// --- Setup

// Updates the city pass when something changes that it depends on: the calendar, the downloaded content, or the configuration.
void BattlePassManager::OnCreate() {
    if (const auto content = DataFramework::Find<AddressableManager>()) {
        content->catalogUpdated.Add(this, &BattlePassManager::LoadArt);
    }
    DataFramework::Get<EventManager>()->corvexEventsUpdated.Add(*this, [this] {
        UpdateState();
        LoadArt();
    });
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded.Add(*this, [this] {
        if (state == BattlePassState::Unknown) {
            UpdateState();
        } else {
            onUpdateUI();   // the new configuration can have other rewards
        }
    });
}

void BattlePassManager::OnEnable() {
    if (const auto content = DataFramework::Find<AddressableManager>()) content->AddAddressesRegister(art);
}

void BattlePassManager::OnDisable() {
    if (const auto content = DataFramework::Find<AddressableManager>()) content->RemoveAddressesRegister(art);
}

// Loads the pictures of the city pass, because each pass has its own.
void BattlePassManager::LoadArt() {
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
int BattlePassManager::GetCollectedPoints() const { return GetBPSetting().GetCollectedPoints(); }
bool BattlePassManager::IsGolden() const { return GetBPSetting().IsGolden(); }

std::vector<int> BattlePassManager::GetPointsRequired() const {
    const BattlePass* pass = GetBPConfig();
    return pass ? pass->GetPointsToNextLevels() : std::vector<int>();
}

int BattlePassManager::GetPointsRequired(int level) const {
    const std::vector<int> steps = GetPointsRequired();
    return level >= 0 && level < static_cast<int>(steps.size()) ? steps[level] : 0;
}

// Returns a negative time if the pass has ended, and 0 if there is none.
Extension::TimeSpan BattlePassManager::GetRemainTimeSpan() const {
    const BattlePass* pass = GetBPConfig();
    if (!pass) return {};
    const std::int64_t end = GetBPSetting().GetEndTimestamp(*pass);
    return Extension::Int64Extension::ToDateTime(end, /*asLocal=*/false) - Clock::GetUtc();
}

bool BattlePassManager::HasEnded() const { return !HasBattlePass() || GetRemainTimeSpan() < Extension::TimeSpan(0); }

// Returns how many days, hours or minutes are left, rounded up, for example "3d". The text is empty if the pass never ends.
std::string BattlePassManager::GetRemainingTimeText() const {
    const BattlePass* pass = GetBPConfig();
    if (pass && GetBPSetting().GetEndTimestamp(*pass) == CorvexConfigurable::never) return {};
    const std::string noLabel;
    return TimeHelper::GenerateTimeString(noLabel, GetRemainTimeSpan(), noLabel, /*useFullWords=*/false, /*addOne=*/true);
}

// Tells whether the player's city pass is running, or has ended and still owes them rewards. If the calendar replaces the pass by
// another one, players keep theirs until they start the game again.
BattlePassState BattlePassManager::FindState() const {
    using enum BattlePassState;
    const BattlePass* pass = GetBPConfig();
    if (!pass && !DataFramework::Get<GameConfigLoader>()->GetServerConfigurationsReceived()) return Unknown;
    if (!GetBPSetting().IsConfigurableActive()) return Idle;
    if (HasEnded()) return Ended;   // also if there is no pass in the calendar any more
    const bool wasReplaced = GetBPSetting().GetRunningBattlePassId() != pass->numericId;
    const bool wasRunningBefore = state == Running;   // since the game has started
    return wasReplaced && !wasRunningBefore ? Ended : Running;
}

void BattlePassManager::UpdateState() {
    // The pass may have ended too early, because the device's clock was wrong.
    const bool wasResumed = DataFramework::Get<EventManager>()->TryResume(GetBPSetting());
    if (wasResumed) LoadArt();
    state = FindState();
    // Until the calendar arrives, buttons and popups stay as they are. OnCreate() makes sure that this function then runs again.
    if (state != BattlePassState::Unknown) onUpdateUI();
}

// --- Points

// Returns how many points the player gets for a won level. The fewer attempts they needed, the more points they get. `retry` is 0
// for the first attempt.
int BattlePassManager::CalculatePoints(int retry, bool isMarkedHard, const BattlePass* pass) const {
    if (!pass) pass = GetBPConfig();   // the current pass
    if (!pass) return 0;
    const int points = retry == 0 ? pass->firstTryMultiplier : retry == 1 ? pass->secondTryMultiplier : 1;
    return isMarkedHard ? points * pass->hardLevelMultiplier : points;
}

// Called after each won level. `amount` is 0 if the player has won it before. If the points are enough for the next stages, the
// player reaches them, and keeps the rest of the points for the following one.
void BattlePassManager::AddCollectedPoints(int amount) {
    UpdateState();
    pointsOfLastLevel = 0;   // if the pass isn't running, the map has no new points to show
    if (state != BattlePassState::Running) return;
    pointsOfLastLevel = amount;   // shown on the map when the player returns there
    SaveShownProgress(BattlePassProgressType::ShowIncreaseAnimationInGame);   // the progress bar counts up from here
    BattlePassSetting& pass = GetBPSetting();
    pass.AddPoints(amount);
    pass.SetPointsSinceLastSeen(pass.GetPointsSinceLastSeen() + amount);
    while (pass.GetCurrentLevel() < GetBPMaxLevel()) {
        const int pointsToNextStage = GetPointsRequired(pass.GetCurrentLevel());
        if (pass.GetCollectedPoints() < pointsToNextStage) break;
        pass.SetCollectedPoints(pass.GetCollectedPoints() - pointsToNextStage);
        pass.SetCurrentLevel(pass.GetCurrentLevel() + 1);
    }
    UpdateState();
}

// Saves the current progress as the one that a progress bar has shown, so that its next animation begins there. There is a bar
// after won levels, and another on the page of the pass.
void BattlePassManager::SaveShownProgress(BattlePassProgressType progressType) {
    BattlePassSetting& pass = GetBPSetting();
    if (progressType == BattlePassProgressType::ShowIncreaseAnimationInGame) {
        lastPointInGame = pass.GetCollectedPoints();
        lastLevelInGame = pass.GetCurrentLevel();
    }
    // The animation on the page begins at the saved progress. If nothing is saved yet, the bar after a won level saves it, too.
    const bool hasSavedProgress = pass.GetLastSeenLevel() >= 0;
    const bool updatesPage = progressType == BattlePassProgressType::ShowIncreaseAnimationInPage || !hasSavedProgress;
    if (!updatesPage) return;
    pass.SetLastSeenPoints(pass.GetCollectedPoints());
    pass.SetLastSeenLevel(pass.GetCurrentLevel());
    pass.SetPointsSinceLastSeen(0);
}

int BattlePassManager::GetPointsSeenOnPage() const { return GetBPSetting().GetLastSeenPoints(); }
int BattlePassManager::GetLevelSeenOnPage() const { return GetBPSetting().GetLastSeenLevel(); }
int BattlePassManager::GetPointsAddedSincePage() const { return GetBPSetting().GetPointsSinceLastSeen(); }

// --- The pass's page

void BattlePassManager::OpenBattlePassPage() {
    UpdateState();
    if (state != BattlePassState::Running) return;
    const bool isPageNew = GetBPSetting().GetLastSeenLevel() < 0;
    // On its first visit, the page has no progress to animate from. So it begins with the current progress.
    if (isPageNew) SaveShownProgress(BattlePassProgressType::ShowIncreaseAnimationInPage);
    PopupManager::GetInstance().ShowPopup<PopupBattlePassPageV2>();
}

// Returns how many rewards the player can collect now.
int BattlePassManager::GetAvailableRewardsAmount() const {
    if (state != BattlePassState::Running) return 0;
    const BattlePassSetting& pass = GetBPSetting();
    int count = 0;
    for (int level = 0; level <= pass.GetReachedLevel(); ++level) {
        count += !pass.IsFreeRewardCollected(level);
        count += IsGolden() && !pass.IsPaidRewardCollected(level);
    }
    return count;
}

// Called when the player taps a reward on the page of the pass. Grants it, and returns true. If the player can't have it yet, shows
// what is in it, or offers the golden ticket. `isBrand` means the additional gift box in the last stage.
bool BattlePassManager::ReceiveReward(int level, bool isGoldenReward, bool isBrand, const Engine::SceneObject& buttonObj) {
    UpdateState();
    if (state != BattlePassState::Running) return false;
    BattlePassSetting& pass = GetBPSetting();
    std::optional<Bundle> reward = isBrand ? pass.GetBrandReward() : pass.GetBundleAtLevel(level, isGoldenReward);
    if (!reward) return false;
    const bool isLocked = isGoldenReward && !IsGolden();
    const bool isBox = reward->goods.size() >= 2;   // a single good is visible without a box
    if (isLocked || pass.GetCurrentLevel() < level) {
        if (isBox) {
            ShowBox(*reward, isBrand);
        } else if (isLocked) {
            OfferTicket(Placement::GoldenRewardClaimAttempt);
        }
        return false;
    }
    if (!Grant(*reward, level, isGoldenReward, isBrand)) return false;
    if (isBox) {
        OpenBox(*reward, isBrand);
    } else {
        LetFly(*reward, buttonObj);
    }
    GetPlayer().SyncWithServer();
    onUpdateUI();
    return true;
}

// Gives the player the goods of a reward, and marks the reward as collected. Returns false if it was collected before. `isBrand`
// means the additional gift box in the last stage.
bool BattlePassManager::Grant(Bundle& reward, int level, bool isGoldenReward, bool isBrand) {
    BattlePassSetting& pass = GetBPSetting();
    const bool isCollected = isBrand          ? pass.HasCollectedBrandReward()
                             : isGoldenReward ? pass.IsPaidRewardCollected(level)
                                              : pass.IsFreeRewardCollected(level);
    if (isCollected) return false;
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

// Called when a payment for the golden ticket has arrived. Returns false if the player can't use it, because they already have one,
// or because the pass is over. `purchasedId` is the bundle that contained the ticket, for analytics.
bool BattlePassManager::EnableGoldenPass(const std::string& purchasedId) {
    BattlePassSetting& pass = GetBPSetting();
    if (!pass.IsConfigurableActive() || pass.IsGolden()) return false;
    pass.EnableGoldenPass(purchasedId);
    return true;
}

void BattlePassManager::ShowTicketPurchase() { OfferTicket(Placement::GoldenTicketClicked); }

// Offers the golden ticket. `placement` tells analytics what the player has tapped.
void BattlePassManager::OfferTicket(Placement placement) {
    BattlePassTicketPurchasePopupData data;
    data.placement = placement;
    data.onClose = [this] {
        const bool isTicketFlying = GoodsFlight::IsUnderWay();   // then ShowNewTicket() updates the page when the ticket lands
        if (!isTicketFlying) onUpdateUI();
    };
    PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupBattlePassTicketPurchase>(OpenFlags::None, data);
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
    co_yield Commands::WaitForSeconds(locksOpeningSeconds);
    UpdateState();   // updates all widgets again, now that the locks are open
}

}  // namespace Corvex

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

// Players can look into the gift boxes of the city pass before they can open them. Opens a popup that shows what is in a box.
// `isBrand` is true for the special box at the end of the pass, which has its own picture.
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

// Updates the city pass when something changes that it depends on: the calendar, the player's progress, the downloaded content, or
// the configuration.
void BattlePassManager::OnCreate() {
    if (const auto content = DataFramework::Find<AddressableManager>()) {
        content->catalogUpdated.Add(this, &BattlePassManager::LoadArt);
    }
    const auto update = [this] {
        UpdateState();
        LoadArt();
    };
    DataFramework::Get<EventManager>()->corvexEventsUpdated.Add(*this, update);
    GetPlayer().GetCloudSync().serverProgressApplied.Add(*this, update);   // the player continues with another phone's pass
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

// The city pass is an event in which players earn rewards. Returns `Idle` if the player has no pass, and `Running` while they have
// one. `Ended` means that the pass is over, but the player still has to get some of its rewards.
BattlePassState BattlePassManager::FindState() const {
    using enum BattlePassState;
    const BattlePass* pass = GetBPConfig();   // null if the calendar of events doesn't contain the player's pass
    const bool isCalendarMissing = !pass && !DataFramework::Get<GameConfigLoader>()->GetServerConfigurationsReceived();
    if (isCalendarMissing) return Unknown;
    const bool hasPass = GetBPSetting().IsConfigurableActive();
    if (!hasPass) return Idle;
    return HasEnded() ? Ended : Running;   // also `Ended` if `pass` is null
}

// Finds out whether the city pass has started or ended, and updates everything on the screen that shows the pass.
void BattlePassManager::UpdateState() {
    state = FindState();
    // The calendar of events says when a pass runs. When the game has received it, this function runs again.
    const bool isCalendarMissing = state == BattlePassState::Unknown;
    if (!isCalendarMissing) onUpdateUI();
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

// Players win points for the city pass by winning levels. Called after each won level. `amount` is 0 if the player has won the
// level before.
void BattlePassManager::AddCollectedPoints(int amount) {
    UpdateState();           // the pass may have ended during the level
    pointsOfLastLevel = 0;   // if the pass isn't running, the map has no new points to show
    if (state != BattlePassState::Running) return;
    pointsOfLastLevel = amount;   // shown on the map when the player returns there
    // When the level is over, a progress bar shows how the points increase. It begins with the progress that is saved here.
    SaveShownProgress(BattlePassProgressType::ShowIncreaseAnimationInGame);
    BattlePassSetting& pass = GetBPSetting();
    pass.AddPoints(amount);
    pass.SetPointsSinceLastSeen(pass.GetPointsSinceLastSeen() + amount);   // for an animation on the page of the pass
    ReachNextStages(pass);
    UpdateState();   // shows the new points everywhere
}

// The city pass has several stages, each with a reward. If the player has enough points for the next stages, they reach them. The
// rest of their points count towards the stage after that. In names such as GetCurrentLevel(), "level" means a stage.
void BattlePassManager::ReachNextStages(BattlePassSetting& pass) const {
    while (pass.GetCurrentLevel() < GetBPMaxLevel()) {
        const int pointsToNextStage = GetPointsRequired(pass.GetCurrentLevel());
        if (pass.GetCollectedPoints() < pointsToNextStage) return;
        pass.SetCollectedPoints(pass.GetCollectedPoints() - pointsToNextStage);
        pass.SetCurrentLevel(pass.GetCurrentLevel() + 1);
    }
}

// Two progress bars show the player's points in the city pass: one after won levels ("in game"), and one on the page of the pass
// ("in page"). Each of them counts up from the progress that it has shown before. So this function saves the current progress for
// the next animation of one of the bars.
void BattlePassManager::SaveShownProgress(BattlePassProgressType progressType) {
    BattlePassSetting& pass = GetBPSetting();
    if (progressType == BattlePassProgressType::ShowIncreaseAnimationInGame) {
        lastPointInGame = pass.GetCollectedPoints();
        lastLevelInGame = pass.GetCurrentLevel();
    }
    const bool isForPage = progressType == BattlePassProgressType::ShowIncreaseAnimationInPage;
    // The bar on the page counts up from what the player saw there on their last visit. If they haven't visited the page yet, the
    // first won level also saves the progress for this bar. So it later counts up all points that the player has won.
    const bool hasProgressForPage = pass.GetLastSeenLevel() >= 0;
    if (!isForPage && hasProgressForPage) return;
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
    GetBPSetting().SetIntroduced(true);   // if the player opens the page before the announcement, they don't need it any more
    const bool isPageNew = GetBPSetting().GetLastSeenLevel() < 0;
    // On its first visit, the page has no progress to animate from. So it begins with the current progress.
    if (isPageNew) SaveShownProgress(BattlePassProgressType::ShowIncreaseAnimationInPage);
    PopupManager::GetInstance().ShowPopup<PopupBattlePassPageV2>();
}

// Returns how many rewards the player can collect now. The special gift box at the end of the pass doesn't count.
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

// The city pass has stages (`level`), and each stage has a free reward and a golden one. Golden rewards are only for players who
// have bought the golden ticket. Called when the player taps a reward. Returns true if they get it now. `isBrand` means the special
// gift box at the end of the pass.
bool BattlePassManager::ReceiveReward(int level, bool isGoldenReward, bool isBrand, const Engine::SceneObject& buttonObj) {
    UpdateState();   // the pass may have ended since the page was opened
    if (state != BattlePassState::Running) return false;
    BattlePassSetting& pass = GetBPSetting();
    std::optional<Bundle> reward = isBrand ? pass.GetBrandReward() : pass.GetBundleAtLevel(level, isGoldenReward);
    if (!reward) return false;
    const bool isBox = reward->goods.size() >= 2;   // a single good is visible without a box
    const bool needsTicket = isGoldenReward && !IsGolden();
    const bool isStageReached = pass.GetCurrentLevel() >= level;
    if (needsTicket || !isStageReached) {   // the player can't have the reward yet
        if (isBox) {
            ShowBox(*reward, isBrand);   // lets them look into the box
        } else if (needsTicket) {
            OfferTicket(Placement::GoldenRewardClaimAttempt);
        }
        return false;
    }
    const bool isNew = Grant(*reward, level, isGoldenReward, isBrand);
    if (!isNew) return false;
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

// With the golden ticket, players get more rewards from the city pass. Called when they have paid for it. `purchasedId` is the
// bundle that contained the ticket, for analytics. Returns false if the player can't use the ticket.
bool BattlePassManager::EnableGoldenPass(const std::string& purchasedId) {
    BattlePassSetting& pass = GetBPSetting();
    const bool hasPass = pass.IsConfigurableActive();   // a payment can arrive so late that the pass is gone
    const bool hasTicket = pass.IsGolden();
    if (!hasPass || hasTicket) return false;
    pass.EnableGoldenPass(purchasedId);
    // The popup that sells the ticket shows it on the page when it closes. But the payment can arrive when it is no longer open.
    const bool isPopupOpen = static_cast<bool>(PopupManager::GetInstance().GetPopup<Zuzivaz::PopupBattlePassTicketPurchase>());
    if (!isPopupOpen) AfterEnableGoldenPassPopup();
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

// Runs when the player has bought the golden ticket, which unlocks more rewards of the city pass. The ticket flies to the page of
// the pass, if that is open. When it lands, the locks of the golden rewards open.
CommandEnumerator BattlePassManager::ShowNewTicket() {
    const auto page = PopupManager::GetInstance().GetPopup<PopupBattlePassPageV2>();
    CommandLibrary::Token pageLock = page ? page->HoldInput() : nullptr;   // the player can't tap the page while this exists
    co_yield Commands::WaitWhile(&GoodsFlight::IsUnderWay, GoodsFlight::watchTimeout);
    onUpdateUI();                 // shows the ticket on the page
    onGoldenActivePopupClose();   // starts the animation of the locks, which also blocks the page
    pageLock = nullptr;
    co_yield Commands::WaitForSeconds(locksOpeningSeconds);
    UpdateState();   // updates all buttons, now that the locks are open
}

}  // namespace Corvex

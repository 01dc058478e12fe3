#include "game/ads/FreeGoldAdManager.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Templates.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/hub/ScreenObserver.h"
#include "game/analytics/records/AnalyticsAdData.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/logging/Assert.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GiftEffect.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex::Zuzivaz {

using namespace AnalyticsDataDispatching;
using Popup::OpenFlags;
using Popup::PopupManager;

REGISTER_COMPONENT(FreeGoldAdManager)

namespace {

GameConfigBehaviour& GetConfig() { return *DataFramework::Get<GameConfigBehaviour>(); }

bool IsPauseOver() {
    const std::chrono::minutes pause(GetConfig().GetUI().GetFreeGoldAdTimeoutMinutes());
    return GetPlayer().GetSettings().GetFreeGoldTimeoutSecondsLeft(pause) <= 0;
}

Bundle FindBundle(const std::string& id) {
    const auto bundle = GetConfiguration().GetBundleById(id);
    Assertions::Assert::IsTrue(bundle && (*bundle)[GoodType::Gold] > 0, "The reward for a video has no gold");
    return bundle.value_or(Bundle());
}

}  // namespace

// --- Checking if the player can watch a video

void FreeGoldAdManager::HandleLoadingChange(RewardedAdLaodingState state) {
    isLoaded = state == RewardedAdLaodingState::Loaded;
    Refresh();
}

void FreeGoldAdManager::Refresh() {
    // Keep the buttons for the video until it covers them. The spinner is visible until then.
    if (isPlaying && PopupManager::GetInstance().GetShowSpinner()) return;
    const bool isNowAllowed = isLoaded && !isPlaying && GetPlayer().IsInitialized() &&
                              GetConfig().GetAdsConfiguration().HasAnyRewardedAdId() && IsPauseOver();
    if (std::exchange(isAllowed, isNowAllowed) == isNowAllowed) return;
    if (isAllowed) {
        baseBundle = FindBundle(GetConfig().GetUI().GetFreeGoldAdProductId());
        additionalBundle = FindBundle(GetConfig().GetUI().GetFreeGoldAdFollowingProductId());
    }
    freeGoldAdStateChanged();
}

// --- A series of videos

void FreeGoldAdManager::OnFreeGoldButtonPressed() {
    if (!isAllowed) return;
    currentBundle = {};
    adsWatched = 0;
    GetPlayer().GetProgress().SetRewardedFTUEPlayedSetting(RewardedVideoType::FreeGold, true);
    StartNextAd();
}

bool FreeGoldAdManager::HasNextAd() const {
    return isLoaded && !isPlaying && adsWatched < GetConfig().GetUI().GetFreeGoldAdMaxAdCount();
}

void FreeGoldAdManager::StartNextAd() {
    if (IsShowingAd()) return;
    attention = Attention::TakeOnAllPages();   // prevents other popups between a video and its reward
    popupsBefore = PopupManager::GetInstance().GetStackedPopupNames();
    isPlaying = true;
    DataFramework::Get<AnalyticsDataDispatcher>()->FireFreeGoldAdTriggered(
        AnalyticsFreeGoldAdData().SetWatchedCount(adsWatched));
    StartAd(RewardedVideoType::FreeGold);
}

void FreeGoldAdManager::OnRewarded() { Grant(adsWatched == 0 ? baseBundle : additionalBundle); }

void FreeGoldAdManager::OnAdFinished(bool rewarded) {
    isPlaying = isLoaded = false;
    if (rewarded) {
        ++adsWatched;
        StartRoutine(OfferNextAd());
    } else {
        ShowReward();
    }
    Refresh();
}

void FreeGoldAdManager::OnAdError() {
    isPlaying = false;
    if (!currentBundle.goods.empty()) return ShowReward();
    attention = {};
    RewardedAdLoadingBehaviour::OnAdError();
}

void FreeGoldAdManager::Grant(const Bundle& bundle) {
    const AnalyticsItemReceivedData record(ItemAction::AdsBonus, ItemReceivedReason::FreeGoldAdManager,
                                           ItemReceivedReasonGroup::FreeGold);
    Bundle granted = bundle;
    GetPlayer().GetConsumables().GrantUnseen(record, granted);
    GetPlayer().GetSettings().SetFreeGoldTimeoutSeconds(GetConfig().GetUI().GetFreeGoldAdTimeoutMinutes() * 60);
    currentBundle.AddGoods(granted);
}

Engine::Routine FreeGoldAdManager::OfferNextAd() {
    const double end = Engine::Clock::GetRealtime() + AdsLoadingTimeout;
    const bool isLast = adsWatched >= GetConfig().GetUI().GetFreeGoldAdMaxAdCount();
    while (!isLast && !isLoaded && !attention.IsOver() && Engine::Clock::GetRealtime() < end) co_await Engine::NextFrame{};
    if (HasPlayerMovedOn() || !HasNextAd() || !Engine::Templates::Find("PopupMoreAds")) {
        ShowReward();
        co_return;
    }
    // `attention` needn't prevent other popups any longer, because the popup that opens now does that.
    attention = Attention::Ask();
    DataFramework::Get<AnalyticsDataDispatcher>()->FireFreeGoldAdNextAdOffered(
        AnalyticsFreeGoldAdData().SetWatchedCount(adsWatched));
    PopupMoreAdsData data;
    data.adManager = this;
    PopupManager& popups = PopupManager::GetInstance();
    popups.ShowPU(popups.GetPu("PopupMoreAds"), OpenFlags::ShowBGRays, data);
}

// Returns true if the player is busy with something else now. They may have started a level, or
// closed the shop to continue their level, or opened another popup.
bool FreeGoldAdManager::HasPlayerMovedOn() const {
    const std::string popups = PopupManager::GetInstance().GetStackedPopupNames();
    const bool isInLevel = DataFramework::Get<ScreenObserver>()->GetCurrentSceneName() == "ZuzivazScene";
    const bool playsOn = isInLevel && popups.empty() && !popupsBefore.empty();
    return attention.IsOver() || playsOn || !popupsBefore.ends_with(popups);
}

// Shows all the gold from this series of videos. If the player is busy now, they see the gold when they are back on the map.
void FreeGoldAdManager::ShowReward() {
    const bool isElsewhere = HasPlayerMovedOn();
    const Attention series = std::exchange(attention, {});   // prevents other popups until GiftEffect opens
    const Bundle reward = std::exchange(currentBundle, {});
    if (reward.goods.empty()) return;
    DataFramework::Get<AnalyticsDataDispatcher>()->FireFreeGoldAdRewarded(
        AnalyticsFreeGoldAdData().SetWatchedCount(adsWatched));
    GiftEffectData data;
    data.gift = {.goods = reward, .giftType = GiftType::Support, .specialGoodType = {}};
    if (isElsewhere) return GiftEffect::ShowOnMap(data);
    PopupManager::GetInstance().ShowPU<GiftEffect>(OpenFlags::None, data);
}

}  // namespace Corvex::Zuzivaz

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
    Assertions::Assert::IsTrue(bundle && (*bundle)[GoodType::Gold] > 0, "a video pays gold");
    return bundle.value_or(Bundle());
}

}  // namespace

// --- Whether it is offered

void FreeGoldAdManager::HandleLoadingChange(RewardedAdLaodingState state) {
    isLoaded = state == RewardedAdLaodingState::Loaded;
    Refresh();
}

void FreeGoldAdManager::Refresh() {
    const bool isNowAllowed = isLoaded && !isPlaying && GetPlayer().IsInitialized() &&
                              GetConfig().GetAdsConfiguration().HasAnyRewardedAdId() && IsPauseOver();
    if (std::exchange(isAllowed, isNowAllowed) == isNowAllowed) return;
    if (isAllowed) {
        baseBundle = FindBundle(GetConfig().GetUI().GetFreeGoldAdProductId());
        additionalBundle = FindBundle(GetConfig().GetUI().GetFreeGoldAdFollowingProductId());
    }
    freeGoldAdStateChanged();
}

// --- A row of videos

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
    attention = Attention::TakeOnAllPages();   // no news between a video and its gift
    popupsBefore = PopupManager::GetInstance().GetStackedPopupNames();
    isPlaying = true;
    Refresh();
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
    if (IsElsewhere() || !HasNextAd() || !Engine::Templates::Find("PopupMoreAds")) {
        ShowReward();
        co_return;
    }
    attention = Attention::Ask();   // the popup keeps him itself, as long as it is there
    DataFramework::Get<AnalyticsDataDispatcher>()->FireFreeGoldAdNextAdOffered(
        AnalyticsFreeGoldAdData().SetWatchedCount(adsWatched));
    PopupMoreAdsData data;
    data.adManager = this;
    PopupManager& popups = PopupManager::GetInstance();
    popups.ShowPU(popups.GetPu("PopupMoreAds"), OpenFlags::ShowBGRays, data);
}

// He has set off for a level since, plays on in the one in which he had opened the shop, or has opened something in which nothing
// disturbs him.
bool FreeGoldAdManager::IsElsewhere() const {
    const std::string popups = PopupManager::GetInstance().GetStackedPopupNames();
    const bool isInLevel = DataFramework::Get<ScreenObserver>()->GetCurrentSceneName() == "ZuzivazScene";
    const bool playsOn = isInLevel && popups.empty() && !popupsBefore.empty();
    return attention.IsOver() || playsOn || !popupsBefore.ends_with(popups);
}

// Who is elsewhere by then sees it when he is back.
void FreeGoldAdManager::ShowReward() {
    const bool isElsewhere = IsElsewhere();
    const Attention row = std::exchange(attention, {});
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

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

// Updates whether buttons on several pages offer the player to watch videos for gold. After a series of videos, there is a pause.
void FreeGoldAdManager::Refresh() {
    // While a video is opening, a spinner is visible. The buttons only change when the video covers them.
    if (isPlaying && PopupManager::GetInstance().GetShowSpinner()) return;
    const bool wasOffered = isOffered;
    isOffered = isLoaded && !isPlaying && GetPlayer().IsInitialized() &&
                GetConfig().GetAdsConfiguration().HasAnyRewardedAdId() && IsPauseOver();
    if (isOffered == wasOffered) return;
    if (isOffered) {
        // The first video of a series is rewarded with `baseBundle`, and each further one with `additionalBundle`.
        baseBundle = FindBundle(GetConfig().GetUI().GetFreeGoldAdProductId());
        additionalBundle = FindBundle(GetConfig().GetUI().GetFreeGoldAdFollowingProductId());
    }
    freeGoldAdStateChanged();
}

// --- A series of videos

// Starts a series of videos. The player gets gold for each of them.
void FreeGoldAdManager::PlayVideos() {
    if (!isOffered) return;
    currentBundle = {};
    adsWatched = 0;
    // The player has found these videos, so the map needn't explain them any more.
    GetPlayer().GetProgress().SetRewardedFTUEPlayedSetting(RewardedVideoType::FreeGold, true);
    StartNextAd();
}

bool FreeGoldAdManager::HasNextAd() const {
    return isLoaded && !isPlaying && adsWatched < GetConfig().GetUI().GetFreeGoldAdMaxAdCount();
}

// Shows the first video of a series, or another one. `popupsBefore` shows later whether the player is still at the same place.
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

// Called after each video. Offers another one. If the player has left the video too early, the series ends instead, and they see
// the gold from its earlier videos.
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

// Called if a video can't be shown. The player then sees the gold from earlier videos in this series, or else an error message.
void FreeGoldAdManager::OnAdError() {
    isPlaying = false;
    const bool hasWonGold = !currentBundle.goods.empty();
    if (hasWonGold) return ShowReward();
    attention = {};   // other popups may open again
    RewardedAdLoadingBehaviour::OnAdError();
}

// Grants the reward for a video at once, but the counters don't show the gold before the popup at the end of the series. Also
// restarts the pause between two series, so that it begins with the last video.
void FreeGoldAdManager::Grant(const Bundle& bundle) {
    const AnalyticsItemReceivedData record(ItemAction::AdsBonus, ItemReceivedReason::FreeGoldAdManager,
                                           ItemReceivedReasonGroup::FreeGold);
    Bundle granted = bundle;   // a copy, because GrantUnseen() puts tokens into it, which keep the gold off the counters
    GetPlayer().GetConsumables().GrantUnseen(record, granted);
    GetPlayer().GetSettings().SetFreeGoldTimeoutSeconds(GetConfig().GetUI().GetFreeGoldAdTimeoutMinutes() * 60);
    currentBundle.AddGoods(granted);
}

// Opens a popup that offers the next video of the series. If none is ready, waits a few seconds for it. The series ends if there is
// no other video, or if the player is busy with something else.
Engine::Routine FreeGoldAdManager::OfferNextAd() {
    const double waitEnd = Engine::Clock::GetRealtime() + nextVideoTimeout;
    const bool wasLastVideo = adsWatched >= GetConfig().GetUI().GetFreeGoldAdMaxAdCount();
    while (!wasLastVideo && !isLoaded && !IsInterrupted() && Engine::Clock::GetRealtime() < waitEnd) {
        co_await Engine::NextFrame{};
    }
    // IsPlayerElsewhere() is stricter than IsInterrupted(): it also notices popups that the player has opened or closed.
    // Without its template, PopupMoreAds can't open, so the series ends.
    if (IsPlayerElsewhere() || !HasNextAd() || !Engine::Templates::Find("PopupMoreAds")) {
        ShowReward();
        co_return;
    }
    StopBlockingPopups();   // PopupMoreAds keeps other popups away by itself
    DataFramework::Get<AnalyticsDataDispatcher>()->FireFreeGoldAdNextAdOffered(
        AnalyticsFreeGoldAdData().SetWatchedCount(adsWatched));
    PopupMoreAdsData data;
    data.adManager = this;
    PopupManager& popups = PopupManager::GetInstance();
    popups.ShowPopup(popups.TakePopup("PopupMoreAds"), OpenFlags::ShowBGRays, data);
}

// From now on, `attention` only tells whether the player has started something else.
void FreeGoldAdManager::StopBlockingPopups() { attention = Attention::IfPlayerIsFree(); }

// Returns true if the player has started something else during the series, for example by tapping a button.
bool FreeGoldAdManager::IsInterrupted() const { return attention.IsOver(); }

// Returns true if the player has turned to something else since the last video started.
bool FreeGoldAdManager::IsPlayerElsewhere() const {
    // Both lists name the open popups from top to bottom, for example "PopupYesNo, PopupPause". If the player has only closed
    // popups since, `popupsNow` is the end of `popupsBefore`.
    const std::string popupsNow = PopupManager::GetInstance().GetStackedPopupNames();
    const bool hasOpenedPopup = !popupsBefore.ends_with(popupsNow);
    const bool isInLevel = DataFramework::Get<ScreenObserver>()->GetCurrentSceneName() == "ZuzivazScene";
    const bool hasReturnedToLevel = isInLevel && popupsNow.empty() && !popupsBefore.empty();   // for example from the shop
    const bool hasStartedSomething = IsInterrupted();                                          // for example a new level
    return hasStartedSomething || hasReturnedToLevel || hasOpenedPopup;
}

// Shows all the gold from this series of videos. If the player is busy now, they see the gold when they are back on the map.
void FreeGoldAdManager::ShowReward() {
    // `attention` notices what the player starts, and keeps other popups away. Ask it before it is moved.
    const bool isElsewhere = IsPlayerElsewhere();
    const Attention keepsOtherPopupsAway = std::exchange(attention, {});   // until the end of this function, which opens a popup
    const Bundle reward = std::exchange(currentBundle, {});
    if (reward.goods.empty()) return;
    DataFramework::Get<AnalyticsDataDispatcher>()->FireFreeGoldAdRewarded(
        AnalyticsFreeGoldAdData().SetWatchedCount(adsWatched));
    GiftEffectData data;
    data.gift = {.goods = reward, .giftType = GiftType::Support, .specialGoodType = {}};   // `giftType` is how the box looks
    if (isElsewhere) return GiftEffect::ShowOnMap(data);
    PopupManager::GetInstance().ShowPopup<GiftEffect>(OpenFlags::None, data);
}

}  // namespace Corvex::Zuzivaz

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

// Players can watch a series of videos, and get gold for each of them. Several buttons in the game offer that. Updates whether
// there is such an offer now.
void FreeGoldAdManager::Refresh() {
    // If the buttons changed now, the player would see it. OnUpdate() calls this function again when the video covers them.
    const bool isVideoOpening = isPlaying && PopupManager::GetInstance().GetShowSpinner();
    if (isVideoOpening) return;
    const bool wasOffered = isOffered;
    // After each series, there is a pause of some minutes.
    isOffered = isLoaded && !isPlaying && GetPlayer().IsInitialized() &&
                GetConfig().GetAdsConfiguration().HasAnyRewardedAdId() && IsPauseOver();
    if (isOffered == wasOffered) return;
    if (isOffered) {
        baseBundle = FindBundle(GetConfig().GetUI().GetFreeGoldAdProductId());                  // for the first video
        additionalBundle = FindBundle(GetConfig().GetUI().GetFreeGoldAdFollowingProductId());   // for each further video
    }
    freeGoldAdStateChanged();   // updates the buttons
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

// Shows the next video of a series, or the first one. Also remembers which popups are open. After the video, IsPlayerElsewhere()
// compares them with the popups that are open then.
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

// Gives the player the gold for a video. They only see it after the last video of the series, together with the other gold. Until
// then, the gold counter on the screen doesn't include it.
void FreeGoldAdManager::Grant(const Bundle& bundle) {
    const AnalyticsItemReceivedData record(ItemAction::AdsBonus, ItemReceivedReason::FreeGoldAdManager,
                                           ItemReceivedReasonGroup::FreeGold);
    Bundle granted = bundle;
    // Also stores a token in `granted`, which hides the gold from the counter until the player sees it.
    GetPlayer().GetConsumables().GrantUnseen(record, granted);
    // The pause before the next series begins again with each video.
    GetPlayer().GetSettings().SetFreeGoldTimeoutSeconds(GetConfig().GetUI().GetFreeGoldAdTimeoutMinutes() * 60);
    currentBundle.AddGoods(granted);   // what the player sees at the end of the series
}

// Called after a video that has earned the player some gold. Opens a popup that offers another one. If that isn't possible, the
// series of videos ends, and the player sees all their gold.
Engine::Routine FreeGoldAdManager::OfferNextAd() {
    const bool wasLastVideo = adsWatched >= GetConfig().GetUI().GetFreeGoldAdMaxAdCount();
    // The next video may still be loading. Waits a few seconds for it, unless the player starts something else, such as a level.
    const double waitEnd = Engine::Clock::GetRealtime() + nextVideoTimeout;
    while (!wasLastVideo && !isLoaded && !HasStartedSomethingElse() && Engine::Clock::GetRealtime() < waitEnd) {
        co_await Engine::NextFrame{};
    }
    // The player may also be "elsewhere" because they have opened another popup. Without its template, PopupMoreAds can't open.
    const bool canOfferVideo = !IsPlayerElsewhere() && HasNextAd() && Engine::Templates::Find("PopupMoreAds");
    if (!canOfferVideo) {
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

// Returns true if the player has started something else during the series of videos, for example a level.
bool FreeGoldAdManager::HasStartedSomethingElse() const { return attention.IsOver(); }

// Returns true if the player has turned to something else since the last video started. They shouldn't be disturbed then.
bool FreeGoldAdManager::IsPlayerElsewhere() const {
    if (HasStartedSomethingElse()) return true;   // for example a level
    // Otherwise, the open popups tell whether the player is still at the same place.
    // Both texts name all open popups from top to bottom, for example "PopupYesNo, PopupPause". If the player has only closed
    // popups, the names that are left are the end of `popupsBefore`.
    const std::string popupsNow = PopupManager::GetInstance().GetStackedPopupNames();
    const bool hasOpenedPopup = !popupsBefore.ends_with(popupsNow);
    if (hasOpenedPopup) return true;
    // If the player has closed all popups, they may be back in their level, and go on playing.
    const bool hasClosedAllPopups = popupsNow.empty() && !popupsBefore.empty();
    const bool isInLevel = DataFramework::Get<ScreenObserver>()->GetCurrentSceneName() == "ZuzivazScene";
    return hasClosedAllPopups && isInLevel;
}

// Called at the end of a series of videos. Shows the player all the gold that they have earned with it. If they are busy with
// something else, they see the gold when they are back on the map.
void FreeGoldAdManager::ShowReward() {
    const bool isElsewhere = IsPlayerElsewhere();   // keep this before the next statement, which resets `attention`
    // During a video, `attention` keeps other popups away. This must not end before the popup with the gold opens.
    const Attention keepsOtherPopupsAway = std::exchange(attention, {});
    const Bundle earnedGold = std::exchange(currentBundle, {});
    if (earnedGold.goods.empty()) return;   // the player has left the first video too early
    DataFramework::Get<AnalyticsDataDispatcher>()->FireFreeGoldAdRewarded(
        AnalyticsFreeGoldAdData().SetWatchedCount(adsWatched));
    GiftEffectData data;
    data.gift = {.goods = earnedGold, .giftType = GiftType::Support, .specialGoodType = {}};   // `giftType` is how the box looks
    if (isElsewhere) return GiftEffect::ShowOnMap(data);
    PopupManager::GetInstance().ShowPopup<GiftEffect>(OpenFlags::None, data);
}

}  // namespace Corvex::Zuzivaz

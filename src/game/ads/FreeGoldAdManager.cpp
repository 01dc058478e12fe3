#include "game/ads/FreeGoldAdManager.h"

#include "engine/scene/ComponentTypes.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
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

// Players can watch a series of videos, and get gold for each of them. Several buttons in the game offer that. Updates whether
// there is such an offer now.
void FreeGoldAdManager::OnUpdate() {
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

// Shows the next video of a series, or the first one.
void FreeGoldAdManager::StartNextAd() {
    if (IsShowingAd()) return;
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
}

// Called if a video can't be shown. The player then sees the gold from earlier videos in this series, or else an error message.
void FreeGoldAdManager::OnAdError() {
    isPlaying = false;
    const bool hasWonGold = !currentBundle.goods.empty();
    if (hasWonGold) return ShowReward();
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
    PopupManager& popups = PopupManager::GetInstance();
    const bool wasLastVideo = adsWatched >= GetConfig().GetUI().GetFreeGoldAdMaxAdCount();
    // The next video may still be loading. Until then, the spinner keeps the player from starting something else, such as a level.
    const CommandLibrary::Token spinner = popups.ShowSpinner();
    const double waitEnd = Engine::Clock::GetRealtime() + nextVideoTimeout;
    co_await Engine::Until{[=, this] { return wasLastVideo || isLoaded || Engine::Clock::GetRealtime() >= waitEnd; }};
    if (!HasNextAd()) {
        ShowReward();
        co_return;
    }
    DataFramework::Get<AnalyticsDataDispatcher>()->FireFreeGoldAdNextAdOffered(
        AnalyticsFreeGoldAdData().SetWatchedCount(adsWatched));
    PopupMoreAdsData data;
    data.adManager = this;
    popups.ShowPopup(popups.TakePopup("PopupMoreAds"), OpenFlags::ShowBGRays, data);
}

// Called at the end of a series of videos. Shows the player all the gold that they have earned with it.
void FreeGoldAdManager::ShowReward() {
    const Bundle earnedGold = std::exchange(currentBundle, {});
    if (earnedGold.goods.empty()) return;   // the player has left the first video too early
    DataFramework::Get<AnalyticsDataDispatcher>()->FireFreeGoldAdRewarded(
        AnalyticsFreeGoldAdData().SetWatchedCount(adsWatched));
    GiftEffectData data;
    data.gift = {.goods = earnedGold, .giftType = GiftType::Support, .specialGoodType = {}};   // `giftType` is how the box looks
    PopupManager::GetInstance().ShowPopup<GiftEffect>(OpenFlags::None, data);
}

}  // namespace Corvex::Zuzivaz

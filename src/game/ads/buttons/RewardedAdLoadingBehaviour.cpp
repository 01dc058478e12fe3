#include "game/ads/buttons/RewardedAdLoadingBehaviour.h"

#include "engine/core/Enum.h"
#include "game/ads/IAdProvider.h"
#include "game/backend/ErrorCodes.h"
#include "game/device/NetworkReachabilityChecker.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"

namespace Corvex {

using Ads::RewardedResult;

namespace {

Ads::IRewardedAdIntegration& GetRewardedAd() { return DataFramework::Get<Ads::IAdProvider>()->GetRewarded(); }

}  // namespace

void RewardedAdLoadingBehaviour::ReportButtonShown(AdPlacement placement, RewardedVideoType rewardType) {
    GetRewardedAd().ReportButtonShown(placement, rewardType);
}

void RewardedAdLoadingBehaviour::ReportButtonClick(AdPlacement placement, RewardedVideoType rewardType) {
    GetRewardedAd().ReportButtonClick(placement, rewardType);
}

// --- Checking if a video is available

// Starts to watch whether a video is available, until the component is disabled.
void RewardedAdLoadingBehaviour::OnEnable() {
    if (DataFramework::IsNull()) return;   // the game is quitting
    const auto network = DataFramework::Get<NetworkReachabilityChecker>();
    networkIsReachable = network->IsLastReachable();
    network->networkReachabilityChanged.Add(this, &RewardedAdLoadingBehaviour::OnNetworkReachabilityChanged);
    GetRewardedAd().adLoaded.Add(this, &RewardedAdLoadingBehaviour::OnAdLoaded);
    poll = StartRoutine(Poll());
}

void RewardedAdLoadingBehaviour::OnDisable() {
    if (DataFramework::IsNull()) return;   // the game is quitting
    poll.Stop();
    DataFramework::Get<NetworkReachabilityChecker>()->networkReachabilityChanged.Remove(
        this, &RewardedAdLoadingBehaviour::OnNetworkReachabilityChanged);
    GetRewardedAd().adLoaded.Remove(this, &RewardedAdLoadingBehaviour::OnAdLoaded);
}

void RewardedAdLoadingBehaviour::OnNetworkReachabilityChanged(const NetworkReachabilityChangedEventArgs& args) {
    networkIsReachable = args.networkReachability != Engine::NetworkReachability::NotReachable;
}

// There is an event when a video has loaded, but none for the other states, so this function checks the state every second.
Engine::Routine RewardedAdLoadingBehaviour::Poll() {
    bool wasLoaded = false;
    for (;;) {
        if (DataFramework::Get<Ads::IAdProvider>()->IsInitialized()) {
            const RewardedAdLaodingState state = GetState();
            // After each video, the next one is usually ready in a moment. The buttons that offer it mustn't disappear until then.
            const bool isNextLoading = wasLoaded && state == RewardedAdLaodingState::Loading;
            wasLoaded = state == RewardedAdLaodingState::Loaded;
            if (!isNextLoading) HandleLoadingChange(state);
        }
        co_await Engine::RealSeconds{1};
    }
}

// Tells whether the player can watch a video now, or why they can't.
RewardedAdLaodingState RewardedAdLoadingBehaviour::GetState() const {
    const auto& ad = GetRewardedAd();
    if (!ad.AllowShow()) return RewardedAdLaodingState::NotAvailable;
    if (ad.IsLoaded()) return RewardedAdLaodingState::Loaded;
    if (ad.IsLoading()) return RewardedAdLaodingState::Loading;
    return networkIsReachable ? RewardedAdLaodingState::NotAvailable : RewardedAdLaodingState::NoInternet;
}

// --- Showing a video

bool RewardedAdLoadingBehaviour::IsShowingAd() { return GetRewardedAd().IsShowingAd(); }
bool RewardedAdLoadingBehaviour::IsLoadingAd() { return GetRewardedAd().IsLoading(); }

// Shows a video for which the player gets a reward. `rewardedVideoType` tells analytics what they get.
void RewardedAdLoadingBehaviour::StartAd(RewardedVideoType rewardedVideoType) {
    if (IsShowingAd()) return;   // the player has tapped twice
    const auto isRewarded = std::make_shared<bool>(false);
    // Usually, this callback runs twice: when the player has seen enough of the video for the reward, and when the video is closed.
    const auto onResult = [self = Hold(this), isRewarded](RewardedResult result) {
        // If the video never opens, or disappears by itself, it has timed out. The player gets the reward then, too.
        const bool earnsReward = result == RewardedResult::Rewarded || result == RewardedResult::TimedOut;
        if (earnsReward && !*isRewarded) {
            *isRewarded = true;
            self->OnRewarded();
        }
        switch (result) {
            case RewardedResult::Rewarded: return;   // the video is still open, so this isn't the end
            case RewardedResult::Closed:
            case RewardedResult::TimedOut: return self->OnAdFinished(*isRewarded);
            default: return self->OnAdError();   // the video couldn't be shown
        }
    };
    GetRewardedAd().ShowAd(Engine::ToName(rewardedVideoType), onResult);
}

void RewardedAdLoadingBehaviour::OnAdError() {
    Popup::PopupManager::GetInstance().ShowServerUnreachable(ErrorCodes::noAdsAvailable);
}

}  // namespace Corvex

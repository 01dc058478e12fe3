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

void RewardedAdLoadingBehaviour::OnAdButtonReady(AdPlacement placement, RewardedVideoType rewardType) {
    GetRewardedAd().OnAdButtonReady(placement, rewardType);
}

void RewardedAdLoadingBehaviour::OnAdButtonClicked(AdPlacement placement, RewardedVideoType rewardType) {
    GetRewardedAd().OnAdButtonClicked(placement, rewardType);
}

// --- Checking if a video is available

void RewardedAdLoadingBehaviour::OnEnable() {
    if (DataFramework::IsNull()) return;
    const auto network = DataFramework::Get<NetworkReachabilityChecker>();
    networkIsReachable = network->IsLastReachable();
    network->networkReachabilityChanged.Add(this, &RewardedAdLoadingBehaviour::OnNetworkReachabilityChanged);
    GetRewardedAd().adLoaded.Add(this, &RewardedAdLoadingBehaviour::OnAdLoaded);
    poll = StartRoutine(Poll());
}

void RewardedAdLoadingBehaviour::OnDisable() {
    if (DataFramework::IsNull()) return;
    poll.Stop();
    DataFramework::Get<NetworkReachabilityChecker>()->networkReachabilityChanged.Remove(
        this, &RewardedAdLoadingBehaviour::OnNetworkReachabilityChanged);
    GetRewardedAd().adLoaded.Remove(this, &RewardedAdLoadingBehaviour::OnAdLoaded);
}

void RewardedAdLoadingBehaviour::OnNetworkReachabilityChanged(const NetworkReachabilityChangedEventArgs& args) {
    networkIsReachable = args.networkReachability != Engine::NetworkReachability::NotReachable;
}

Engine::Routine RewardedAdLoadingBehaviour::Poll() {
    for (;;) {
        if (DataFramework::Get<Ads::IAdProvider>()->IsInitialized()) HandleLoadingChange(GetState());
        co_await Engine::RealSeconds{1};
    }
}

RewardedAdLaodingState RewardedAdLoadingBehaviour::GetState() const {
    const auto& ad = GetRewardedAd();
    if (!ad.AllowShow()) return RewardedAdLaodingState::NotAvailable;
    if (ad.IsLoaded()) return RewardedAdLaodingState::Loaded;
    if (ad.IsLoading()) return RewardedAdLaodingState::Loading;
    return networkIsReachable ? RewardedAdLaodingState::NotAvailable : RewardedAdLaodingState::NoInternet;
}

// --- Showing a video

bool RewardedAdLoadingBehaviour::IsShowingAd() { return GetRewardedAd().IsShowingAd(); }

void RewardedAdLoadingBehaviour::StartAd(RewardedVideoType rewardedVideoType) {
    if (IsShowingAd()) return;
    const auto isRewarded = std::make_shared<bool>(false);
    GetRewardedAd().ShowAd(Engine::ToName(rewardedVideoType), [self = Hold(this), isRewarded](RewardedResult result) {
        const bool isEarned = result == RewardedResult::Rewarded || result == RewardedResult::TimedOut;
        if (isEarned && !std::exchange(*isRewarded, true)) self->OnRewarded();
        switch (result) {
            case RewardedResult::Rewarded: return;
            case RewardedResult::Closed:
            case RewardedResult::TimedOut: return self->OnAdFinished(*isRewarded);
            default: return self->OnAdError();
        }
    });
}

void RewardedAdLoadingBehaviour::OnAdError() {
    Popup::PopupManager::GetInstance().ShowServerUnreachablePU(ErrorCodes::noAdsAvailable);
}

}  // namespace Corvex

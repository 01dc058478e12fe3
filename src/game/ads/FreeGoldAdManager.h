#pragma once

#include "game/ads/buttons/RewardedAdLoadingBehaviour.h"
#include "game/config/records/Bundle.h"
#include "game/popups/framework/PopupData.h"

namespace Corvex::Zuzivaz {

// Offers gold for watching videos. The player can watch a series of videos, and then has to wait for some time. Each reward is
// granted at once. At the end of the series, the player sees all the gold together.
class FreeGoldAdManager : public RewardedAdLoadingBehaviour {
public:
    bool IsOffered() const { return isOffered; }
    Engine::Event<> freeGoldAdStateChanged;

    void PlayVideos();                // starts a series of videos
    bool HasNextAd() const;           // whether another video in this series is available
    void StartNextAd();
    void ShowReward();                // ends the series, and shows what the player has won

    // The rewards for the first video, and for each further video. They don't change during a series, even if
    // a new configuration arrives.
    const Bundle& GetBaseBundle() const { return baseBundle; }
    const Bundle& GetAdditionalBundle() const { return additionalBundle; }
    const Bundle& GetCurrentBundle() const { return currentBundle; }   // what the player has won in this series

protected:
    void OnUpdate() override;

    void HandleLoadingChange(RewardedAdLaodingState state) override { isLoaded = state == RewardedAdLaodingState::Loaded; }
    void OnRewarded() override;
    void OnAdFinished(bool rewarded) override;
    void OnAdError() override;

private:
    // How many seconds the player waits for another video before the series ends.
    static constexpr double nextVideoTimeout = 4;

    void Grant(const Bundle& bundle);
    Engine::Routine OfferNextAd();

    bool isLoaded = false, isPlaying = false;   // whether a video is ready, and whether the player is watching one
    bool isOffered = false;                     // whether the player can start a new series
    int adsWatched = 0;
    Bundle baseBundle, additionalBundle, currentBundle;
};

// Data for the popup between two videos.
struct PopupMoreAdsData : PopupDataBase {
    Engine::Handle<FreeGoldAdManager> adManager;
};

}  // namespace Corvex::Zuzivaz

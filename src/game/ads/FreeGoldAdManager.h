#pragma once

#include "game/ads/buttons/RewardedAdLoadingBehaviour.h"
#include "game/config/records/Bundle.h"
#include "game/foundation/commands/Attention.h"
#include "game/popups/framework/PopupData.h"

namespace Corvex::Zuzivaz {

// Gold for videos: players who have never paid may watch a few in a row, then there is a pause. What each brought is
// theirs at once; at the end they see all of it.
class FreeGoldAdManager : public RewardedAdLoadingBehaviour {
public:
    bool ShowButton() const { return isAllowed; }
    Engine::Event<> freeGoldAdStateChanged;

    void OnFreeGoldButtonPressed();   // begins a row
    bool HasNextAd() const;           // that may follow
    void StartNextAd();
    void ShowReward();                // ends it

    // What the first and each further video bring. That stands from when the row is offered, whatever a new configuration says.
    const Bundle& GetBaseBundle() const { return baseBundle; }
    const Bundle& GetAdditionalBundle() const { return additionalBundle; }
    const Bundle& GetCurrentBundle() const { return currentBundle; }   // that the row has brought

protected:
    void OnUpdate() override { Refresh(); }

    void HandleLoadingChange(RewardedAdLaodingState state) override;
    void OnRewarded() override;
    void OnAdFinished(bool rewarded) override;
    void OnAdError() override;

private:
    static constexpr double AdsLoadingTimeout = 4;   // seconds that the player waits for the next one

    void Refresh();
    void Grant(const Bundle& bundle);
    Engine::Routine OfferNextAd();
    bool IsElsewhere() const;

    bool isLoaded = false, isPlaying = false, isAllowed = false;
    Attention attention;   // for the row, until he sets off for a level
    std::string popupsBefore;   // in which he has tapped on it, from the top down: he may close some meanwhile
    int adsWatched = 0;
    Bundle baseBundle, additionalBundle, currentBundle;
};

// What the popup between two videos is opened with.
struct PopupMoreAdsData : PopupDataBase {
    Engine::Handle<FreeGoldAdManager> adManager;
};

}  // namespace Corvex::Zuzivaz

#include "game/play/popups/LevelEndAd.h"

#include "game/ads/IAdProvider.h"
#include "game/ads/IInterstitialAdIntegration.h"
#include "game/events/TriggerManager.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex::Zuzivaz {

// Shows an ad after a level, if there is one, and then calls `andThen`.
void ShowLevelEndAd(const std::string& placement, std::function<void()> andThen) {
    using enum Ads::InterstitialResult;
    const auto onAdEnded = [andThen = std::move(andThen)](Ads::InterstitialResult result) {
        // An ad times out if it doesn't report that it was closed. The player may have seen it anyway.
        const bool countsAsWatched = result == Closed || result == TimedOut;
        if (!countsAsWatched) return andThen();
        // Chooses offers for players who have watched an ad, and calls `andThen`. The offers only appear later, on the map.
        DataFramework::Get<TriggerManager>()->ShowAfterAd(andThen);
    };
    DataFramework::Get<Ads::IAdProvider>()->GetInterstitial().ShowAd(placement, onAdEnded);
}

}  // namespace Corvex::Zuzivaz

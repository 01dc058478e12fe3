#include "game/play/popups/LevelEndAd.h"

#include "game/ads/IAdProvider.h"
#include "game/ads/IInterstitialAdIntegration.h"
#include "game/events/TriggerManager.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex::Zuzivaz {

void ShowLevelEndAd(const std::string& placement, std::function<void()> andThen) {
    using enum Ads::InterstitialResult;
    const auto goOn = [andThen = std::move(andThen)](Ads::InterstitialResult result) {
        if (result != Closed && result != TimedOut) return andThen();
        DataFramework::Get<TriggerManager>()->ShowAfterAd(andThen);
    };
    DataFramework::Get<Ads::IAdProvider>()->GetInterstitial().ShowAd(placement, goOn);
}

}  // namespace Corvex::Zuzivaz

#include "game/ads/fake/AdProvider.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/LevelTest.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex::Zuzivaz {

using Popup::PopupManager;

// Tests the fake ads that the game shows if there is no ad network.
class FakeAdsTest : public LevelTest {
protected:
    FakeAdsTest() { ads.StartRoutine(ads.StartWithConsent()); }

    template <class Integration>
    void Show(Integration& integration) {
        told.clear();
        integration.ShowAd("Test", [this](auto result) { told += Engine::ToName(result) + ' '; });
    }

    Ads::Fake::AdProvider& ads = Engine::SceneObject::Create("Ads").AddComponent<Ads::Fake::AdProvider>();
    std::string told;
};

TEST_F(FakeAdsTest, PlayerDecidesWhetherAFakeAdIsRewarded) {
    for (const bool isEarned : {true, false}) {
        Show(ads.GetRewarded());
        StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupFakeAd"; });
        Step(1);
        EXPECT_TRUE(ads.IsShowingFullscreenAd());
        if (!isEarned) TapPopup("Panel/Earned");
        Step(0.5);
        TapPopup("Panel/Done");
        StepUntil([this] { return !told.empty(); });
        EXPECT_EQ(told, isEarned ? "Rewarded Closed " : "Closed ");
        Step(1);
    }
}

TEST_F(FakeAdsTest, PayersSeeNoFakeAds) {
    Show(ads.GetBanner());
    ads.GetBanner().Show();
    GetPlayer().GetSettings().SetIsPayer(true);
    EXPECT_EQ(told, "Available Shown Destroyed ");
    Show(ads.GetInterstitial());
    EXPECT_EQ(told, "NotAllowed ");
}

}  // namespace Corvex::Zuzivaz

#include "game/events/BattlePassManager.h"

#include "game/events/EventManager.h"
#include "game/events/pass/BattlePassEnterButton.h"
#include "game/events/pass/PopupBattlePassPage.h"
#include "game/maps/MapTest.h"
#include "game/popups/framework/PopupManager.h"
#include "services/Services.h"

namespace Corvex {

using Popup::PopupManager;
using Zuzivaz::PopupBattlePassPageV2;

struct WithServices {
    WithServices() { Services::Install(); }
};

// The city pass by taps, from the map on.
class CityPassTest : WithServices, public MapTest {
protected:
    CityPassTest() {
        Reach({0, 40});
        const auto events = DataFramework::Get<EventManager>();
        const auto record = events->GetEvent<BattlePass>([](auto&) { return true; });
        events->ActivateEvent(pass, *record, Placements::DebugMenu, "", true);
        manager->UpdateState();
        manager->UpdateLastStateOfProgressBar(BattlePassProgressType::ShowIncreaseAnimationInPage);
    }

    void OpenPage() {
        TapOn(*BattlePassEnterButton::GetInstance());
        StepUntil([this] { return (page = PopupManager::GetInstance().GetPopup<PopupBattlePassPageV2>()) && !PopupManager::IsAnimating(); });
        WaitForPage();
    }
    void WaitForPage() {
        StepUntil([this] { return PopupManager::GetInstance().GetCurrentPopup() == page && !page->GetObject().Find("Blocker")->IsActive(); });
        Step(0.2);
    }
    void TapReward(int level, const char* side) {
        TapAt(page->GetObject().Find(fmt::format("Panel/View/Content/Stages/Stage{}/{}/Card/Back", level, side))->GetTransform());
    }
    bool IsOpen(std::string_view popup) { return PopupManager::GetInstance().GetCurrentPopupName() == popup; }

    BattlePassSetting& pass = GetProgress().GetBattlePassSettings();
    Engine::Handle<BattlePassManager> manager = BattlePassManager::GetInstance();
    Engine::Handle<PopupBattlePassPageV2> page;
};

TEST_F(CityPassTest, AWonLevelBringsPointsAndTheTicketASecondRowOfRewards) {
    OpenMap();
    StepUntil([this] { return manager->IsAddressableReady(); });
    TapLevel(40);
    WinLevel();
    EXPECT_GT(pass.GetCollectedPoints(), 0);
    manager->AddCollectedPoints(30);

    OpenPage();
    EXPECT_EQ(pass.GetLastAddedPoints(), 0) << "they were shown";
    const int gold = GetPlayer().GetConsumables().GetGold();
    TapReward(0, "Free");
    EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), gold + 50);
    WaitForPage();

    TapReward(0, "Paid");
    StepUntil([this] { return IsOpen("PopupBattlePassTicketPurchase") && !PopupManager::IsAnimating(); });
    Step(0.5);
    TapPopup("Panel/Purchase");
    StepUntil([this] { return IsOpen("GiftEffect"); });
    while (IsOpen("GiftEffect") && !HasFailure()) TapPopup("CloseButton");
    EXPECT_TRUE(pass.IsGolden());
    WaitForPage();
    TapReward(0, "Paid");
    EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), gold + 50 + 200);
    EXPECT_TRUE(pass.IsPaidRewardCollected(0));
}

}  // namespace Corvex

#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/events/Challenges.h"
#include "game/events/EventManager.h"
#include "game/maps/MapTest.h"
#include "game/maps/MapVisits.h"
#include "game/maps/hud/InterfaceLandmarkUi.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/StreakEventSetting.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {

using Popup::PopupManager;

// Removes a bundle from the configuration for a while.
class WithheldTest : public MapTest {
protected:
    static void Rename(const std::string& from, const std::string& to) {
        std::ranges::find(GetConfiguration().bundles, from, &Bundle::id)->id = to;
        GetConfiguration().PrepareData();
    }
    static void Withhold(const std::string& id) { Rename(id, id + "?"); }
    static void Return(const std::string& id) { Rename(id + "?", id); }

    static int GetGold() { return GetPlayer().GetConsumables().GetGold(); }
    void WaitFor(const char* popup, Line line = Line::current()) {
        StepUntil([=] { return PopupManager::GetInstance().GetCurrentPopupName() == popup; }, 30, line);
        Step(1);
    }
};

TEST_F(WithheldTest, TaskStaysClaimableWhileItsBundleIsMissing) {
    Reach({0, 20});
    OpenMap();
    Zuzivaz::Challenges& tasks = *DataFramework::Get<Zuzivaz::Challenges>();
    Zuzivaz::Challenge& task = *tasks.dailyChallenges.front();
    tasks.IncreaseProgress(task.GetType(), task.GetGoalAmount());
    tasks.ApplyDailyChallengeProgress();
    Withhold("challenge1");
    EXPECT_FALSE(tasks.Claim(task));
    EXPECT_TRUE(task.IsClaimable());
    Return("challenge1");
    EXPECT_TRUE(tasks.Claim(task));
}

TEST_F(WithheldTest, LandmarkStaysClaimableWhileItsBundleIsMissing) {
    Reach({0, 10});
    for (int i = 0; i < 10; ++i) GetProgress().GetLevel({0, i}).Won(1000, 3, i + 1, false);
    OpenMap();
    Withhold("landmark1");
    TapOn(*InterfaceLandmarkUi::GetInstance()->GetButton());
    WaitFor("PopupMessage");
    PopupManager::GetInstance().ClosePopup();
    WaitForMap();
    EXPECT_EQ(map->GetCurrentLandmarkIndex(), 0);

    Return("landmark1");
    TapOn(*InterfaceLandmarkUi::GetInstance()->GetButton());
    WaitFor("GiftEffect");
}

TEST_F(WithheldTest, DefaultTilesReplaceAMissingTileSet) {
    Reach({0, 30});
    GetPlayer().GetSettings().SetSelectedTileSetId(103);
    OpenMap();
    std::erase_if(GetConfiguration().contentContainer->tileSets, [](const auto& tileSet) { return tileSet.tileSetId == 103; });
    TapLevel(30);
    EXPECT_TRUE(controller->GetTileSet());
    EXPECT_EQ(GetPlayer().GetSettings().GetSelectedTileSetId(), 103) << "the player's choice is kept";
}

TEST_F(WithheldTest, MapShowsTheRewardOfAnEndedEvent) {
    Reach({0, 30});
    OpenMap();
    const auto calendar = DataFramework::Get<EventManager>();
    auto& lighthouse = GetProgress().GetEvent<StreakEventSetting>();
    const auto record = calendar->GetEvent<StreakEvent>([](auto&) { return true; });
    lighthouse.Assign(*record);
    lighthouse.Activate(*record, Placements::None, "");
    for (int floor = 0; floor < record->nodesCount; ++floor) lighthouse.ClimbOneFloor();

    const int before = GetGold();
    calendar->DisableEvent(Placements::None, "", lighthouse, record.get());
    EXPECT_GT(GetGold(), before);
    EXPECT_EQ(GetShownGold(), before) << "the gift box isn't open yet";
    map->GetComponent<MapVisits>()->TryShowEvents(true);
    WaitFor("GiftEffect");
}

}  // namespace Corvex

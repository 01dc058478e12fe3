#include "game/maps/MainScreenRewardView.h"

#include "game/maps/MapTest.h"
#include "game/maps/hud/InterfaceLandmarkUi.h"
#include "game/maps/hud/InterfaceTicketUi.h"

namespace Corvex {

// What the map's counters show after a won level is what the player has.
class MapRewardTest : public MapTest {
protected:
    static std::string Read(const Engine::Component& at, std::string_view path) {
        return at.GetObject().Find(path)->GetComponentInChildren<Engine::Text>(true)->GetText();
    }
    void ExpectCountersAgree() {
        const auto bar = map->GetMenuSceneRoot()->GetComponentInChildren<InterfaceCurrency>(true);
        StepUntil([&] { return Read(*bar, "Bar/Amount") == fmt::to_string(GetPlayer().GetConsumables().GetGold()); });
        EXPECT_EQ(map->GetComponentInChildren<MainScreenRewardView>(true)->GetGoldAmountWon(), 0);
        EXPECT_TRUE(map->GetComponentsInChildren<MainScreenRewardItem>(true).empty());
    }
    void WinFirstLevel() {
        OpenMap();
        TapLevel(0);
        PlayToWin();
        LeaveWonLevel();
    }
};

TEST_F(MapRewardTest, FliesHome) {
    WinFirstLevel();
    StepUntil([this] { return map && !map->GetComponentsInChildren<MainScreenRewardItem>().empty(); });
    WaitForMap();
    ExpectCountersAgree();
}

TEST_F(MapRewardTest, IsCountedAtOnceWhenSkipped) {
    WinFirstLevel();
    StepUntil([this] { return map && !map->GetComponentsInChildren<MainScreenRewardItem>().empty(); });
    Step(1);
    map->GetComponentInChildren<MainScreenRewardView>(true)->OnSkipPressed();
    WaitForMap();
    ExpectCountersAgree();
}

}  // namespace Corvex

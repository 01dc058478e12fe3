#include "engine/input/Input.h"
#include "game/Player.h"
#include "game/foundation/commands/Commands.h"
#include "game/maps/LevelEntry.h"
#include "game/maps/MapTest.h"
#include "game/maps/city/LevelButton.h"
#include "game/maps/world/WorldMapMenu.h"
#include "game/popups/framework/PopupManager.h"

namespace Corvex {

using CommandLibrary::Commands;

// On each way behind a curtain, one step fails: the first, then one that comes later, and so on.
class BrokenWayTest : public MapTest {
protected:
    ~BrokenWayTest() override { Commands::beforeStep = nullptr; }

    void ExpectWayToMap(int failing) {
        int steps = 0;
        Commands::beforeStep = [&](const auto&) {
            if (steps++ == failing) throw std::runtime_error("on purpose");
        };
        Step(4);
        Commands::beforeStep = nullptr;

        bool isOnMap = false;
        Player player([] {});
        player.tell = [](const std::string&) {};
        player.startsLevels = false;
        player.playsOn = [&] { return isOnMap = true, false; };
        for (double seconds = 0; seconds < 300 && !isOnMap; seconds += Play::frame) {
            player.Update();
            Step();
        }
        EXPECT_TRUE(isOnMap) << "step " << failing;
        if (WorldMapMenu::IsActive()) Engine::Input::PressBack();   // into his city
        WaitForMap();
        errors.clear();   // it is told
    }
    static constexpr int steps[] = {0, 1, 2, 3, 5, 8, 13, 30, 80, 200};
};

TEST_F(BrokenWayTest, IntoALevelLeadsToAMapAndCostsNothing) {
    Reach({0, 5});
    OpenMap();
    UserConsumables& consumables = GetPlayer().GetConsumables();
    for (const int step : steps) {
        const int hearts = consumables.GetHearts();
        const int level = GetProgress().GetMaxLevel();
        map->GetComponent<LevelEntry>()->ShowPlayPU(map->GetButton(level)->GetData(), nullptr, true);
        StepUntil([] { return Popup::PopupManager::GetInstance().GetCurrentPopupName() == "PopupPlay"; });
        Step(1);
        TapPopup("Panel/Play");
        ExpectWayToMap(step);
        EXPECT_TRUE(consumables.GetHearts() == hearts || GetProgress().GetLevel({0, level}).GetLoses() > 0) << "step " << step;
    }
}

}  // namespace Corvex

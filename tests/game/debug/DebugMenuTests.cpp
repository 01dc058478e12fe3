#include "game/debug/DebugMenu.h"

#include <cstdlib>

#include "engine/scene/World.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/InputField.h"
#include "game/debug/DebugGoods.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/LevelTest.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex {

struct DevelopmentRun {
    DevelopmentRun() { setenv("LANTERN_HARBOR_DEVELOPMENT", "1", true); }
    ~DevelopmentRun() { unsetenv("LANTERN_HARBOR_DEVELOPMENT"); }
};

class DebugMenuTest : DevelopmentRun, public Zuzivaz::LevelTest {
protected:
    static void Type(const char* path, const char* text) { Play::Find(path)->GetComponent<Engine::InputField>()->SetText(text); }
};

TEST_F(DebugMenuTest, ATesterSetsWhatHeOwnsAndWhereHeIsAndPlaysOn) {
    Play::Tap("SafeArea/Open");
    Play::For(1);
    Type("Pages/Main/Rows/Controls/City", "0");   // counts as the first
    Type("Pages/Main/Rows/Controls/Level", "7");
    Play::Tap("Pages/Main/Rows/Controls/Jump");
    EXPECT_EQ(GetPlayer().GetProgress().GetMax(), (WorldLevelIndex{0, 6}));

    Play::For(1);
    Play::Tap("Tabs/Goods");
    for (const char* amount : {"500", "99999999999", "many"}) {   // the last two change nothing
        Type("Pages/Goods/Rows/Controls/Amount", amount);
        Play::Find("Pages/Goods/Rows/Controls/Good")->GetComponent<Engine::Dropdown>()->SetValue(11);
        Play::For(1);
        Play::Tap("Pages/Goods/Rows/Controls/Set");
        EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), 500) << amount;
    }
    for (const char* tab : {"Tabs/Events", "Tabs/Saves", "Tabs/Main", "Tabs/Close"}) {
        Play::For(1);
        Play::Tap(tab);
    }
    EXPECT_FALSE(Play::IsShown("SafeArea/Menu"));
    Start(DrawRow("aabb"));
    PlayToWin();
}

TEST(DebugMenu, NoPlayerMeetsIt) {
    DataFramework::GetInstance()->Init();
    Play::For(0.1);
    EXPECT_FALSE(Engine::World::Get().FindComponent<DebugMenu>(true));
    Engine::SceneObject::Instantiate("DebugMenu");
    Play::For(0.1);
    EXPECT_FALSE(Engine::World::Get().FindComponent<DebugMenu>(true));
    Engine::World::Reset();
}

TEST(DebugMenu, CountsWhatIsMissing) {
    const struct {
        GoodType type;
        int amount;
        double held;
        int missing;
    } cases[] = {
        {GoodType::Gold, 500, 1200, -700},       {GoodType::Gold, 500, 0, 500},          {GoodType::Gold, -5, 3, -3},
        {GoodType::UnlimitedHeart, 10, 210, 6},  {GoodType::UnlimitedHeart, 0, 120, -2}, {GoodType::UnlimitedHeart, 3, -900, 3},
    };
    for (const auto& [type, amount, held, missing] : cases) EXPECT_EQ(GetMissingGoods(type, amount, held), missing) << amount << " of " << held;
}

}  // namespace Corvex

#include "BoardTest.h"

#include "engine/scene/World.h"
#include "game/foundation/commands/Commands.h"
#include "game/play/hud/ComboCounterView.h"
#include "game/play/hud/GameUIManager.h"
#include "game/play/views/ComboDroplet.h"
#include "game/play/views/SpecialTileView.h"

using namespace Corvex::Zuzivaz;
using Engine::World;

namespace {

class SpecialTileViewTest : public BoardTest {
protected:
    SpecialTileViewTest() { ShowAndLand({{"CC..aa..aa..CC..BB", "CC..aa..aa..CC..BB"}}); }

    void Take(int x) {
        CommandLibrary::Commands::RunOn(At<SpecialTileView>(x, 0).ShowSpecialEffect(hud), *controller);
        Step(0.3);
    }
    static std::size_t CountDroplets() { return World::Get().FindComponents<ComboDroplet>().size(); }

    Engine::Handle<GameUIManager> hud = controller->GetGameUI();
};

}  // namespace

TEST_F(SpecialTileViewTest, DropletsStayUntilTheirComboIsOverOrTheNextBegins) {
    Take(0);
    EXPECT_EQ(CountDroplets(), 5u);
    Take(12);
    EXPECT_EQ(CountDroplets(), 5u);
    EXPECT_TRUE(hud->GetEffectsCamera()->IsEnabled());
    Step(3);
    EXPECT_EQ(CountDroplets(), 5u);
    ComboCounterView::comboAnimationEnded();
    Step();
    EXPECT_EQ(CountDroplets(), 0u);
    EXPECT_FALSE(hud->GetEffectsCamera()->IsEnabled());
}

TEST_F(SpecialTileViewTest, TakenTileDisappears) {
    const Engine::Handle<TileView> bomb = At(16, 0);
    Take(16);
    EXPECT_TRUE(bomb);
    Step(0.2);
    EXPECT_FALSE(bomb);
    EXPECT_EQ(CountDroplets(), 0u);
}

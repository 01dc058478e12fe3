#include "game/config/GameConfigBehaviour.h"
#include "game/play/LevelTest.h"
#include "game/play/popups/ChooseTilesetIngameUI.h"
#include "game/play/views/GameView.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex::Zuzivaz {

TEST_F(LevelTest, ChosenTileSetAppearsOnTheBoard) {
    constexpr int garden = 102;
    DataFramework::Get<GameConfigBehaviour>()->GetExperimentConfiguration().UpdateContent(R"({"experiments": [
        {"experimentName": "003_ChooseTileset", "experimentGroup": "B", "configurationDelta": {"startTileSetId": 102}}]})");
    Start(DrawRow("aabb"));
    const auto before = controller->GetView()->GetTileSet();
    Popup::PopupManager::GetInstance().ShowPopup<ChooseTilesetIngameUI>();
    Step(2);
    TapPopup("Panel/Other");
    Step(0.2);
    TapPopup("Panel/Ok");
    StepUntil(
        [&] { return controller->GetView()->GetTileSet() != before && !Popup::PopupManager::GetInstance().HasOpenPopup(); }, 5);
    EXPECT_TRUE(GetPlayer().GetProgress().HasTileSet(garden));
}

}  // namespace Corvex::Zuzivaz

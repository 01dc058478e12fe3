#pragma once

#include "game/play/LevelTest.h"
#include "game/play/views/GameView.h"
#include "game/play/views/TileView.h"

namespace Corvex::Zuzivaz {

// Shows the views of a board without starting a level.
class BoardTest : public LevelTest {
protected:
    BoardTest() { controller->SetTileSet(std::make_shared<const TileSetData>(LoadTileSet("basic2"))); }

    void Show(const std::vector<std::vector<std::string>>& layers, const BoardOptions& options = {}) {
        LevelData drawn = DrawLevel(layers);
        model = std::make_shared<GameModel>(drawn, options);
        view->Init(*controller, model, /*mustCenterBoard=*/true, [this] { ++landings; }, /*isShuffle=*/false);
    }
    void ShowAndLand(const std::vector<std::vector<std::string>>& layers, const BoardOptions& options = {}) {
        Show(layers, options);
        Step(3.5);
    }

    Engine::Vector2 GetMiddle() const { return view->GetTransform().GetParent()->GetPosition(); }   // center of the board
    template <class Kind = TileView>
    Kind& At(int x, int y, int z = 0) const {
        return dynamic_cast<Kind&>(*(*view)[{x, y, z}]);
    }

    Engine::Handle<GameView> view = controller->GetView();
    std::shared_ptr<GameModel> model;
    int landings = 0;
};

}  // namespace Corvex::Zuzivaz

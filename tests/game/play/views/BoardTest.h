#pragma once

#include "game/board/DrawnLevel.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/GameController.h"
#include "game/play/views/GameView.h"
#include "game/play/views/TileView.h"
#include "game/widgets/ScreenTest.h"

namespace Corvex::Zuzivaz {

// A board on the screen, as a drawn level gives it. Its tiles fly in unless a test waits for that.
class BoardTest : public ScreenTest {
protected:
    BoardTest() {
        DataFramework::GetInstance();
        controller.SetTileSet(std::make_shared<const TileSetData>(LoadTileSet("basic2")));
        view = Engine::SceneObject::Instantiate("Board").GetComponentInChildren<GameView>();
    }

    using Layers = std::vector<std::vector<std::string>>;

    void Start(const Layers& layers, const BoardOptions& options = {}) {
        level = DrawLevel(layers);
        model = std::make_shared<GameModel>(level, options);
        view->Init(controller, model, true, [this] { ++landings; }, false);
    }
    void StartAndLand(const Layers& layers, const BoardOptions& options = {}) {
        Start(layers, options);
        StepSeconds(3.5);
    }

    static void StepSeconds(double seconds) { Step(static_cast<int>(std::ceil(seconds / 0.05))); }
    template <class Kind = TileView>
    Kind& At(int x, int y, int z = 0) const {
        return dynamic_cast<Kind&>(*(*view)[{x, y, z}]);
    }

    GameController& controller = Engine::SceneObject::Create("Controller").AddComponent<GameController>();
    Engine::Handle<GameView> view;
    LevelData level;
    std::shared_ptr<GameModel> model;
    int landings = 0;
};

}  // namespace Corvex::Zuzivaz

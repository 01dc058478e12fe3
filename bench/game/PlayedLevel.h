#pragma once

#include <vector>

#include "NewPlayer.h"
#include "WorkedTime.h"
#include "engine/graphics/Renderer.h"
#include "engine/scene/World.h"
#include "game/board/content/LevelContext.h"
#include "game/board/content/LevelFile.h"
#include "game/board/model/GameModel.h"
#include "game/play/GameController.h"
#include "game/play/ZuzivazSceneManager.h"
#include "game/play/views/GameView.h"
#include "game/play/views/TileView.h"

namespace Corvex::Zuzivaz {

// Plays a level with 152 tiles, and measures the CPU time of each frame.
class PlayedLevel : NewPlayer {
public:
    PlayedLevel() {
        Engine::World::Get().LoadScene("ZuzivazScene");
        StepUntil([] { return !ZuzivazSceneManager::IsNull(); });
        controller = ZuzivazSceneManager::GetInstance().GetGameController();
        controller->SetTileSet(std::make_shared<const TileSetData>(LoadTileSet("basic2")));
        level->Init(0.5f, {0, 0}, 1);
        Play(1, [] {});
    }

    void Start() { controller->StartLevel(level, std::make_shared<TestLevelContext>()); }

    void Match() {
        for (const auto& tile : controller->GetModel()->RequestRandomGroupOfHintableTiles({}) | std::views::take(2)) {
            controller->OnTileClicked(*(*controller->GetView())[tile->GetBounds().position]);
        }
    }

    // `act` is measured as part of the first frame.
    template <class Act>
    void Play(double seconds, const Act& act) {
        for (double time = 0; time < seconds; time += frame) {
            const double begin = GetWorkedMilliseconds();
            if (time == 0) act();
            Engine::World::Get().Step(frame);
            Engine::Renderer::Prepare();
            frames.push_back(GetWorkedMilliseconds() - begin);
        }
    }

    static constexpr double frame = 1.0 / 60;

    Engine::Handle<GameController> controller;
    std::vector<double> frames;

private:
    template <class Condition>
    static void StepUntil(const Condition& isReached) {
        while (!isReached()) Engine::World::Get().Step(frame);
    }

    std::shared_ptr<LevelData> level = std::make_shared<LevelData>(LoadLevel("venice/60"));
};

}  // namespace Corvex::Zuzivaz

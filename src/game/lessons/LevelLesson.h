#pragma once

#include "game/lessons/Lesson.h"
#include "game/play/GameController.h"
#include "game/play/views/TileView.h"

namespace Corvex {

// What scripts that teach within a level have besides. They end with it.
class LevelLesson : public Lesson {
protected:
    using TileRef = Handle<Zuzivaz::TileView>;
    using Tiles = std::vector<TileRef>;

public:
    void StepFTUE(FTUEGameState state, Handle<Engine::Transform> comboDropletTarget) override;

protected:
    static Zuzivaz::GameController& GetGameController();
    CommandEnumerator WaitForLevelStart();

    [[nodiscard]] static Scope ForbidPause();   // not even when the player looks away

    // She speaks of what he has just seen, and the level stands still meanwhile.
    CommandEnumerator Explain(double pause, std::string text);

    // The board's tiles, in its order, or those of a kind
    static Tiles GetTiles(const std::function<bool(Zuzivaz::TileView&)>& isWanted = {});
    void LiftTiles(const Tiles& tiles);
    static Objects GetObjects(const Tiles& tiles);

    // Only these may be tapped, though the game is blocked.
    void LetTap(const Tiles& tiles);

private:
    Scope StopTime();
};

}  // namespace Corvex

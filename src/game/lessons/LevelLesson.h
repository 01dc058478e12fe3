#pragma once

#include "game/lessons/Lesson.h"
#include "game/play/GameController.h"
#include "game/play/views/TileView.h"

namespace Corvex {

// Base class of the lessons that run in a level. They end when the level is won, lost or left.
class LevelLesson : public Lesson {
protected:
    using TileRef = Handle<Zuzivaz::TileView>;
    using Tiles = std::vector<TileRef>;

public:
    void StepFTUE(FTUEGameState state, Handle<Engine::Transform> comboDropletTarget) override;

protected:
    static Zuzivaz::GameController& GetGameController();
    CommandEnumerator WaitForLevelStart();

    [[nodiscard]] static Scope ForbidPause();   // disables the pause button and the automatic pause on focus loss

    // Waits for `delay` seconds, and until no popup is open. Then stops time, and shows the text until the player taps.
    CommandEnumerator ExplainAfterDelay(double delay, std::string text);

    // The tiles left on the board, or only those for which isWanted() is true, ordered by layer, row and column.
    static Tiles GetTiles(const std::function<bool(Zuzivaz::TileView&)>& isWanted = {});
    void HighlightTiles(const Tiles& tiles);   // darkens the rest of the screen
    static Objects GetObjects(const Tiles& tiles);

    // Lets the player tap these tiles and no others. Works even after BlockOtherInput().
    void AllowTaps(const Tiles& tiles);

private:
    Scope StopTime();
};

}  // namespace Corvex

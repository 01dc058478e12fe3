#pragma once

#include "engine/core/Object.h"
#include "game/board/model/MoveResults.h"

namespace Corvex::Zuzivaz {

class GameController;

// Highlights groups of matching tiles, one group after another. A hint highlights a certain number of groups. In the first
// levels, players who hesitate get a free hint.
class Hints : public Engine::Object {
public:
    explicit Hints(GameController& controller) : controller(controller) {}

    void StartHint(const HintSpecialResult& result);
    // Call HighlightNextGroup() after each match of the player. If a bomb, a storm or a dart has made the match, call PauseHint()
    // instead. After the last match of a bomb or a storm, call ResumeAfterSpecial(). After a special tile that makes no matches,
    // such as a combo tile, call ContinueAfterSpecialTile().
    void HighlightNextGroup();
    void PauseHint();
    void ResumeAfterSpecial();
    void ContinueAfterSpecialTile();

    const TileList& GetCurrentTiles() const { return currentHighlightedTiles; }
    void ShowAgain(const TileList& tiles);   // does nothing if one of the tiles is gone or blocked

    // While the player aims a dart, only its targets are highlighted. Call ResumeAfterDart() when they have put the dart away, and
    // when it has fallen down after a throw.
    void InterruptForDart();
    void ResumeAfterDart();

    // --- Help for players who haven't made a match for a while
    void UpdateFreeHint(float deltaTime);
    void UpdateWobble(float deltaTime);
    void RestartFreeHintTimer() { freeHintTimer = 0; }
    void RestartWobbleTimer() { hintWobbleTimer = 0; }

private:
    TileList ChooseGroup(const TileList& previousGroup) const;
    void HighlightTiles(TileList tiles);
    TileList EndHighlighting(bool skipFading = false);
    bool AreAllFree(const TileList& tiles) const;

    Engine::Handle<GameController> controller;
    TileList currentHighlightedTiles;
    TileList groupToResume;   // highlighted again after a bomb, a storm or a dart, if its tiles are still free
    HintSpecialResult hint;
    float freeHintTimer = 0;
    float hintWobbleTimer = 0;
};

}  // namespace Corvex::Zuzivaz

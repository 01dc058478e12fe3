#pragma once

#include "engine/core/Object.h"
#include "game/board/model/MoveResults.h"

namespace Corvex::Zuzivaz {

class GameController;

// Groups of tiles that are highlighted, one after another. A hint asks for some; one comes by itself in the first
// levels to who hesitates.
class Hints : public Engine::Object {
public:
    explicit Hints(GameController& controller) : controller(controller) {}

    void PlayHintSpecialResult(const HintSpecialResult& result);
    void UpdateHint(bool bySpecial);   // after each match: the next group, or with a special none until it is over
    void UpdateAfterSpecial();

    const TileList& GetCurrentTiles() const { return currentHighlightedTiles; }
    TileList EndHighlightingOfCurrentTiles(bool showAnimation, bool forceEnd);
    void ShowAgain(const TileList& tiles);   // in place of those that are highlighted, unless one has gone

    // A dart puts its own highlights in their place.
    void Interrupt();
    void Resume();

    // Time that passes without a move
    void UpdateFreeHint(float deltaTime);
    void UpdateWobble(float deltaTime);
    void RestartFreeHintTimer() { freeHintTimer = 0; }
    void RestartWobbleTimer() { hintWobbleTimer = 0; }

private:
    void HighlightTiles(TileList tiles);
    bool AreAllThere(const TileList& tiles) const;   // and free to be matched

    Engine::Handle<GameController> controller;
    TileList currentHighlightedTiles;
    TileList copyOfCurrentlyHighlightedTiles;   // shown again when the special that ended them is over
    HintSpecialResult hintSpecialResult;
    bool remainingHighlightAfterDart = false;
    float freeHintTimer = 0;
    float hintWobbleTimer = 0;
};

}  // namespace Corvex::Zuzivaz

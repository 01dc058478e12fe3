#pragma once

#include <vector>

#include "engine/core/Object.h"
#include "game/board/model/MoveResults.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/foundation/commands/Holders.h"

namespace Corvex::Zuzivaz {

class GameController;
class TileView;

// The dart is a power-up in two steps: its button lifts the tiles that it can hit above a dark background, and a tap on
// one of them throws it. Only then is it taken from the player: the button pressed again puts it away.
class DartMode : public Engine::Object {
public:
    explicit DartMode(GameController& controller) : controller(controller) {}

    bool IsOn() const { return executingDart; }
    void ExecuteDart();
    bool ThrowAt(TileView& tile);   // false: the dart can't hit it
    void End();                     // without a throw

    void PlayDartSpecialResult(const DartSpecialResult& result);
    bool IsPlaying() const { return flying.IsHeld(); }   // the dart flies

private:
    void StartDart(bool executeDart);
    void HighlightTilesForDart();
    void EndHighlightTilesForDart();
    CommandLibrary::CommandEnumerator Fly(DartSpecialResult result);
    void Hit(const MatchResultRef& match);

    Engine::Handle<GameController> controller;
    bool executingDart = false;
    CommandLibrary::Holders flying;
    std::vector<Engine::Handle<TileView>> modifiedSortingOrderTiles;   // above the background
};

}  // namespace Corvex::Zuzivaz

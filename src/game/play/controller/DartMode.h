#pragma once

#include <vector>

#include "engine/core/Object.h"
#include "game/board/model/MoveResults.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/foundation/commands/Holders.h"

namespace Corvex::Zuzivaz {

class GameController;
class TileView;

// The dart is a power-up that is used in two steps. Its button highlights the tiles that the dart can hit, and a tap on one
// of these tiles throws the dart. The dart is only used up when it is thrown. Pressing the button again cancels the throw.
class DartMode : public Engine::Object {
public:
    explicit DartMode(GameController& controller) : controller(controller) {}

    bool IsOn() const { return isAiming; }
    void ToggleAiming();
    bool ThrowAt(TileView& tile);   // returns false if the dart can't hit this tile
    void End();                     // turns the mode off without a throw, and removes the highlights

    void PlayDartSpecialResult(const DartSpecialResult& result);
    bool IsPlaying() const { return flying.IsHeld(); }   // true while the dart is flying or falling

private:
    void SetAiming(bool isOn);
    void HighlightTargets();
    void EndHighlightingTargets();
    CommandLibrary::CommandEnumerator Fly(DartSpecialResult result);
    CommandLibrary::Token FreezeTimeAndInput();
    void ShowMatchOfDart(const MatchResultRef& match);

    Engine::Handle<GameController> controller;
    bool isAiming = false;
    CommandLibrary::Holders flying;
    std::vector<Engine::Handle<TileView>> highlightedTargets;   // tiles that are drawn above the dark background
};

}  // namespace Corvex::Zuzivaz

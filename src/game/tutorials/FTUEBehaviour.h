#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/scene/Transform.h"
#include "game/board/model/MoveResults.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

// Events that the game reports to the running tutorial.
enum class FTUEGameState {
    None, Match, MisMatch, PowerUpUsed, Quit, LevelStart, EnterLevel, Won, ReleasedTeddy, GoldMatch, BombTile, HintTile,
    Interaction, Selection, ComboSpecial, TileSetSelected
};

enum class FTUEType { None, Menu, Game };

// A running tutorial. The scripts in src/game/lessons derive from this class. Each run creates a new object, so nothing stays
// blocked when a tutorial ends or is interrupted.
class FTUEBehaviour : public Engine::Object {
public:
    virtual int GetStep() const = 0;   // the tutorial's number in analytics
    virtual FTUEType GetType() const = 0;
    virtual CommandLibrary::CommandEnumerator Run() = 0;

    // Returns whether the tutorial can start: the player must be able to tap the control that the tutorial points at first. If this
    // is one of the map's controls that are hidden for a moment after a popup, shows them again. If `isScreenOpen` is false, the
    // control's screen may still be opening, and it's enough that the control is active.
    virtual bool EnsureTargetReachable(bool isScreenOpen) const = 0;

    virtual void StepFTUE(FTUEGameState state, Engine::Handle<Engine::Transform> comboDropletTarget) = 0;
    // A hint for the level to show. The level asks for it after every event.
    virtual std::optional<Zuzivaz::SpecialResult> GetSpecialFtueResult() const { return {}; }
    virtual bool IsBackButtonBlocked() const { return isGameBlocked; }

    std::string name, subType;

    bool isGameBlocked = false;   // if true, the player can only tap what the tutorial points at
    bool mapScrollBlocked = false;
    bool blockDeselectTiles = false;
    std::optional<std::vector<Zuzivaz::TilePosition>> allowedTiles;   // if set, the player can't tap any other tiles
    bool blocksPowerUps = false, blocksPowerUpsWithLocker = true;
    int internalStepId = 0;
};

}  // namespace Corvex

#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/scene/Transform.h"
#include "game/board/model/MoveResults.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

// What the game tells the running tutorial.
enum class FTUEGameState {
    None, Match, MisMatch, PowerUpUsed, Quit, LevelStart, EnterLevel, Won, ReleasedTeddy, GoldMatch, BombTile, HintTile,
    Interaction, Selection, ComboSpecial, TileSetSelected
};

enum class FTUEType { None, Menu, Game };

// One run of a tutorial, as the rest of the game sees it. Each run is an object of its own, so what it holds back here is
// free again when it ends, however that comes; the scripts, in `lessons`, undo what they change elsewhere in the same way.
class FTUEBehaviour : public Engine::Object {
public:
    virtual int GetStep() const = 0;   // its number, for analytics
    virtual FTUEType GetType() const = 0;
    virtual CommandLibrary::CommandEnumerator Run() = 0;

    // What it points at first can be touched; in a screen that is still arriving, it is enough that it will be there.
    virtual bool CanBeFollowed(bool isScreenThere) const = 0;

    virtual void StepFTUE(FTUEGameState state, Engine::Handle<Engine::Transform> comboDropletTarget) = 0;
    virtual std::optional<Zuzivaz::SpecialResult> GetSpecialFtueResult() const { return {}; }   // played after each event
    virtual bool IsBackButtonBlocked() const { return isGameBlocked; }

    std::string name, subType;

    bool isGameBlocked = false;   // nothing answers but what the tutorial points at
    bool mapScrollBlocked = false;
    bool blockDeselectTiles = false;
    std::optional<std::vector<Zuzivaz::TilePosition>> allowedTiles;   // no others may be tapped
    bool blocksPowerUps = false, blocksPowerUpsWithLocker = true;
    int internalStepId = 0;
};

}  // namespace Corvex

#pragma once

#include <vector>

#include "engine/core/Object.h"
#include "game/board/model/MoveResults.h"

namespace Corvex::Zuzivaz {

class GameController;
class TileView;
struct MatchEffectData;

// The matches that the player can take back, one at a time. While the tiles of one still fly, none is taken back: it
// would be the one before, or tiles would fly both ways. Whatever changes the board in another way empties the stack.
class UndoStack : public Engine::Object {
public:
    explicit UndoStack(GameController& controller) : controller(controller) {}

    void Expect(const MatchResultRef& match) { matchesInFlight.push_back(match); }
    void Store(const MatchResultRef& match);       // not if the stack was emptied meanwhile
    void Land(const MatchResultRef& match) { std::erase(matchesInFlight, match); }
    void AddTarget(MatchEffectData& data) const;   // the undo button, where the player can see what comes back first

    bool CanUndo() const { return matchesInFlight.empty() && !savedMatches.empty(); }
    void ExecuteUndo();
    void SetUndoUnavailable();
    void UpdateButton(bool doAnimation) const;

private:
    // Each undoes what the board did by itself after the match.
    void UndoUpdateBoardResult(const UpdateBoardResult& result);
    void UndoFreeTeddyResult(const FreeTeddyResult& result);
    void UndoFreeDartedResult(const FreeDartResult& result);
    void UndoOpenTrunkResult(const TrunkResult& result);
    void UndoCloseTrunkResult(const TrunkResult& result);
    void UndoPackLuggageResult(const PackedLuggageResult& result);
    void UndoTile(const TileRef& tile);
    void PutBack(const TileRef& tile);
    void ShowUndo(const MatchResultRef& match);
    void OnTilesAreBack(const MatchResult& match);

    Engine::Handle<GameController> controller;
    std::vector<MatchResultRef> savedMatches;   // newest last
    std::vector<MatchResultRef> matchesInFlight;
};

}  // namespace Corvex::Zuzivaz

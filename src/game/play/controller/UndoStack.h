#pragma once

#include <vector>

#include "engine/core/Object.h"
#include "game/board/model/MoveResults.h"

namespace Corvex::Zuzivaz {

class GameController;
class TileView;
struct MatchEffectData;

// The matches that the player can undo, one at a time. While matched tiles are still flying, undo is disabled. Any other
// change of the board, for example a shuffle, removes all matches from the stack.
class UndoStack : public Engine::Object {
public:
    explicit UndoStack(GameController& controller) : controller(controller) {}

    void MarkAsFlying(const MatchResultRef& match) { matchesInFlight.push_back(match); }
    void Save(const MatchResultRef& match);   // ignored if SetUndoUnavailable() was called after MarkAsFlying()
    void MarkAsLanded(const MatchResultRef& match) { std::erase(matchesInFlight, match); }
    // Some levels have no undo button. Then these functions do nothing.
    void LetTilesFlyToButton(MatchEffectData& match) const;
    void UpdateButtonAfter(MatchEffectData& match) const;

    bool CanUndo() const { return matchesInFlight.empty() && !savedMatches.empty(); }
    void ExecuteUndo();
    void SetUndoUnavailable();
    void UpdateButton(bool doAnimation) const;

private:
    bool HasButton() const;
    void UndoSideEffects(const UpdateBoardResult& result);
    void BringBackTeddy(const FreeTeddyResult& result);
    void BringBackCrackedTile(const FreeDartResult& result);
    void CloseTrunkAgain(const TrunkResult& result);
    void BringBackFullTrunk(const TrunkResult& result);
    void UnpackLuggage(const PackedLuggageResult& result);
    void PutBackWithUsualLook(const TileRef& tile);
    void PutBack(const TileRef& tile);
    void ShowUndo(const MatchResultRef& match);
    void OnTilesAreBack(const MatchResult& match);

    Engine::Handle<GameController> controller;
    std::vector<MatchResultRef> savedMatches;   // the newest match is at the end
    std::vector<MatchResultRef> matchesInFlight;
};

}  // namespace Corvex::Zuzivaz

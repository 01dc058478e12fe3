#pragma once

#include <memory>
#include <optional>
#include <variant>
#include <vector>

#include "game/board/model/ComboCounterModel.h"
#include "game/board/model/TileModels.h"
#include "game/foundation/extensions/Tuple.h"

// The results of moves, which tell other classes what to show. A move has already changed the board at this point, so the tiles in
// its result may have left the board.
namespace Corvex::Zuzivaz {

struct TileResult {
    TileRef tile;

    const TilePosition& GetTilePosition() const { return tile->GetBounds().position; }   // changes when the tile moves
};

struct TileBlockedUpdateResult : TileResult {};   // the tile may have become free or blocked
struct FreeTeddyResult : TileResult {
    int score = 0;
};
struct FreeDartResult : TileResult {
    int score = 0;
};
// A trunk that has opened, received luggage, or left the board because there is no more luggage for it. `score` is 0 unless the
// trunk has left.
struct TrunkResult : TileResult {
    int score = 0;
};
struct PackedLuggageResult : TileResult {
    TrunkResult trunk;
    int score = 0;
};

// The side effects of a move, for example teddies that have become free and have left the board.
struct UpdateBoardResult {
    std::vector<TileBlockedUpdateResult> tileBlockedUpdateResults;
    std::vector<FreeTeddyResult> freeTeddyResults;
    std::vector<FreeDartResult> freeDartedResults;
    std::vector<TrunkResult> openedTrunkResults;
    std::vector<TrunkResult> finishedTrunkResults;
    std::vector<PackedLuggageResult> packedLuggageResults;

    // The tiles that were highlighted before the move. GameController sets this, so that undo can highlight them again.
    std::optional<TileList> tilesHighlightedBefore;
};

struct MatchResult {
    MatchableTileRef tileA;   // the tile that was selected first, or that the dart has hit
    MatchableTileRef tileB;   // matches tileA; if tileB was blocked when a dart hit tileA, tileB is still on the board
    ComboCounterResult comboCount;
    int score = 0;
    UpdateBoardResult updateBoardResult;
};
using MatchResultRef = std::shared_ptr<MatchResult>;   // the undo stack keeps these results

// --- Results of special tiles and power-ups
struct BombSpecialResult {
    std::vector<MatchResultRef> matchResults;
};
struct StormSpecialResult {
    std::vector<MatchResultRef> matchResults;
};
// Either `matchResult` is set, or both other fields are.
struct DartSpecialResult {
    MatchResultRef matchResult;
    std::optional<UpdateBoardResult> boardResult;
    TileRef teddyOrLuggage;
};
struct HintSpecialResult {
    int remainingHighlights = 0;
    std::vector<FaceType> requiredFaceTypesToHint;
};
struct ShuffleSpecialResult {
    std::vector<Tuple<TilePosition, TilePosition>> shuffledPositions;   // position of each tile before and after the shuffle
};
struct ComboSpecialResult {
    std::optional<ComboCounterResult> comboCounterResult;
};
struct TimeSpecialResult {
    double time = 0;   // in seconds
};
using SpecialResult = std::variant<BombSpecialResult, StormSpecialResult, DartSpecialResult, HintSpecialResult,
                                   ShuffleSpecialResult, ComboSpecialResult, TimeSpecialResult>;

// --- Results of taps
struct DeselectTileResult : TileResult {};
struct SelectTileResult : TileResult {
    std::optional<DeselectTileResult> tileToDeselect;
};
struct MatchTileResult : TileResult {
    MatchResultRef matchResult;
};
struct SpecialTileResult : TileResult {
    SpecialResult specialResult;
    UpdateBoardResult updateResultFromTile;   // what happened when the special tile left the board, before its effect
};
using TapResult = std::variant<SelectTileResult, DeselectTileResult, MatchTileResult, SpecialTileResult>;

}  // namespace Corvex::Zuzivaz

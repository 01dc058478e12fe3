#pragma once

#include <memory>
#include <optional>
#include <variant>
#include <vector>

#include "game/board/model/ComboCounterModel.h"
#include "game/board/model/TileModels.h"
#include "game/foundation/extensions/Tuple.h"

// What a board did, for others to show. The board itself has changed already, so that a tile named here may have left
// it.
namespace Corvex::Zuzivaz {

struct TileResult {
    TileRef tile;

    const TilePosition& GetTilePosition() const { return tile->GetBounds().position; }   // where it stands now
};

struct TileBlockedUpdateResult : TileResult {};   // its blocked state may have changed
struct FreeTeddyResult : TileResult {
    int score = 0;
};
struct FreeDartResult : TileResult {
    int score = 0;
};
struct TrunkResult : TileResult {   // it opened, or took luggage, for no score; or it closed and left
    int score = 0;
};
struct PackedLuggageResult : TileResult {
    TrunkResult trunkToMatch;
    int score = 0;
};

// What followed from a move, until the board had settled.
struct UpdateBoardResult {
    std::vector<TileBlockedUpdateResult> tileBlockedUpdateResults;
    std::vector<FreeTeddyResult> freeTeddyResults;
    std::vector<FreeDartResult> freeDartedResults;
    std::vector<TrunkResult> openedTrunkResults;
    std::vector<TrunkResult> finishedTrunkResults;
    std::vector<PackedLuggageResult> packedLuggageResults;

    // Left to who shows the move: the tiles whose highlight ends with it.
    std::optional<TileList> stopHighlightingTilesResult;
};

struct MatchResult {
    MatchableTileRef tileA;   // selected first, or the dart's target
    MatchableTileRef tileB;   // after a dart it may still be there, blocked
    ComboCounterResult comboCount;
    int score = 0;
    UpdateBoardResult updateBoardResult;
};
using MatchResultRef = std::shared_ptr<MatchResult>;   // kept for undo

// What a special tile or a power-up did.
struct BombSpecialResult {
    std::vector<MatchResultRef> matchResults;
};
struct StormSpecialResult {
    std::vector<MatchResultRef> matchResults;
};
struct DartSpecialResult {   // a match, or a tile that was released and what followed
    MatchResultRef matchResult;
    std::optional<UpdateBoardResult> boardResult;
    TileRef teddyOrShirt;
};
struct HintSpecialResult {
    int remainingHighlights = 0;
    std::vector<FaceType> requiredFaceTypesToHint;
};
struct ShuffleSpecialResult {
    std::vector<Tuple<TilePosition, TilePosition>> shuffledPositions;   // of each tile, before and after
};
struct ComboSpecialResult {
    std::optional<ComboCounterResult> comboCounterResult;
};
struct TimeSpecialResult {
    double time = 0;   // seconds won
};
using SpecialResult = std::variant<BombSpecialResult, StormSpecialResult, DartSpecialResult, HintSpecialResult,
                                   ShuffleSpecialResult, ComboSpecialResult, TimeSpecialResult>;

// What a tap did to the tile that it hit.
struct DeselectTileResult : TileResult {};
struct SelectTileResult : TileResult {
    std::optional<DeselectTileResult> tileToDeselect;
};
struct MatchTileResult : TileResult {
    MatchResultRef matchResult;
};
struct SpecialTileResult : TileResult {
    SpecialResult specialResult;
    UpdateBoardResult updateResultFromTile;   // of its leaving, before it acted
};
using TapResult = std::variant<SelectTileResult, DeselectTileResult, MatchTileResult, SpecialTileResult>;

}  // namespace Corvex::Zuzivaz

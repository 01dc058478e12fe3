#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <ranges>
#include <unordered_map>
#include <vector>

#include "game/board/model/ComboCounterModel.h"
#include "game/board/model/FaceLookup.h"
#include "game/board/model/MoveResults.h"
#include "game/board/model/TileModels.h"
#include "game/board/model/TilesDefinition.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/foundation/extensions/Random.h"
#include "game/words/BoostTypes.h"

namespace Corvex::Zuzivaz {

class LevelData;

enum class GameState { Ongoing, Lost, Won };

// Options for building the board of a level.
struct BoardOptions {
    std::int32_t seed = 0;
    bool isSeedModifiable = false;   // see SeedChoice::isModifiable; only stored for analytics

    // How many tiles the player must be able to remove: all of them if createSolvableConfiguration is true, otherwise at least
    // minRemovableTiles.
    bool createSolvableConfiguration = true;
    int minRemovableTiles = 0;

    std::vector<BoostTypes> boosters = {};
    int watermarkCount = 0;

    // Only for shuffles: the pairs of faces to use instead of those from the level.
    std::vector<TileTypeTuple> shuffledFaces = {};
    bool IsShuffle() const { return !shuffledFaces.empty(); }
};

// Creates a booster's tile, which replaces the given tile.
using BoostReplacement = std::function<TileRef(const FaceTileModel&)>;

// Returns a lazy view of the tiles of type `Kind` for which `test` returns true.
template <class Kind, class Test>
auto SelectTiles(const TileList& tiles, Test test) {
    return tiles | std::views::filter([test](const auto& tile) {
               const Kind* wanted = tile->template As<Kind>();
               return wanted && test(*wanted);
           }) |
           std::views::transform([](const auto& tile) { return std::static_pointer_cast<Kind>(tile); });
}

// The board of a level, without graphics: the tiles, the rules, the goals and the score.
//
// A move changes the board at once, and returns what has happened, so that other classes can show it.
//
// Boards with the same level and seed can be cleared with the same moves, but their faces may differ. Everything else that a
// board depends on comes from IBoardHost.
//
// A board that is shuffled must be owned by a shared_ptr. A shuffle takes several frames, and keeps the board alive until it
// is over.
class GameModel : public Engine::Object {
public:
    // Scores. The combo's multiplier applies to all of them except ExtraScorePerTile. BaseScore is for a pair of ordinary tiles.
    static constexpr int BaseScore = 10;
    static constexpr int BaseGoldenScore = 50;
    static constexpr int BaseTeddyScore = 25;
    static constexpr int BaseLuggageScore = 25;
    static constexpr int BaseTrunkScore = 50;
    static constexpr int ExtraScorePerTile = 25;   // for each tile that is left after a win

    GameModel(const LevelData& levelData, const BoardOptions& options);
    // Not a real copy: starts a new game with the tiles of `board`. The two games share these tiles, so only use `board` to start
    // further games.
    GameModel(const GameModel& board);

    // Whether the level has enough tiles that the booster can replace.
    static bool CanHold(const LevelData& levelData, BoostTypes booster);

    // --- Moves
    TapResult SelectTileAt(TilePosition tilePosition);   // the tile must be free
    std::optional<DeselectTileResult> DeselectTile();
    const MatchableTileRef& GetSelectedTile() const { return selectedTile; }   // null if no tile is selected
    DartSpecialResult HitTileWithDart(TilePosition tilePosition);
    SpecialResult ExecuteSpecial(SpecialType specialType, bool isSpecialTile);   // `isSpecialTile` is false for power-ups
    // Called before a shuffle. Removes all tiles with a dart in them, and then calls UpdateBoard().
    UpdateBoardResult ClearTilesWithoutPartner();
    // Takes several frames.
    CommandLibrary::CommandEnumerator ExecuteShuffle(int currentAbsoluteLevelIndex, int boughtShuffles);
    const ShuffleSpecialResult& GetLastShuffleResult() const { return lastShuffleResult; }

    // Whether a power-up would have an effect now. If it wouldn't, players can neither use nor buy it.
    bool CanExecute(SpecialType specialType, const TileList& currentlyHintedTiles = {}) const;
    bool UpdateTimeLeft(float passedTime);   // returns true once, when the time runs out

    // Returns what the next hint highlights: tiles that match each other, or a special tile. Skips currentlyHintedTiles.
    // Returns an empty list if there is nothing else to highlight.
    TileList RequestRandomGroupOfHintableTiles(const TileList& currentlyHintedTiles) const;
    // Returns all free tiles with the given faces.
    TileList RequestGroupOfHintableTiles(const std::vector<FaceType>& requiredFaces) const;

    // Returns the tile that is the easiest to reach: a free tile if there is one, otherwise a tile without neighbours at
    // its sides, and if possible without a tile on top.
    static MatchableTileRef SelectSmartTileForBomb(const FaceLookup::Tiles& tilesToSelectFrom);

    // --- Parts of moves
    MatchResultRef MatchTiles(MatchableTileRef first, MatchableTileRef second, bool isDarting);
    UpdateBoardResult UpdateBoard();   // removes tiles that leave by themselves, and opens and closes trunks
    void ClearTile(TileRef tileToClear);
    void CheckGameState();
    bool HasWon() const;
    bool HasLost() const;   // true if no match is possible and no special tile is free; ignores the time limit

    // These functions don't update the neighbours of other tiles. Call UpdateTileNeighbours() afterwards.
    void AddTile(TileRef tile);
    void MoveTile(const TileBounds& oldBounds, const TileRef& tile);
    void RemoveTile(TileRef tile);
    void RemoveTile(const TileData& tileData);
    void UpdateTileNeighbours();
    void RestoreGoals(const TileModel& tileToClear);   // updates the goals after undo has put a tile back
    // Places the boosters that come with a shuffle. Replaces pairs of tiles until there are no suitable pairs left.
    void PlaceBoostTilesForOOM(std::deque<BoostReplacement> replacementFunctions);

    // --- Level
    GameState GetGameState() const { return gameState; }
    int GetGameScore() const { return gameScore; }
    int GetMatchesDone() const { return matchesDone; }
    float GetTimedSecondsLeft() const { return timedSecondsLeft; }
    ComboCounterModel& GetComboCounterModel() { return comboCounter; }
    const std::vector<BoostTypes>& GetBoosters() const { return boosters; }
    void AddBooster(BoostTypes booster) { boosters.push_back(booster); }   // for boosters that are used during the level
    std::int32_t GetSeed() const { return seed; }
    bool IsSeedModifiable() const { return isSeedModifiable; }
    // True if the board was built so that it can be cleared.
    bool IsSolvable() const { return solvableLevelConfiguration; }
    int GetMinimumRemovableTiles() const { return minimumRemovableTilesForConfiguration; }
    bool ContainsSelfBlockingTiles() const { return containsSelfBlockingTiles; }
    int GetCollectedWatermarks() const { return collectedWatermarks; }
    int GetLevelWatermarkCount() const { return levelWatermarkCount; }

    const GoalDefinition& GetGoals() const { return goals; }
    bool HasMatchTileGoal() const { return !HasTeddyTileGoal() && !HasGoldTileGoal() && !HasTrunkGoal(); }
    bool HasTeddyTileGoal() const { return goals.teddyTilesToClear > 0; }
    bool HasGoldTileGoal() const { return goals.goldenTilesToClear > 0; }
    bool HasTrunkGoal() const { return goals.trunksToPack > 0; }
    bool HasTimedSecondsGoal() const { return goals.timedSecondsToClear > 0; }
    int GetMatchGoalTilesLeft() const { return matchGoalTilesLeft; }
    int GetTeddyGoalTilesLeft() const { return teddyGoalTilesLeft; }
    int GetGoldGoalTilesLeft() const { return goldGoalTilesLeft; }
    int GetTrunksLeft() const { return trunksLeft; }
    int GetTotalGoalsToClear() const;
    int GetToClearGoalsLeft() const;
    float GetBoardClearancePercentage() const;   // from 0 to 100

    void SetGameScore(int score);   // only works in development builds
    void ForceGameState(GameState state) { gameState = state; }

    // --- Board. Sizes and positions are in half tiles and layers.
    int GetWidth() const { return width; }
    int GetHeight() const { return height; }
    int GetDepth() const { return depth; }
    bool IsValidTilePosition(TilePosition tilePosition) const;
    bool HasTile(TilePosition tilePosition) const { return tilesByPosition.contains(tilePosition); }
    const TileRef& operator[](TilePosition tilePosition) const;      // throws if there is no tile
    bool IsTileCompletelyCovered(TilePosition tilePosition) const;   // true if no part of the tile is visible
    TileList NeighbouringTiles(const TileBounds& tileBounds, NeighbourFlags sides) const;

    // --- Tiles that intersect the given bounds. Tiles in `except` are ignored.
    TileList TilesIntersectingWithTileBounds(const TileBounds& tileBounds) const;
    // Returns false if `tile` is null or has left the board.
    static bool TileBoundsIntersectWithTile(const TileBounds& tileBounds, const TileModel* tile);
    bool TileBoundsIntersectWithAnyTile(const TileBounds& tileBounds, bool onlyBlocked = false,
                                        const TileRef& except = nullptr) const {
        return OverlapsAnyTile(tileBounds, onlyBlocked, {except});
    }
    bool OverlapsAnyTile(const TileBounds& tileBounds, bool onlyBlocked, const TileList& except) const;

    const TileList& GetAvailableTiles() const { return availableTiles; }
    const FaceLookup& GetFaceLookupTable() const { return faceLookup; }

    // Each of these functions returns a lazy view of some tiles. Copy the view with ToList() before you change the board.
    template <class Kind>
    auto GetTiles() const {
        return SelectTiles<Kind>(availableTiles, [](const TileModel&) { return true; });
    }
    template <class Kind>
    auto GetFreeTiles() const {
        return SelectTiles<Kind>(availableTiles, [](const TileModel& tile) { return !tile.IsBlocked(); });
    }
    auto GetInteractableTiles() const {
        return SelectTiles<TileModel>(availableTiles, [](const TileModel& tile) { return !tile.Is<BlockTileModel>(); });
    }
    auto GetPlayableTiles() const {
        return SelectTiles<TileModel>(
            availableTiles, [](const TileModel& tile) { return !tile.IsBlocked() && !tile.Is<BlockTileModel>(); });
    }
    auto GetUncoveredTrunks() const {   // uncovered trunks, even if isOpen isn't set yet
        return SelectTiles<TrunkTileModel>(availableTiles, [](const TileModel& tile) { return !tile.IsCovered(); });
    }
    bool HasTrunkFor(const LuggageTileModel& luggage) const;
    bool HasLuggageFor(const TrunkTileModel& trunk) const;   // true even if all this luggage is blocked
    TileList GetDartableTiles() const;
    int GetUserPlayableTileCount() const;
    bool HasStormAffectedTiles() const;

private:
    void InitSizes(const std::vector<TileData>& levelTiles);
    void ResetLevel();
    void ConstructLevel(const LevelData& levelData, const BoardOptions& options);
    void ClearAllTiles();
    void PlaceTiles(const std::vector<TileData>& tileData, const std::unordered_map<TilePosition, FaceType>& faces);
    std::unordered_map<TilePosition, FaceType> PlayToFindFaces(const LevelData& levelData, const BoardOptions& options);
    void PlaceSpecialTiles(Helper::Random random, const LevelData& levelData, bool isShuffle);
    bool PlaceFreeBomb(Helper::Random& random, std::vector<std::shared_ptr<FaceTileModel>>& candidates);
    std::vector<SpecialType> ChooseSpecials(const LevelData& levelData);
    SpecialType DrawSpecial(const LevelData& levelData);
    void PlaceGroupsWithSameFace(Helper::Random random, std::map<FaceType, int> tilesPerSuit, std::vector<TileData>& tiles);
    void PlaceWithFace(TileData& tile, FaceType face);
    std::vector<TileTypeTuple> CreatePossibleTilePairs(const LevelData& levelData) const;
    void ReplaceTile(const TileRef& tile, const TileRef& replacement);
    bool HasStackedTilesWithSameFace() const;

    void PlaceBoosters(int levelNumber);
    void PlaceBoostTiles(int count, int levelNumber, const BoostReplacement& replacementFunction);
    int ReplacePairs(std::deque<BoostReplacement> queue);
    void PlaceBoostTile(const std::shared_ptr<FaceTileModel>& oldTile, const TileRef& newTile);
    void PlaceWatermarks(int count, int levelNumber);
    void MarkStormBoostAffectedTiles();

    TapResult HandleMatchableTile(const MatchableTileRef& tile);
    TapResult HandleSpecialTile(const std::shared_ptr<SpecialTileModel>& tile);
    MatchableTileRef FindPartnerForDartedTile(const MatchableTileModel& target) const;

    // UpdateBoard() calls these functions again and again, until none of them changes the board.
    std::vector<FreeTeddyResult> FreeTeddyTiles();
    std::vector<FreeDartResult> ClearFreeTilesWithoutPartner();
    std::vector<TrunkResult> OpenTrunks();
    std::vector<PackedLuggageResult> PackTrunks();
    std::vector<TrunkResult> CloseTrunks();

    BombSpecialResult ExecuteBomb(bool isBombTile);
    StormSpecialResult ExecuteStorm();
    HintSpecialResult ExecuteHint();
    ComboSpecialResult ExecuteCombo();
    TimeSpecialResult ExecuteTime();
    std::vector<TileList> FindHintableGroups(const TileList& currentlyHintedTiles) const;
    bool CanShuffle() const;
    FaceLookup::Tiles GetMatchableTiles() const;

    void AdoptTiles(const GameModel& shuffled, const BoardOptions& wanted);

    int AddScore(int points);   // adds the points times the combo's multiplier, and returns the added score
    int* FindGoalCounter(const TileModel& tile);

    int width = 0;
    int height = 0;
    int depth = 0;
    TileList availableTiles;
    std::unordered_map<TilePosition, TileRef> tilesByPosition;
    FaceLookup faceLookup;
    MatchableTileRef selectedTile;
    std::vector<TileBlockedUpdateResult> pendingBlockUpdates;   // the next UpdateBoard() returns these

    ShuffleSpecialResult lastShuffleResult;

    GoalDefinition goals;
    int matchGoalTilesLeft = 0;
    int teddyGoalTilesLeft = 0;
    int goldGoalTilesLeft = 0;
    int trunksLeft = 0;
    float timedSecondsLeft = 0;

    GameState gameState = GameState::Ongoing;
    int gameScore = 0;
    int matchesDone = 0;
    int collectedWatermarks = 0;
    int levelWatermarkCount = 0;
    ComboCounterModel comboCounter{false};

    std::vector<BoostTypes> boosters;
    std::int32_t seed;
    bool isSeedModifiable = false;
    Helper::Random levelConstructRandom;
    bool solvableLevelConfiguration = true;
    int minimumRemovableTilesForConfiguration = 0;
    bool containsSelfBlockingTiles = false;
};

}  // namespace Corvex::Zuzivaz

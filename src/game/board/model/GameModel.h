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

// How a board is built from its level.
struct BoardOptions {
    std::int32_t seed = 0;
    bool modifiedSeed = false;   // drawn again for another win chance; kept for who asks

    // Either the whole board can be cleared, or at least so many tiles.
    bool createSolvableConfiguration = true;
    int minRemovableTiles = 0;

    std::vector<BoostTypes> boosters = {};
    int watermarkCount = 0;

    std::vector<TileTypeTuple> shuffledFaces = {};   // to deal instead of the level's: the board is shuffled
    bool IsShuffle() const { return !shuffledFaces.empty(); }
};

// Makes the tile that takes another's place.
using BoostReplacement = std::function<TileRef(const FaceTileModel&)>;

// Tiles of one kind that pass a test, read while they are walked.
template <class Kind, class Test>
auto SelectTiles(const TileList& tiles, Test test) {
    return tiles | std::views::filter([test](const auto& tile) {
               const Kind* wanted = tile->template As<Kind>();
               return wanted && test(*wanted);
           }) |
           std::views::transform([](const auto& tile) { return std::static_pointer_cast<Kind>(tile); });
}

// The board of one level, without a screen: the tiles, the rules by which they leave, the goals and the score.
//
// A move changes the board at once and completely, and returns what happened for others to show. The same level and
// seed give the same tiles and faces; IBoardHost says what needs more than the level. Who shuffles holds the board in a
// shared pointer: a shuffle takes several frames, and keeps it for as long.
class GameModel : public Engine::Object {
public:
    static constexpr int BaseScore = 10;   // of a pair; the combo multiplies all but the last of these
    static constexpr int BaseGoldenScore = 50;
    static constexpr int BaseTeddyScore = 25;
    static constexpr int BaseLuggageScore = 25;
    static constexpr int BaseTrunkScore = 50;
    static constexpr int ExtraScorePerTile = 25;   // left on the board when the level is won

    GameModel(const LevelData& levelData, const BoardOptions& options);
    GameModel(const GameModel& model);   // the same tiles, to be played anew

    static bool CanHold(const LevelData& levelData, BoostTypes booster);   // there are faces whose places its tiles may take

    // Moves
    TapResult SelectTileAt(TilePosition tilePosition);   // the tile there must be free
    std::optional<DeselectTileResult> DeselectTile();
    DartSpecialResult SelectTileToDart(TilePosition tilePosition);
    SpecialResult ExecuteSpecial(SpecialType specialType, bool byTile);   // byTile: a tile's effect, not the bar's
    UpdateBoardResult ClearDartedTiles();   // no shuffle keeps them; what only they have held leaves, too
    CommandLibrary::CommandEnumerator ExecuteShuffle(int currentAbsoluteLevelIndex,
                                                     int useCount);   // takes some frames
    const ShuffleSpecialResult& GetLastShuffleResult() const { return lastShuffleResult; }

    // Whether a power-up would change anything now. None is taken from the player, or sold to him, that wouldn't.
    bool CanExecute(SpecialType specialType, const TileList& currentlyHintedTiles = {}) const;
    bool UpdateTimeLeft(float passedTime);   // true once, when the time runs out

    // What to highlight: tiles that can be matched now, or a special one, but none that are highlighted; or nothing.
    TileList RequestRandomGroupOfHintableTiles(const TileList& currentlyHintedTiles) const;
    TileList RequestGroupOfHintableTiles(const std::vector<FaceType>& requiredFaces) const;

    // The one of these that is the easiest to reach: a free tile, else one without others beside it, and on it.
    static MatchableTileRef SelectSmartTileForBomb(const FaceLookup::Tiles& tilesToSelectFrom);

    // What moves consist of
    MatchResultRef MatchTiles(MatchableTileRef first, MatchableTileRef second, bool isDarting);
    UpdateBoardResult UpdateBoard();   // lets the board settle: what is free leaves, trunks open and close
    void ClearTile(TileRef tileToClear);
    void CheckGameState();
    bool HasWon() const;
    bool HasLost() const;   // no pair and no special tile is free; running out of time is no part of this

    // Tiles come and go without their neighbours noticing, until these are linked anew.
    void AddTile(TileRef tile);
    void MoveTile(const TileBounds& oldBounds, const TileRef& tile);
    void RemoveTile(TileRef tile);
    void RemoveTile(const TileData& tileData);
    void UpdateTileNeighbours();
    void ReaddTile(const TileModel& tileToClear);   // counts a tile that undo puts back
    void PlaceBoostTilesForOOM(
        std::deque<BoostReplacement> replacementFunctions);   // in twos, as far as there are tiles

    // The level
    GameState GetGameState() const { return gameState; }
    int GetGameScore() const { return gameScore; }
    int GetMatchesDone() const { return matchesDone; }
    float GetTimedSecondsLeft() const { return timedSecondsLeft; }
    ComboCounterModel& GetComboCounterModel() { return comboCounter; }
    const std::vector<BoostTypes>& GetBoosters() const { return boosters; }
    void AddBooster(BoostTypes booster) { boosters.push_back(booster); }   // one that is used while the level is played
    std::int32_t GetSeed() const { return seed; }
    bool GetModifiedSeed() const { return modifiedSeed; }
    bool IsSolvable() const { return solvableLevelConfiguration; }   // for certain, as it was built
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
    float GetBoardClearancePercentage() const;   // 0 to 100

    void SetGameScore(int score);   // in development builds
    void SetDebugButtonTriggered(GameState state) { gameState = state; }

    // The board, in half tiles and layers
    int GetWidth() const { return width; }
    int GetHeight() const { return height; }
    int GetDepth() const { return depth; }
    bool IsValidTilePosition(TilePosition tilePosition) const;
    bool HasTile(TilePosition tilePosition) const { return tilesByPosition.contains(tilePosition); }
    const TileRef& operator[](TilePosition tilePosition) const;      // throws where no tile stands
    bool IsTileCompletelyCovered(TilePosition tilePosition) const;   // no cell of it can be seen
    TileList NeighbouringTiles(const TileBounds& tileBounds, NeighbourFlags sides) const;

    // What lies on the cells of a rectangle, or would once the excepted tiles had gone from there.
    TileList TilesIntersectingWithTileBounds(const TileBounds& tileBounds) const;
    static bool TileBoundsIntersectWithTile(const TileBounds& tileBounds, const TileModel* tile);   // not with one that has left
    bool TileBoundsIntersectWithAnyTile(const TileBounds& tileBounds, bool onlyBlocked = false,
                                        const TileRef& except = nullptr) const {
        return TileBoundsIntersectWithAnyTileGroup(tileBounds, onlyBlocked, {except});
    }
    bool TileBoundsIntersectWithAnyTileGroup(const TileBounds& tileBounds, bool onlyBlocked, const TileList& except) const;

    const TileList& GetAvailableTiles() const { return availableTiles; }
    const FaceLookup& GetFaceLookupTable() const { return faceLookup; }

    // Some of the tiles, in the board's order, read from it while they are walked: copy them before changing it.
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
    auto GetOpenTrunksTiles() const {   // uncovered, whether they show it yet or not
        return SelectTiles<TrunkTileModel>(availableTiles, [](const TileModel& tile) { return !tile.IsCovered(); });
    }
    bool HasTrunkFor(const LuggageTileModel& luggage) const;
    bool HasLuggageFor(const TrunkTileModel& trunk) const;   // free or not
    TileList GetDartableTiles() const;
    int GetUserPlayableTileCount() const;
    bool HasStormAffectedTiles() const;

private:
    void InitSizes(const std::vector<TileData>& levelTiles);
    void ResetLevel();
    void ConstructLevel(const LevelData& levelData, const BoardOptions& options);
    void ClearAllTiles();
    void PlaceTiles(const std::vector<TileData>& tileData, const std::unordered_map<TilePosition, FaceType>& faces);
    void PlaceSpecialTiles(Helper::Random random, const LevelData& levelData, bool isShuffle);
    std::vector<SpecialType> ChooseSpecials(const LevelData& levelData);
    void PlaceSoftAnchorTiles(Helper::Random random, std::map<FaceType, int> tilesLeft, std::vector<TileData>& tiles);
    std::vector<TileTypeTuple> CreatePossibleTilePairs(const LevelData& levelData) const;
    void ReplaceTile(const TileRef& tile, const TileRef& replacement);
    bool HasSelfBlockingTiles() const;

    void PlaceBoosters(int levelNumber);
    void PlaceBoostTiles(int count, int levelNumber, const BoostReplacement& replacementFunction);
    int ReplacePairs(std::deque<BoostReplacement> replacementFunctions);
    void PlaceBoostTile(const std::shared_ptr<FaceTileModel>& oldTile, const TileRef& newTile);
    void PlaceWatermarks(int count, int levelNumber);
    void MarkStormBoostAffectedTiles();

    TapResult HandleMatchableTile(const MatchableTileRef& tile);
    TapResult HandleSpecialTile(const std::shared_ptr<SpecialTileModel>& tile);
    MatchableTileRef FindPartnerOfDarted(const MatchableTileModel& target) const;

    // One pass each over the board, until none does anything any more
    std::vector<FreeTeddyResult> FreeTeddyTiles();
    std::vector<FreeDartResult> FreeDartedTiles();
    std::vector<TrunkResult> OpenTrunks();
    std::vector<PackedLuggageResult> PackTrunks();
    std::vector<TrunkResult> CloseTrunks();

    BombSpecialResult ExecuteBomb(bool byTile);
    StormSpecialResult ExecuteStorm();
    HintSpecialResult ExecuteHint();
    ComboSpecialResult ExecuteCombo();
    TimeSpecialResult ExecuteTime();
    std::vector<TileList> FindHintableGroups(const TileList& currentlyHintedTiles) const;
    bool CanShuffle() const;
    FaceLookup::Tiles GetUndartedTiles() const;   // only these may be paired: a darted one has lost its partner

    void AdoptTiles(const GameModel& shuffled, const BoardOptions& wanted);

    int AddScore(int points);   // times the multiplier
    int* FindGoalCounter(const TileModel& tile);

    int width = 0;
    int height = 0;
    int depth = 0;
    TileList availableTiles;
    std::unordered_map<TilePosition, TileRef> tilesByPosition;
    FaceLookup faceLookup;
    MatchableTileRef selectedTile;
    std::vector<TileBlockedUpdateResult> blockUpdateResults;   // since the board last settled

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
    bool modifiedSeed = false;
    Helper::Random levelConstructRandom;
    bool solvableLevelConfiguration = true;
    int minimumRemovableTilesForConfiguration = 0;
    bool containsSelfBlockingTiles = false;
};

}  // namespace Corvex::Zuzivaz

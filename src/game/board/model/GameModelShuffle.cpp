#include <algorithm>
#include <exception>
#include <map>
#include <tuple>
#include <utility>

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "game/board/content/LevelData.h"
#include "game/board/model/GameModel.h"
#include "game/board/model/IBoardHost.h"
#include "game/board/model/ToList.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/logging/Assert.h"
#include "game/foundation/logging/Logger.h"

// The part of GameModel for shuffles. A shuffle distributes the faces of the remaining tiles again. It builds one board per
// frame until a board is good enough.
namespace Corvex::Zuzivaz {
namespace {

constexpr double maxSearchSeconds = 4;

// Returns a value for comparisons: better boards have larger ones.
auto GetQuality(const GameModel& board) {
    return std::tuple(board.IsSolvable(), !board.ContainsSelfBlockingTiles(), board.GetMinimumRemovableTiles());
}

// Returns true if the player can go on, and can remove as many tiles as `wanted` asks for.
bool IsGoodEnough(const GameModel& board, const BoardOptions& wanted) {
    const int removableTiles = board.GetMinimumRemovableTiles();
    if (board.ContainsSelfBlockingTiles() || removableTiles <= 0) return false;
    return wanted.createSolvableConfiguration ? board.IsSolvable() : removableTiles >= wanted.minRemovableTiles;
}

// Returns null if the faces can't be distributed.
std::shared_ptr<GameModel> BuildBoard(const LevelData& levelData, const BoardOptions& options) {
    try {
        return std::make_shared<GameModel>(levelData, options);
    } catch (const std::exception& error) {
        Engine::Log::Warning("A shuffled board can't be built: {}", error.what());
        return nullptr;
    }
}

// Decides how much a shuffle helps the player. With some luck, they can clear the whole board after it. If not, they can at least
// remove `options.minRemovableTiles` tiles before they may get stuck again. The configuration limits this number.
void ChooseDifficulty(BoardOptions& options, int tilesOnBoard, int absoluteLevelIndex, int boughtShuffles) {
    const IBoardHost* host = IBoardHost::Get();
    if (!host) return;   // null in tests, which always get a board that the player can clear
    const ShuffleConfiguration& configuration = host->GetConfiguration().shuffleConfiguration;
    // The more shuffles the player has bought in this level, the better is their chance. A free shuffle counts as one, too.
    const float chanceToClearBoard = configuration.GetCurrentWinChance(absoluteLevelIndex, std::max(boughtShuffles, 1));
    const int lowerLimit = configuration.minPlayableTilesAfterShuffle;
    const int upperLimit =
        std::min(tilesOnBoard - configuration.minTilesLeftOnBoard, configuration.maxPlayableTilesAfterShuffle);
    const bool isNearlyEmpty = upperLimit < lowerLimit;   // then the player can always clear the board
    options.createSolvableConfiguration = Engine::Random::Value() <= chanceToClearBoard || isNearlyEmpty;
    options.minRemovableTiles = isNearlyEmpty ? 0 : Engine::Random::Range(lowerLimit, upperLimit);
}

// A shuffle gives the remaining tiles each other's faces. For this, takes the faces off the tiles, and returns them as pairs. A
// tile without a partner keeps its face.
std::vector<TileTypeTuple> TakeFacesOffTiles(LevelData& levelData) {
    std::map<int, std::vector<TileData*>> groups;
    for (TileData& tile : levelData.tileData) {
        if (tile.type == TileType::Face) groups[FaceTypeExtensions::GetLookUpNumber(tile.faceType)].push_back(&tile);
    }
    std::vector<TileTypeTuple> pairs;
    for (const auto& [number, tiles] : groups) {
        Assertions::Assert::IsTrue(tiles.size() % 2 == 0, "g.Count % 2 == 0");
        for (std::size_t i = 0; i + 1 < tiles.size(); i += 2) {
            pairs.push_back({tiles[i]->faceType, tiles[i + 1]->faceType});
            tiles[i]->faceType = tiles[i + 1]->faceType = FaceType::Random;   // gets a face when the new board is built
        }
    }
    return pairs;
}

// Returns where each tile was before a shuffle, and where its replacement is now, so that the game can animate this. The two lists
// contain the tiles in the same order.
std::vector<Tuple<TilePosition, TilePosition>> ComparePositions(const TileList& before, const TileList& after) {
    Assertions::Assert::AreEqual(before.size(), after.size(), "oldPositions.Count() == newPositions.Count()");
    std::vector<Tuple<TilePosition, TilePosition>> positions;
    for (std::size_t i = 0; i < std::min(before.size(), after.size()); ++i) {
        positions.push_back({before[i]->GetBounds().position, after[i]->GetBounds().position});
    }
    return positions;
}

}  // namespace

// Removes the tiles whose partner was hit by a dart, even if they are still blocked. Called before a shuffle, which deals faces in
// pairs.
UpdateBoardResult GameModel::ClearTilesWithoutPartner() {
    for (const auto& tile : ToList(availableTiles)) {
        if (tile->hasLostPartner) ClearTile(tile);
    }
    return UpdateBoard();
}

// The player shuffles the tiles that are left on the board: they stay where they are, but get each other's faces (the pictures by
// which the player finds matching tiles). For this, the game treats the remaining tiles as a new level, and builds one board after
// another for it until one is good enough. After 4 seconds, it takes the best of them.
CommandLibrary::CommandEnumerator GameModel::ExecuteShuffle(int currentAbsoluteLevelIndex, int boughtShuffles) {
    lastShuffleResult = {};
    DeselectTile();
    ClearTilesWithoutPartner();   // a dart has removed their partners

    LevelData levelOfRemainingTiles;
    for (const auto& tile : availableTiles) levelOfRemainingTiles.tileData.push_back(tile->GetTileData());
    levelOfRemainingTiles.timeToClear = timedSecondsLeft;
    // Watermarks are fireflies on the tiles, which the player collects in an event. The new board gets those that are left.
    BoardOptions options = {.watermarkCount = levelWatermarkCount - collectedWatermarks};
    options.shuffledFaces = TakeFacesOffTiles(levelOfRemainingTiles);
    if (options.shuffledFaces.empty()) {   // there are no matching tiles to shuffle
        CheckGameState();                  // the player has won if ClearTilesWithoutPartner() has removed the last tiles
        co_return;
    }
    ChooseDifficulty(options, static_cast<int>(availableTiles.size()), currentAbsoluteLevelIndex, boughtShuffles);

    const double start = Engine::Clock::GetRealtime();
    std::shared_ptr<GameModel> best;
    for (bool isFound = false; !isFound && Engine::Clock::GetRealtime() - start <= maxSearchSeconds;) {
        co_yield nullptr;   // waits for the next frame. Several boards in one frame would take too long
        options.seed = levelConstructRandom.Next();
        const auto board = BuildBoard(levelOfRemainingTiles, options);
        if (!board) continue;
        isFound = IsGoodEnough(*board, options);
        if (isFound || !best || GetQuality(*board) > GetQuality(*best)) best = board;
    }
    const TileList oldTiles = availableTiles;
    if (best) AdoptTiles(*best, options);
    lastShuffleResult.shuffledPositions = ComparePositions(oldTiles, availableTiles);
    pendingBlockUpdates.clear();
    for (const auto& tile : availableTiles) pendingBlockUpdates.push_back({{tile}});   // the screen has to show all tiles anew
    CheckGameState();
}

// Replaces all tiles by those of the shuffled board. Logs if that board isn't as good as `wanted`.
void GameModel::AdoptTiles(const GameModel& shuffled, const BoardOptions& wanted) {
    if (wanted.createSolvableConfiguration && !IsGoodEnough(shuffled, wanted)) {
        Logger::Log(Logger::LogCode::SolvableConfigNotFound, "No solvable board was found for a shuffle");
    }
    if (shuffled.GetMinimumRemovableTiles() == 0) {
        Logger::Log(Logger::LogCode::GameModelNoMoveAfterShuffle, "No tile can be taken after a shuffle");
    }

    ClearAllTiles();
    for (const auto& tile : shuffled.availableTiles) AddTile(tile);
    UpdateTileNeighbours();
}

}  // namespace Corvex::Zuzivaz

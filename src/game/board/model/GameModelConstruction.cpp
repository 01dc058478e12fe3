#include <algorithm>
#include <functional>
#include <map>
#include <set>
#include <stdexcept>
#include <utility>

#include <fmt/format.h>

#include "game/board/content/LevelData.h"
#include "game/board/model/FaceDeal.h"
#include "game/board/model/GameModel.h"
#include "game/board/model/IBoardHost.h"
#include "game/board/model/ToList.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/extensions/GenericEnumerableExtensions.h"
#include "game/foundation/logging/Assert.h"

// The part of GameModel that builds a board from a level and a seed. Don't change the order of the steps. They share one
// random number generator, so in another order, the seeds that are stored in the levels would produce different boards.
namespace Corvex::Zuzivaz {

using Assertions::Assert;
using Extension::GenericEnumerableExtensions;
using Helper::Random;

namespace {

// Returns how many tiles of each suit have no fixed face. The keys are the first faces of the suits.
std::map<FaceType, int> CountTilesToDeal(const LevelData& levelData) {
    using enum FaceType;
    const TilesDefinition& all = levelData.tilesDefinition;
    std::map<FaceType, int> counts = {
        {Dots1, all.dots},         {Bamboo1, all.bamboo},      {Characters1, all.characters}, {WindsEast, all.winds},
        {DragonsRed, all.dragons}, {FlowersPlum, all.flowers}, {SeasonsSpring, all.seasons},
    };
    for (const TileData& tile : levelData.tileData) {
        if (tile.faceType == Random) continue;
        const auto suit = counts.find(FaceTypeExtensions::GetRange(tile.faceType).first);
        if (suit != counts.end()) --suit->second;
    }
    return counts;
}

// Returns a random face of the suit that isn't in usedFaces, and adds it there. If nine attempts fail, returns a face that is
// already used. Never returns the suit's last face, because Next() excludes its upper limit. Keep it like this: the stored seeds
// depend on it.
FaceType DrawUnusedFace(Helper::Random& random, FaceType suit, std::set<FaceType>& usedFaces) {
    const auto [first, last] = FaceTypeExtensions::GetRange(suit);
    FaceType face = first;
    for (int attempt = 0; attempt < 9; ++attempt) {
        face = static_cast<FaceType>(random.Next(static_cast<int>(first), static_cast<int>(last)));
        const bool isUnused = usedFaces.insert(face).second;
        if (isUnused) break;
    }
    return face;
}

// Returns how many tiles the booster replaces when the board is built. 0 for boosters that take effect during the level.
int CountBoostTiles(BoostTypes booster) {
    const GameConfigurationWrapper& configuration = IBoardHost::Get()->GetConfiguration();
    const ConsumablesConfiguration& consumables = configuration.consumablesConfiguration;
    const PlbSegmentation* otherBombs = configuration.GetPLBSegmented();   // some players get another number of bombs
    switch (booster) {
        case BoostTypes::ScoreMultiplier: return consumables.boostScore.tileCount;
        case BoostTypes::TwoAdditionalBombs:
            return otherBombs ? 2 * otherBombs->numberofPairReplaced : consumables.boostBombs.tileCount;
        case BoostTypes::Bunny: return consumables.boostBunny.tileCount;
        case BoostTypes::LuckyStreakBomb:
        case BoostTypes::LuckyStreakHint: return 2;   // tiles are always replaced in pairs
        default: return 0;
    }
}

// Removes and returns the next two replacements that can form a pair. Dogs (FaceType::Bunny) only match each other, so a dog can't
// be paired with another kind of tile. If the first two don't fit together, the first one is dropped.
std::optional<std::pair<BoostReplacement, BoostReplacement>> TakeTwo(std::deque<BoostReplacement>& functions,
                                                                     const FaceTileModel& anyTile) {
    // To find out what a function makes, lets it replace any tile. All other boosters make special tiles, which have no face.
    const auto makesDog = [&](const BoostReplacement& function) { return function(anyTile)->Is<FaceTileModel>(); };
    while (functions.size() > 1) {
        const BoostReplacement first = functions[0], second = functions[1];
        functions.pop_front();
        if (makesDog(first) != makesDog(second)) continue;
        functions.pop_front();
        return std::pair(first, second);
    }
    return {};
}

}  // namespace

// Builds the board of a level. Boosters and watermarks (fireflies on tiles) need the running game, so tools leave them out.
GameModel::GameModel(const LevelData& levelData, const BoardOptions& options)
    : goals(levelData.GetGoalDefinition()),
      levelWatermarkCount(options.watermarkCount),
      boosters(options.boosters),
      seed(options.seed),
      isSeedModifiable(options.isSeedModifiable),   // only for analytics
      levelConstructRandom(options.seed) {
    levelData.CheckAsserts();
    InitSizes(levelData.tileData);
    ConstructLevel(levelData, options);
    if (IBoardHost::Get()) {
        PlaceBoosters(levelData.absoluteLevelNumber);
        if (levelWatermarkCount > 0) PlaceWatermarks(levelWatermarkCount, levelData.absoluteLevelNumber);
    }
    UpdateTileNeighbours();
    containsSelfBlockingTiles = HasSelfBlockingTiles();
    UpdateBoard();
}

// Not a real copy: starts a new game with the same tiles, for tools that play a board many times. The tiles now belong to this
// game, so `board` can only be used to start further games.
GameModel::GameModel(const GameModel& board)
    : Object(),
      width(board.width),
      height(board.height),
      depth(board.depth),
      goals(board.goals),
      boosters(board.boosters),
      seed(board.seed),
      levelConstructRandom(board.seed) {
    ResetLevel();
    for (const auto& tile : board.availableTiles) {
        tile->Reset();
        AddTile(tile);
    }
    UpdateTileNeighbours();
    containsSelfBlockingTiles = HasSelfBlockingTiles();
    UpdateBoard();
}

// Sets everything that changes during a game to its value at the start.
void GameModel::ResetLevel() {
    matchGoalTilesLeft = goals.faceTilesToClear;
    teddyGoalTilesLeft = goals.teddyTilesToClear;
    goldGoalTilesLeft = goals.goldenTilesToClear;
    trunksLeft = goals.trunksToPack;
    timedSecondsLeft = goals.timedSecondsToClear;

    const bool hasExtraCombo = std::ranges::find(boosters, BoostTypes::LuckyStreakUniqueExtraCombo) != boosters.end();
    comboCounter = ComboCounterModel(hasExtraCombo);
    matchesDone = 0;
    gameScore = 0;
    gameState = GameState::Ongoing;
}

// Sets the size of the board. It is one column and one row larger than the tiles need.
void GameModel::InitSizes(const std::vector<TileData>& levelTiles) {
    Assert::IsFalse(levelTiles.empty(), "levelTiles.IsNullOrEmpty_NewImplementation()");
    width = height = depth = 0;
    for (const TileData& tile : levelTiles) {
        width = std::max(width, tile.bounds.GetRightX() + 1);
        height = std::max(height, tile.bounds.GetBottomY() + 1);
        depth = std::max(depth, tile.bounds.position.z + 1);
    }
}

// Places the tiles. Most of them get their faces only now, and some become special tiles.
void GameModel::ConstructLevel(const LevelData& levelData, const BoardOptions& options) {
    std::vector<TileData> tiles = levelData.tileData;
    PlaceTiles(tiles, {});
    const std::int32_t placementSeed = levelConstructRandom.Next();
    PlaceSpecialTiles(Random(placementSeed), levelData, options.IsShuffle());
    // In some layouts, several tiles must have the same face. They get it now, and keep it in `tiles`. A shuffle ignores this rule.
    if (!options.IsShuffle()) PlaceGroupsWithSameFace(Random(placementSeed), CountTilesToDeal(levelData), tiles);
    UpdateTileNeighbours();

    auto pairs = options.IsShuffle() ? options.shuffledFaces : CreatePossibleTilePairs(levelData);
    FaceDeal deal(*this, levelData, options, std::move(pairs), levelConstructRandom);
    const auto faces = deal.Play();
    solvableLevelConfiguration = deal.IsSolvable();
    minimumRemovableTilesForConfiguration = deal.GetRemovableTiles();

    // Place all tiles again, now with their faces. The special tiles get the same positions as before, because they
    // use the same seed.
    PlaceTiles(tiles, faces);
    PlaceSpecialTiles(Random(placementSeed), levelData, options.IsShuffle());
    Assert::AreEqual(levelData.tileData.size(), availableTiles.size());
    ResetLevel();
}

void GameModel::ClearAllTiles() {
    availableTiles.clear();
    tilesByPosition.clear();
    faceLookup = {};
}

// Replaces all tiles of the board. `faces` has the faces of tiles whose layout doesn't fix one, by position.
void GameModel::PlaceTiles(const std::vector<TileData>& tileData,
                           const std::unordered_map<TilePosition, FaceType>& faces) {
    ClearAllTiles();
    for (const TileData& data : tileData) {
        const auto tile = TileModel::Create(data);
        if (!tile) continue;   // a special tile of a kind that only exists as a power-up
        const auto face = faces.find(data.bounds.position);
        if (auto* faceTile = tile->As<FaceTileModel>(); faceTile && face != faces.end()) {
            faceTile->isChangeableByBoost = faceTile->IsRandomFace();
            faceTile->SetFaceType(face->second);
        }
        AddTile(tile);
    }
}

// Returns the faces to deal, as matching pairs. Throws if they don't fit the level's layout.
std::vector<TileTypeTuple> GameModel::CreatePossibleTilePairs(const LevelData& levelData) const {
    std::vector<TileData> tiles;
    for (const auto& tile : availableTiles) tiles.push_back(tile->GetTileData());
    const std::string errors = levelData.tilesDefinition.CheckErrors(tiles);
    if (!errors.empty()) throw std::runtime_error(errors);
    return levelData.tilesDefinition.GetTilePairs(availableTiles, levelData);
}

// Turns random tiles into the special tiles that the level asks for, besides those in its layout. In the level with the tutorial
// about special tiles, the player must be able to tap the first bomb.
void GameModel::PlaceSpecialTiles(Random random, const LevelData& levelData, bool isShuffle) {
    auto candidates = ToList(SelectTiles<FaceTileModel>(availableTiles, [isShuffle](const FaceTileModel& tile) {
        // Tiles with the same anchor index get the same face. A shuffle ignores this rule.
        const bool mustMatchGroup = !isShuffle && tile.GetAnchorIndex() != 0;
        return tile.IsRandomFace() && !mustMatchGroup;
    }));
    auto kinds = ChooseSpecials(levelData);
    Assert::IsTrue(kinds.size() <= candidates.size());

    const IBoardHost* host = IBoardHost::Get();
    const bool isTaught = host && host->HasTutorial(BoardTutorial::SpecialTiles, levelData.worldLevelIndex);
    if (isTaught && !kinds.empty() && kinds.front() == SpecialType::Bomb) {
        UpdateTileNeighbours();
        auto free = candidates;
        std::erase_if(free, [](const auto& tile) { return tile->IsBlocked(); });
        if (free.empty()) return;   // never happens in the level of this tutorial, which has free tiles
        const auto tile = GenericEnumerableExtensions::Random(free, random);
        std::erase(candidates, tile);
        ReplaceTile(tile, SpecialTileModel::Create({tile->GetBounds(), kinds.front(), tile->GetStoneType()}));
        kinds.erase(kinds.begin());
    }
    for (const SpecialType kind : kinds) {
        if (candidates.empty()) return;
        const auto tile = GenericEnumerableExtensions::TakeRandom(candidates, random);
        ReplaceTile(tile, SpecialTileModel::Create({tile->GetBounds(), kind, tile->GetStoneType()}));
    }
}

// Returns the special tiles that the level asks for, except those that are already in its layout.
std::vector<SpecialType> GameModel::ChooseSpecials(const LevelData& levelData) {
    const IBoardHost* host = IBoardHost::Get();
    const WorldLevelIndex comboLevel = host ? host->GetTutorialLevel(BoardTutorial::ComboSpecial) : WorldLevelIndex();
    const bool knowsCombos = !host || host->GetHighestLevel() > comboLevel;

    std::vector<SpecialType> randomKinds = {SpecialType::Hint, SpecialType::Bomb};
    if (HasTimedSecondsGoal()) randomKinds.push_back(SpecialType::Time);
    if (levelData.worldLevelIndex > comboLevel) randomKinds.push_back(SpecialType::Combo);

    const SpecialDefinition& wanted = levelData.specialDefinition;
    std::map<SpecialType, int> counts = {
        {SpecialType::Bomb, wanted.bombSpecials},
        {SpecialType::Hint, wanted.hintSpecials},
        {SpecialType::Time, HasTimedSecondsGoal() ? wanted.timeSpecials : 0},
        {SpecialType::Combo, wanted.comboSpecials},
    };
    for (const TileData& tile : levelData.tileData) {
        // Time tiles of the layout don't count: the level gets all its `timeSpecials` in addition.
        if (tile.type == TileType::Special && tile.specialType != SpecialType::Time) --counts[tile.specialType];
    }
    for (int i = 0; i < wanted.randomSpecials; ++i) {
        const SpecialType kind = randomKinds[levelConstructRandom.Next(0, static_cast<int>(randomKinds.size()))];
        // Players who don't know combo tiles yet get a hint instead. They still take part in the same draw as all other players.
        // Otherwise, the same seed would produce another board for them.
        const bool isUnknown = kind == SpecialType::Combo && !knowsCombos;
        ++counts[isUnknown ? SpecialType::Hint : kind];
    }

    std::vector<SpecialType> kinds;
    for (const auto& [kind, count] : counts) kinds.insert(kinds.end(), std::max(count, 0), kind);
    return kinds;
}

// Gives all tiles with the same softAnchorIndex the same face, and stores it in `tiles`. This must be a copy of the level's tiles.
// If the level kept these faces, the same seed would produce a different board the next time. `tilesLeft` has the number of tiles
// for each suit, and is only needed here: the next step, CreatePossibleTilePairs(), counts the faces on the board itself.
void GameModel::PlaceGroupsWithSameFace(Random random, std::map<FaceType, int> tilesLeft, std::vector<TileData>& tiles) {
    std::vector<std::vector<TileData*>> groups;
    for (TileData& tile : tiles) {
        if (tile.faceType != FaceType::Random || tile.softAnchorIndex <= 0) continue;
        const auto isSame = [&](const auto& group) { return group.front()->softAnchorIndex == tile.softAnchorIndex; };
        const auto group = std::ranges::find_if(groups, isSame);
        (group != groups.end() ? *group : groups.emplace_back()).push_back(&tile);
    }
    // The largest group comes first. Groups of the same size have the order of the layout.
    std::ranges::sort(groups, {}, [](const auto& group) {
        return std::pair(-std::ssize(group), group.front());
    });

    std::set<FaceType> usedFaces;
    for (const auto& group : groups) {
        const auto suit = std::ranges::max_element(tilesLeft, {}, &std::pair<const FaceType, int>::second);
        if (suit->second <= 0) return;   // no more faces are left for the other groups
        suit->second -= static_cast<int>(group.size());   // if it gets negative, CreatePossibleTilePairs() throws an error
        const FaceType face = DrawUnusedFace(random, suit->first, usedFaces);
        for (TileData* tile : group) {
            tile->faceType = face;
            RemoveTile(*tile);
            // Ignores envelopes while the faces are dealt. ConstructLevel() then places the tiles again, with their envelopes.
            AddTile(TileModel::Create({tile->bounds, face, StoneType::None, /*anchorIndex=*/0}));
        }
    }
}

void GameModel::ReplaceTile(const TileRef& tile, const TileRef& replacement) {
    RemoveTile(tile);
    AddTile(replacement);
}

// Returns true if the level has enough tiles that the booster can replace. Boosters only replace tiles whose face isn't fixed, and
// keep special tiles and dogs.
bool GameModel::CanHold(const LevelData& levelData, BoostTypes booster) {
    const auto isDealt = [](const TileData& tile) {
        const bool mustMatchGroup = tile.softAnchorIndex != 0;   // all tiles with this index get the same face before the others
        return tile.type == TileType::Face && tile.faceType == FaceType::Random && !mustMatchGroup;
    };
    const int keptTiles = levelData.specialDefinition.GetSpecialsCount() + levelData.tilesDefinition.dogs;
    return CountBoostTiles(booster) <= std::ranges::count_if(levelData.tileData, isDealt) - keptTiles;
}

// Places the tiles of all boosters that the player has taken into the level.
void GameModel::PlaceBoosters(int levelNumber) {
    const auto place = [&](BoostTypes booster, SpecialType special) {
        PlaceBoostTiles(CountBoostTiles(booster), levelNumber, [special](const FaceTileModel& tile) {
            return TileModel::Create({tile.GetBounds(), special, tile.GetStoneType()});
        });
    };
    // The storm comes first, because the other boosters don't replace the tiles that it marks.
    if (std::ranges::find(boosters, BoostTypes::Storm) != boosters.end()) MarkStormBoostAffectedTiles();
    for (const BoostTypes booster : boosters) {
        switch (booster) {
            case BoostTypes::ScoreMultiplier: place(booster, SpecialType::Combo); break;
            case BoostTypes::TwoAdditionalBombs:
            case BoostTypes::LuckyStreakBomb: place(booster, SpecialType::Bomb); break;
            case BoostTypes::LuckyStreakHint: place(booster, SpecialType::Hint); break;
            case BoostTypes::Bunny:
                PlaceBoostTiles(CountBoostTiles(booster), levelNumber, [](const FaceTileModel& tile) {
                    return TileModel::Create({tile.GetBounds(), FaceType::Bunny, tile.GetStoneType(), /*anchorIndex=*/0});
                });
                break;
            default: break;   // other boosters take effect during the level
        }
    }
}

// Replaces `count` tiles by a booster's tiles, and reports if the board has too few.
void GameModel::PlaceBoostTiles(int count, int levelNumber, const BoostReplacement& replacementFunction) {
    // Without a limit, a huge count in the configuration would fill the memory.
    const int room = static_cast<int>(availableTiles.size());
    const int replaced = ReplacePairs(std::deque(std::clamp(count, 0, room), replacementFunction));
    Assert::AreEqual(count, replaced, fmt::format("replacedCount does not match count, level: {}", levelNumber));
}

void GameModel::PlaceBoostTilesForOOM(std::deque<BoostReplacement> replacementFunctions) {
    ReplacePairs(std::move(replacementFunctions));
}

// Lets each function replace a tile, and returns how many were replaced. Replaces tiles in matching pairs, so that all other tiles
// still have a partner. Keeps dogs (FaceType::Bunny).
int GameModel::ReplacePairs(std::deque<BoostReplacement> replacementFunctions) {
    std::map<int, std::vector<std::shared_ptr<FaceTileModel>>> tilesByNumber;
    for (const auto& tile : GetTiles<FaceTileModel>()) {
        const bool isDog = tile->GetFaceType() == FaceType::Bunny;
        const bool isReplaceable = tile->isChangeableByBoost && !tile->stormAffected && !tile->hasLostPartner && !isDog;
        if (isReplaceable) tilesByNumber[tile->GetLookupNumber()].push_back(tile);
    }
    auto groups = ToList(tilesByNumber | std::views::values);
    GenericEnumerableExtensions::Shuffle(groups);

    int replaced = 0;
    for (const auto& group : groups) {
        for (std::size_t i = 0; i + 1 < group.size(); i += 2, replaced += 2) {
            const auto functions = TakeTwo(replacementFunctions, *group[i]);
            if (!functions) return replaced;   // all boosters are placed
            PlaceBoostTile(group[i], functions->first(*group[i]));
            PlaceBoostTile(group[i + 1], functions->second(*group[i + 1]));
        }
    }
    return replaced;
}

// Puts a booster's tile in the place of another one. The view shows the old tile until the booster's animation has replaced it.
void GameModel::PlaceBoostTile(const std::shared_ptr<FaceTileModel>& oldTile, const TileRef& newTile) {
    ReplaceTile(oldTile, newTile);
    oldTile->isReplacedLater = true;
    newTile->replacedTile = oldTile;
    if (newTile->Is<SpecialTileModel>()) --matchGoalTilesLeft;   // the player doesn't have to match special tiles
}

// Puts watermarks on random tiles of a new board, which has none yet. They are fireflies, which players collect for a small task by
// matching these tiles.
void GameModel::PlaceWatermarks(int count, int levelNumber) {
    auto tiles = ToList(SelectTiles<FaceTileModel>(availableTiles, [](const FaceTileModel& tile) {
        return tile.GetFaceType() != FaceType::Golden && !tile.IsRandomFace();
    }));
    Assert::IsTrue(static_cast<int>(tiles.size()) >= count, fmt::format("Level: {}", levelNumber));
    GenericEnumerableExtensions::Shuffle(tiles);

    count = std::min(count, static_cast<int>(tiles.size()));
    while (count > 0) {   // in each pass, every face gets at most one watermark
        std::set<int> markedFaces;
        for (const auto& tile : tiles) {
            if (count == 0 || tile->watermark || markedFaces.contains(tile->GetLookupNumber())) continue;
            markedFaces.insert(tile->GetLookupNumber());
            tile->watermark = true;
            --count;
        }
    }
}

// True if a tile on the ground lies below a tile with the same face. These two can't be matched with each other, so shuffles prefer
// boards without such tiles. Such tiles on higher layers are accepted.
bool GameModel::HasSelfBlockingTiles() const {
    const auto isBelowSameFace = [this](const auto& tile) {
        const TilePosition position = tile->GetBounds().position;
        const bool isOnGround = position.z == 0;
        if (!isOnGround || !tile->IsNormalFace()) return false;
        const auto above = tilesByPosition.find({position.x, position.y, 1});
        const auto* face = above != tilesByPosition.end() ? above->second->template As<FaceTileModel>() : nullptr;
        return face && face->GetFaceType() == tile->GetFaceType();
    };
    return std::ranges::any_of(GetTiles<FaceTileModel>(), isBelowSameFace);
}

}  // namespace Corvex::Zuzivaz

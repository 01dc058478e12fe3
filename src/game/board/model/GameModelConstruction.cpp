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

constexpr int noGroup = 0;   // the anchor index of tiles that don't have to get the same face as certain others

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

struct NewPair {
    TileRef tile, partner;
};

// Boosters replace two matching tiles at a time. Makes the next two new tiles, or returns an empty value if there are none left.
// Each function in `queue` makes one tile: a special tile, or an ordinary tile with a dog as its face. These two kinds never match.
// If they follow each other in the queue, the first one is dropped.
std::optional<NewPair> MakeNextPair(std::deque<BoostReplacement>& queue, const FaceTileModel& oldTile,
                                    const FaceTileModel& oldPartner) {
    const auto isDog = [](const TileRef& tile) { return tile->Is<FaceTileModel>(); };   // no booster makes tiles with other faces
    while (queue.size() > 1) {
        const NewPair next = {.tile = queue[0](oldTile), .partner = queue[1](oldPartner)};
        queue.pop_front();
        if (isDog(next.tile) != isDog(next.partner)) continue;
        queue.pop_front();
        return next;
    }
    return {};
}

// Groups the tiles that must all have the same face, according to the layout. The largest group comes first. Groups of the same
// size have the order of the layout.
std::vector<std::vector<TileData*>> FindGroupsWithSameFace(std::vector<TileData>& tiles) {
    std::vector<std::vector<TileData*>> groups;
    for (TileData& tile : tiles) {
        const bool isInGroup = tile.faceType == FaceType::Random && tile.softAnchorIndex > 0;
        if (!isInGroup) continue;
        const auto isSame = [&](const auto& group) { return group.front()->softAnchorIndex == tile.softAnchorIndex; };
        const auto group = std::ranges::find_if(groups, isSame);
        (group != groups.end() ? *group : groups.emplace_back()).push_back(&tile);
    }
    std::ranges::sort(groups, {}, [](const auto& group) {
        return std::pair(-std::ssize(group), group.front());
    });
    return groups;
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

// Sets the size of the board: the space for all tiles, and a margin on the right and at the bottom.
void GameModel::InitSizes(const std::vector<TileData>& levelTiles) {
    Assert::IsFalse(levelTiles.empty(), "levelTiles.IsNullOrEmpty_NewImplementation()");
    constexpr int margin = 1;
    width = height = depth = 0;
    for (const TileData& tile : levelTiles) {
        const int layerNumber = tile.bounds.position.z + 1;
        width = std::max(width, tile.bounds.GetRightX() + margin);
        height = std::max(height, tile.bounds.GetBottomY() + margin);
        depth = std::max(depth, layerNumber);
    }
}

// Builds the board from the level's layout, which says where the tiles are, but not which faces most of them have. To find faces
// with which the player can win, FaceDeal plays the board once, and removes all tiles while it does. So they are placed twice.
void GameModel::ConstructLevel(const LevelData& levelData, const BoardOptions& options) {
    std::vector<TileData> tiles = levelData.tileData;
    PlaceTiles(tiles, /*faces=*/{});
    const std::int32_t placementSeed = levelConstructRandom.Next();
    PlaceSpecialTiles(Random(placementSeed), levelData, options.IsShuffle());
    // In some layouts, several tiles must have the same face. This chooses it, and stores it in `tiles` for the second placement. A
    // shuffle ignores this rule.
    if (!options.IsShuffle()) PlaceGroupsWithSameFace(Random(placementSeed), CountTilesToDeal(levelData), tiles);
    UpdateTileNeighbours();

    auto pairs = options.IsShuffle() ? options.shuffledFaces : CreatePossibleTilePairs(levelData);
    FaceDeal deal(*this, levelData, options, std::move(pairs), levelConstructRandom);
    const auto faces = deal.Play();
    solvableLevelConfiguration = deal.IsSolvable();
    minimumRemovableTilesForConfiguration = deal.GetRemovableTiles();

    // Place all tiles again, now with their faces. With the same seed, the special tiles get the same positions as before.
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

// Replaces all tiles of the board. `faces` contains the faces of all tiles for which the level's layout doesn't fix one. It is
// empty as long as these faces aren't chosen yet.
void GameModel::PlaceTiles(const std::vector<TileData>& tileData,
                           const std::unordered_map<TilePosition, FaceType>& faces) {
    ClearAllTiles();
    for (const TileData& data : tileData) {
        const auto tile = TileModel::Create(data);
        if (!tile) continue;   // a special tile of a kind that only exists as a power-up
        const auto face = faces.find(data.bounds.position);
        auto* faceTile = tile->As<FaceTileModel>();
        if (faceTile && face != faces.end()) {
            faceTile->SetFaceType(face->second);
            faceTile->isChangeableByBoost = true;   // boosters only replace tiles whose face isn't fixed by the layout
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

// Turns random tiles into the special tiles that the level asks for, besides those in its layout. A shuffle asks for none: it keeps
// those that are left. In the level with the tutorial about special tiles, the player must be able to tap the first bomb.
void GameModel::PlaceSpecialTiles(Random random, const LevelData& levelData, bool isShuffle) {
    auto candidates = ToList(SelectTiles<FaceTileModel>(availableTiles, [isShuffle](const FaceTileModel& tile) {
        // Tiles with the same anchor index get the same face. A shuffle ignores this rule.
        const bool mustMatchGroup = !isShuffle && tile.GetAnchorIndex() != noGroup;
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

// Returns the special tiles that have to be added to the level's layout. The level says how many it wants of each kind, and how
// many of random kinds. Those that are already in the layout are subtracted.
std::vector<SpecialType> GameModel::ChooseSpecials(const LevelData& levelData) {
    const IBoardHost* host = IBoardHost::Get();
    const WorldLevelIndex comboTutorial = host ? host->GetTutorialLevel(BoardTutorial::ComboSpecial) : WorldLevelIndex();
    const bool isLevelAfterComboTutorial = levelData.worldLevelIndex > comboTutorial;
    const bool hasPlayerSeenComboTutorial = !host || host->GetHighestLevel() > comboTutorial;

    std::vector<SpecialType> randomKinds = {SpecialType::Hint, SpecialType::Bomb};
    if (HasTimedSecondsGoal()) randomKinds.push_back(SpecialType::Time);
    if (isLevelAfterComboTutorial) randomKinds.push_back(SpecialType::Combo);

    const SpecialDefinition& wanted = levelData.specialDefinition;
    std::map<SpecialType, int> wantedCounts = {
        {SpecialType::Bomb, wanted.bombSpecials},
        {SpecialType::Hint, wanted.hintSpecials},
        {SpecialType::Time, HasTimedSecondsGoal() ? wanted.timeSpecials : 0},
        {SpecialType::Combo, wanted.comboSpecials},
    };
    for (int i = 0; i < wanted.randomSpecials; ++i) {
        const SpecialType kind = randomKinds[levelConstructRandom.Next(0, static_cast<int>(randomKinds.size()))];
        // Players who don't know combo tiles yet get a hint instead. Don't remove combo tiles from `randomKinds` for that: the same
        // seed would then produce another board for these players.
        const bool isUnknown = kind == SpecialType::Combo && !hasPlayerSeenComboTutorial;
        ++wantedCounts[isUnknown ? SpecialType::Hint : kind];
    }

    std::vector<SpecialType> missing;
    for (const auto& [kind, wantedCount] : wantedCounts) {
        const auto isInLayout = [kind](const TileData& tile) { return tile.type == TileType::Special && tile.specialType == kind; };
        // `timeSpecials` is the number of time tiles besides those in the layout.
        const bool countsLayout = kind != SpecialType::Time;
        const int existing = countsLayout ? static_cast<int>(std::ranges::count_if(levelData.tileData, isInLayout)) : 0;
        missing.insert(missing.end(), std::max(wantedCount - existing, 0), kind);
    }
    return missing;
}

// Each tile on the board has a face, the picture by which the player finds matching tiles. Most faces are random. But in some
// levels, certain groups of tiles must have the same face. This function chooses a face for each group.
//
// The faces are divided into suits, like cards. `tilesPerSuit` says how many tiles the level needs of each suit. Its keys are the
// first faces of the suits.
void GameModel::PlaceGroupsWithSameFace(Random random, std::map<FaceType, int> tilesPerSuit, std::vector<TileData>& tiles) {
    std::set<FaceType> usedFaces;
    for (const auto& group : FindGroupsWithSameFace(tiles)) {
        // Takes the suit of which the level needs most tiles, because all tiles of the group will belong to it.
        const auto largestSuit = std::ranges::max_element(tilesPerSuit, {}, &std::pair<const FaceType, int>::second);
        auto& [firstFaceOfSuit, neededTiles] = *largestSuit;
        if (neededTiles <= 0) return;   // the level has enough tiles of all suits, so the other groups get no common face
        neededTiles -= static_cast<int>(group.size());
        const FaceType face = DrawUnusedFace(random, firstFaceOfSuit, usedFaces);
        for (TileData* tile : group) PlaceWithFace(*tile, face);
    }
}

// Gives a face to a tile, both in the level's layout (`tile`) and on the board. The board isn't final yet: the game first plays it
// once, to find faces for the other tiles with which the player can win. Then it places all tiles again, as in the layout.
void GameModel::PlaceWithFace(TileData& tile, FaceType face) {
    tile.faceType = face;
    RemoveTile(tile);
    constexpr StoneType noEnvelope = StoneType::None;   // in the final board, an envelope around the tile can block it
    AddTile(TileModel::Create({tile.bounds, face, noEnvelope, /*anchorIndex=*/noGroup}));
}

void GameModel::ReplaceTile(const TileRef& tile, const TileRef& replacement) {
    RemoveTile(tile);
    AddTile(replacement);
}

// Some boosters replace tiles when a level starts, for example by bombs. Returns true if the level has enough tiles for that.
bool GameModel::CanHold(const LevelData& levelData, BoostTypes booster) {
    const auto hasRandomFace = [](const TileData& tile) {
        const bool mustMatchGroup = tile.softAnchorIndex != 0;   // the layout wants the same face for several tiles
        return tile.type == TileType::Face && tile.faceType == FaceType::Random && !mustMatchGroup;
    };
    const auto randomTiles = std::ranges::count_if(levelData.tileData, hasRandomFace);
    // Before the booster's turn, the level's own special tiles and dogs take the places of some random tiles.
    const int tilesTakenBefore = levelData.specialDefinition.GetSpecialsCount() + levelData.tilesDefinition.dogs;
    return CountBoostTiles(booster) <= randomTiles - tilesTakenBefore;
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
                    return TileModel::Create({tile.GetBounds(), FaceType::Bunny, tile.GetStoneType(), /*anchorIndex=*/noGroup});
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

// Replaces random tiles by the tiles of boosters, for example by bombs. Always replaces two matching tiles, so that all others
// still have a partner. Each function in `queue` makes one new tile. Returns how many tiles were replaced.
int GameModel::ReplacePairs(std::deque<BoostReplacement> queue) {
    std::map<int, std::vector<std::shared_ptr<FaceTileModel>>> matchingTiles;   // by a number that tiles share if they match
    for (const auto& tile : GetTiles<FaceTileModel>()) {
        const bool isDog = tile->GetFaceType() == FaceType::Bunny;   // the dog's old name. Dogs come from a booster themselves
        const bool isReplaceable = tile->isChangeableByBoost && !tile->stormAffected && !tile->hasLostPartner && !isDog;
        if (isReplaceable) matchingTiles[tile->GetLookupNumber()].push_back(tile);
    }
    auto groups = ToList(matchingTiles | std::views::values);
    GenericEnumerableExtensions::Shuffle(groups);

    int replaced = 0;
    for (const auto& group : groups) {
        for (std::size_t i = 0; i + 1 < group.size(); i += 2, replaced += 2) {
            const auto& tile = group[i];
            const auto& partner = group[i + 1];
            const auto newPair = MakeNextPair(queue, *tile, *partner);
            if (!newPair) return replaced;
            PlaceBoostTile(tile, newPair->tile);
            PlaceBoostTile(partner, newPair->partner);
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
    while (count > 0) {   // every face gets at most one watermark in each pass, so that they are on many different faces
        std::set<int> markedFaces;
        for (const auto& tile : tiles) {
            if (count == 0 || tile->watermark || markedFaces.contains(tile->GetLookupNumber())) continue;
            markedFaces.insert(tile->GetLookupNumber());
            tile->watermark = true;
            --count;
        }
    }
}

// Returns true if a tile on the ground lies directly below a tile with the same face. The player can't match these two with each
// other, so a shuffle tries to avoid such boards. Higher layers aren't checked.
bool GameModel::HasSelfBlockingTiles() const {
    constexpr int ground = 0, secondLayer = 1;
    const auto isBelowSameFace = [this](const auto& tile) {
        const TilePosition position = tile->GetBounds().position;
        if (position.z != ground || !tile->IsNormalFace()) return false;
        const auto above = tilesByPosition.find({position.x, position.y, secondLayer});
        const auto* tileAbove = above != tilesByPosition.end() ? above->second->template As<FaceTileModel>() : nullptr;
        return tileAbove && tileAbove->GetFaceType() == tile->GetFaceType();
    };
    return std::ranges::any_of(GetTiles<FaceTileModel>(), isBelowSameFace);
}

}  // namespace Corvex::Zuzivaz

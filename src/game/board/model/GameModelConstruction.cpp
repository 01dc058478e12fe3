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

// The pictures on the tiles, their faces, are divided into suits, like cards. Returns how many tiles of each suit the level still
// needs, besides those whose face its layout fixes. The keys are the first faces of the suits.
std::map<FaceType, int> CountNeededTilesPerSuit(const LevelData& levelData) {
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

// In some levels, groups of tiles must have the same face, the picture by which the player finds matching tiles. Returns a random
// face for such a group, if possible one that no other group has. Faces are divided into suits, like cards, and `suit` is the first
// face of a suit.
FaceType DrawUnusedFace(Helper::Random& random, FaceType suit, std::set<FaceType>& usedFaces) {
    const auto [first, last] = FaceTypeExtensions::GetRange(suit);
    FaceType face = first;
    constexpr int maxAttempts = 9;   // if they all fail, two groups share a face, which does no harm
    for (int attempt = 0; attempt < maxAttempts; ++attempt) {
        // Next() never returns `last`, because it excludes its upper limit. Keep it like this: otherwise, the seeds that are stored
        // in the levels would produce different boards.
        face = static_cast<FaceType>(random.Next(static_cast<int>(first), static_cast<int>(last)));
        if (!usedFaces.contains(face)) break;
    }
    usedFaces.insert(face);
    return face;
}

// When a level starts, some boosters replace ordinary tiles, for example by bombs. Returns how many tiles this booster replaces.
int CountBoostTiles(BoostTypes booster) {
    const GameConfigurationWrapper& configuration = IBoardHost::Get()->GetConfiguration();
    const ConsumablesConfiguration& consumables = configuration.consumablesConfiguration;
    const PlbSegmentation* bombsForThisPlayer = configuration.GetPLBSegmented();   // null for most players
    switch (booster) {
        case BoostTypes::ScoreMultiplier: return consumables.boostScore.tileCount;
        case BoostTypes::TwoAdditionalBombs:
            return bombsForThisPlayer ? 2 * bombsForThisPlayer->numberofPairReplaced : consumables.boostBombs.tileCount;
        case BoostTypes::Bunny: return consumables.boostBunny.tileCount;
        case BoostTypes::LuckyStreakBomb:
        case BoostTypes::LuckyStreakHint: return 2;   // always two matching tiles, so that no tile loses its partner
        default: return 0;                            // other boosters take effect during the level
    }
}

struct NewPair {
    TileRef tile, partner;
};

// Boosters replace ordinary tiles, always two matching ones at a time. Makes the two tiles that replace the given ones. Each
// function in `queue` makes one tile of a booster. Returns nothing if the queue has no two tiles left.
std::optional<NewPair> MakeNextPair(std::deque<BoostReplacement>& queue, const FaceTileModel& oldTile,
                                    const FaceTileModel& oldPartner) {
    // One booster makes dogs, which the player has to match. All others make special tiles, such as bombs, which have no face.
    const auto isDog = [](const TileRef& tile) { return tile->Is<FaceTileModel>(); };
    while (queue.size() > 1) {
        const NewPair next = {.tile = queue[0](oldTile), .partner = queue[1](oldPartner)};
        queue.pop_front();
        const bool wouldLeaveSingleDog = isDog(next.tile) != isDog(next.partner);
        if (wouldLeaveSingleDog) continue;   // leaves out the first tile, and tries the second with the one after it
        queue.pop_front();
        return next;
    }
    return {};
}

// Returns the tiles that boosters can replace, in groups of tiles that match each other. The groups have a random order.
std::vector<std::vector<std::shared_ptr<FaceTileModel>>> FindReplaceableTiles(const GameModel& board) {
    std::map<int, std::vector<std::shared_ptr<FaceTileModel>>> matchingTiles;   // by a number that tiles share if they match
    for (const auto& tile : board.GetTiles<FaceTileModel>()) {
        const bool isDog = tile->GetFaceType() == FaceType::Bunny;   // the dog's old name. Dogs come from a booster themselves
        // The storm is a booster that removes the tiles that it has marked.
        const bool isReplaceable = tile->isChangeableByBoost && !tile->stormAffected && !tile->hasLostPartner && !isDog;
        if (isReplaceable) matchingTiles[tile->GetLookupNumber()].push_back(tile);
    }
    auto groups = ToList(matchingTiles | std::views::values);
    GenericEnumerableExtensions::Shuffle(groups);
    return groups;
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

// Builds the board of a level. The seed, a number, decides which tiles match each other.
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
    const bool isGameRunning = IBoardHost::Get() != nullptr;   // tools also build boards, but without boosters and events
    if (isGameRunning) {
        PlaceBoosters(levelData.absoluteLevelNumber);
        // Watermarks are fireflies on the tiles, which the player collects in an event.
        if (levelWatermarkCount > 0) PlaceWatermarks(levelWatermarkCount, levelData.absoluteLevelNumber);
    }
    UpdateTileNeighbours();
    containsSelfBlockingTiles = HasStackedTilesWithSameFace();   // shuffles try to avoid such boards
    UpdateBoard();   // removes tiles that leave by themselves, such as free teddies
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
    containsSelfBlockingTiles = HasStackedTilesWithSameFace();
    UpdateBoard();   // removes tiles that leave by themselves, such as free teddies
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

// Sets the size of the board, so that all tiles have room.
void GameModel::InitSizes(const std::vector<TileData>& levelTiles) {
    Assert::IsFalse(levelTiles.empty(), "levelTiles.IsNullOrEmpty_NewImplementation()");
    constexpr int margin = 1;   // positions directly beside and below the last tiles are valid, too
    width = height = depth = 0;
    for (const TileData& tile : levelTiles) {
        const int layerNumber = tile.bounds.position.z + 1;
        width = std::max(width, tile.bounds.GetRightX() + margin);
        height = std::max(height, tile.bounds.GetBottomY() + margin);
        depth = std::max(depth, layerNumber);
    }
}

// Builds the board from the level's layout. The layout says where the tiles are, but most of them have no face yet, the picture by
// which the player finds matching tiles. To find faces with which the player can win, the game first plays the board itself. This
// removes all tiles, so they are placed twice.
void GameModel::ConstructLevel(const LevelData& levelData, const BoardOptions& options) {
    std::vector<TileData> tiles = levelData.tileData;
    PlaceTiles(tiles, /*faces=*/{});
    const std::int32_t placementSeed = levelConstructRandom.Next();
    PlaceSpecialTiles(Random(placementSeed), levelData, options.IsShuffle());
    // In some layouts, several tiles must have the same face. This chooses it from a suit of which the level needs many tiles, and
    // also writes it into `tiles`, from which all tiles are placed again below. A shuffle ignores this rule.
    if (!options.IsShuffle()) PlaceGroupsWithSameFace(Random(placementSeed), CountNeededTilesPerSuit(levelData), tiles);
    UpdateTileNeighbours();

    const auto faces = PlayToFindFaces(levelData, options);
    PlaceTiles(tiles, faces);
    PlaceSpecialTiles(Random(placementSeed), levelData, options.IsShuffle());   // at the same positions, because of the same seed
    Assert::AreEqual(levelData.tileData.size(), availableTiles.size());
    ResetLevel();   // the game has changed the score and the goals when it played the board
}

// Plays the board once, and removes all tiles. Returns the faces with which the player can make the same moves.
std::unordered_map<TilePosition, FaceType> GameModel::PlayToFindFaces(const LevelData& levelData, const BoardOptions& options) {
    // A shuffle uses the faces that the tiles had before it.
    auto pairs = options.IsShuffle() ? options.shuffledFaces : CreatePossibleTilePairs(levelData);
    FaceDeal deal(*this, levelData, options, std::move(pairs), levelConstructRandom);
    auto faces = deal.Play();
    solvableLevelConfiguration = deal.IsSolvable();
    minimumRemovableTilesForConfiguration = deal.GetRemovableTiles();
    return faces;
}

void GameModel::ClearAllTiles() {
    availableTiles.clear();
    tilesByPosition.clear();
    faceLookup = {};
}

// Fills the board with the tiles of a level. In the level's layout, only some tiles have a face, the picture by which the player
// finds matching tiles. `faces` contains the faces of the others, or nothing if they aren't chosen yet.
void GameModel::PlaceTiles(const std::vector<TileData>& tileData,
                           const std::unordered_map<TilePosition, FaceType>& faces) {
    ClearAllTiles();
    for (const TileData& data : tileData) {
        const auto tile = TileModel::Create(data);
        if (!tile) continue;   // `data` asks for a special tile that only exists as a power-up
        auto* faceTile = tile->As<FaceTileModel>();
        const auto face = faces.find(data.bounds.position);
        if (faceTile && face != faces.end()) {
            faceTile->SetFaceType(face->second);
            faceTile->isChangeableByBoost = true;   // boosters can replace the tile, because the level needs no certain face there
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

// Special tiles, such as bombs, have an effect when the player taps them. Some are part of the level's layout. This replaces random
// ordinary tiles by the other ones that the level wants.
void GameModel::PlaceSpecialTiles(Random random, const LevelData& levelData, bool isShuffle) {
    auto candidates = ToList(SelectTiles<FaceTileModel>(availableTiles, [isShuffle](const FaceTileModel& tile) {
        // Tiles with the same anchor index must have the same face, so none of them may be replaced. A shuffle ignores this rule.
        const bool mustMatchGroup = !isShuffle && tile.GetAnchorIndex() != noGroup;
        return tile.IsRandomFace() && !mustMatchGroup;
    }));
    auto kinds = ChooseSpecials(levelData);   // none in a shuffle, which keeps the special tiles that are left
    Assert::IsTrue(kinds.size() <= candidates.size());

    const IBoardHost* host = IBoardHost::Get();
    const bool hasTutorial = host && host->HasTutorial(BoardTutorial::SpecialTiles, levelData.worldLevelIndex);
    if (hasTutorial && !kinds.empty() && kinds.front() == SpecialType::Bomb) {   // the player must be able to tap this bomb at once
        const bool isPlaced = PlaceFreeBomb(random, candidates);
        if (!isPlaced) return;   // never happens in the level of this tutorial, which has free tiles
        kinds.erase(kinds.begin());
    }
    for (const SpecialType kind : kinds) {
        if (candidates.empty()) return;
        const auto tile = GenericEnumerableExtensions::TakeRandom(candidates, random);
        ReplaceTile(tile, SpecialTileModel::Create({tile->GetBounds(), kind, tile->GetStoneType()}));
    }
}

// Replaces one of the candidates by a bomb that the player can tap at once, and removes it from the list. Returns false if all
// candidates are blocked by other tiles.
bool GameModel::PlaceFreeBomb(Random& random, std::vector<std::shared_ptr<FaceTileModel>>& candidates) {
    UpdateTileNeighbours();   // they decide whether a tile is blocked
    auto freeTiles = candidates;
    std::erase_if(freeTiles, [](const auto& tile) { return tile->IsBlocked(); });
    if (freeTiles.empty()) return false;
    const auto tile = GenericEnumerableExtensions::Random(freeTiles, random);
    std::erase(candidates, tile);
    ReplaceTile(tile, SpecialTileModel::Create({tile->GetBounds(), SpecialType::Bomb, tile->GetStoneType()}));
    return true;
}

// Special tiles, such as bombs, have an effect when the player taps them. The level says how many it wants of each kind, and how
// many of random kinds. Returns those that are missing in its layout.
std::vector<SpecialType> GameModel::ChooseSpecials(const LevelData& levelData) {
    const SpecialDefinition& wanted = levelData.specialDefinition;
    std::map<SpecialType, int> wantedCounts = {
        {SpecialType::Bomb, wanted.bombSpecials},
        {SpecialType::Hint, wanted.hintSpecials},
        {SpecialType::Time, HasTimedSecondsGoal() ? wanted.timeSpecials : 0},   // only useful in levels with a time limit
        {SpecialType::Combo, wanted.comboSpecials},
    };
    for (int i = 0; i < wanted.randomSpecials; ++i) ++wantedCounts[DrawSpecial(levelData)];

    std::vector<SpecialType> missing;
    for (const auto& [kind, wantedCount] : wantedCounts) {
        const auto isSame = [kind](const TileData& tile) { return tile.type == TileType::Special && tile.specialType == kind; };
        int countInLayout = static_cast<int>(std::ranges::count_if(levelData.tileData, isSame));
        if (kind == SpecialType::Time) countInLayout = 0;   // the level wants `timeSpecials` tiles besides those in its layout
        missing.insert(missing.end(), std::max(wantedCount - countInLayout, 0), kind);
    }
    return missing;
}

// Returns a random kind of special tile for a level. Combo tiles only appear after the level with their tutorial.
SpecialType GameModel::DrawSpecial(const LevelData& levelData) {
    const IBoardHost* host = IBoardHost::Get();   // null if a tool runs instead of the game
    const WorldLevelIndex comboTutorial = host ? host->GetTutorialLevel(BoardTutorial::ComboSpecial) : WorldLevelIndex();

    std::vector<SpecialType> kinds = {SpecialType::Hint, SpecialType::Bomb};
    if (HasTimedSecondsGoal()) kinds.push_back(SpecialType::Time);
    if (levelData.worldLevelIndex > comboTutorial) kinds.push_back(SpecialType::Combo);
    const SpecialType kind = kinds[levelConstructRandom.Next(0, static_cast<int>(kinds.size()))];

    // In events, players can get such a level before they have seen the tutorial. Then they get a hint instead. Don't remove combo
    // tiles from `kinds` for that: the same seed would produce a different board for these players.
    const bool hasSeenTutorial = !host || host->GetHighestLevel() > comboTutorial;
    return kind == SpecialType::Combo && !hasSeenTutorial ? SpecialType::Hint : kind;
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
    constexpr StoneType noEnvelope = StoneType::None;   // no level has such a tile in an envelope so far
    AddTile(TileModel::Create({tile.bounds, face, noEnvelope, /*anchorIndex=*/noGroup}));
}

void GameModel::ReplaceTile(const TileRef& tile, const TileRef& replacement) {
    RemoveTile(tile);
    AddTile(replacement);
}

// When a level starts, some boosters replace ordinary tiles, for example by bombs. Returns true if the level has enough tiles for
// this booster.
bool GameModel::CanHold(const LevelData& levelData, BoostTypes booster) {
    const auto isReplaceable = [](const TileData& tile) {
        const bool needsCertainFace = tile.faceType != FaceType::Random || tile.softAnchorIndex != noGroup;
        return tile.type == TileType::Face && !needsCertainFace;
    };
    const auto replaceableTiles = std::ranges::count_if(levelData.tileData, isReplaceable);
    // The level's own special tiles and dogs also replace such tiles, and they come first.
    const int tilesTakenBefore = levelData.specialDefinition.GetSpecialsCount() + levelData.tilesDefinition.dogs;
    return CountBoostTiles(booster) <= replaceableTiles - tilesTakenBefore;
}

// The player can take boosters into a level. Some of them replace ordinary tiles before the level begins, for example by bombs.
void GameModel::PlaceBoosters(int levelNumber) {
    // The storm marks the tiles that it will remove. It comes first, because the other boosters don't replace these tiles.
    if (std::ranges::find(boosters, BoostTypes::Storm) != boosters.end()) MarkStormBoostAffectedTiles();

    const auto placeSpecials = [&](BoostTypes booster, SpecialType kind) {
        PlaceBoostTiles(CountBoostTiles(booster), levelNumber, [kind](const FaceTileModel& oldTile) {
            return TileModel::Create({oldTile.GetBounds(), kind, oldTile.GetStoneType()});
        });
    };
    const auto makeDog = [](const FaceTileModel& oldTile) {
        constexpr FaceType dog = FaceType::Bunny;   // the old name of the dog
        return TileModel::Create({oldTile.GetBounds(), dog, oldTile.GetStoneType(), noGroup});
    };
    for (const BoostTypes booster : boosters) {
        switch (booster) {
            case BoostTypes::ScoreMultiplier: placeSpecials(booster, SpecialType::Combo); break;
            case BoostTypes::TwoAdditionalBombs:
            case BoostTypes::LuckyStreakBomb: placeSpecials(booster, SpecialType::Bomb); break;
            case BoostTypes::LuckyStreakHint: placeSpecials(booster, SpecialType::Hint); break;
            case BoostTypes::Bunny: PlaceBoostTiles(CountBoostTiles(booster), levelNumber, makeDog); break;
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

// Replaces random tiles by the tiles of boosters, for example by bombs. Always replaces two matching tiles, so that no other tile
// loses its partner. Each function in `queue` makes one new tile. Returns how many tiles were replaced.
int GameModel::ReplacePairs(std::deque<BoostReplacement> queue) {
    int replaced = 0;
    for (const auto& matchingTiles : FindReplaceableTiles(*this)) {
        for (std::size_t i = 0; i + 1 < matchingTiles.size(); i += 2) {
            const auto& tile = matchingTiles[i];
            const auto& partner = matchingTiles[i + 1];
            const auto newPair = MakeNextPair(queue, *tile, *partner);
            if (!newPair) return replaced;
            PlaceBoostTile(tile, newPair->tile);
            PlaceBoostTile(partner, newPair->partner);
            replaced += 2;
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

// In an event, the player collects fireflies by matching the tiles on which they sit. The code calls them watermarks. Puts `count`
// of them on random tiles of a new board.
void GameModel::PlaceWatermarks(int count, int levelNumber) {
    auto tiles = ToList(SelectTiles<FaceTileModel>(availableTiles, [](const FaceTileModel& tile) {
        const bool hasFace = !tile.IsRandomFace();   // a level can have too few faces for all of its tiles
        return hasFace && tile.GetFaceType() != FaceType::Golden;
    }));
    Assert::IsTrue(static_cast<int>(tiles.size()) >= count, fmt::format("Level: {}", levelNumber));
    GenericEnumerableExtensions::Shuffle(tiles);

    // Each pass puts at most one firefly on tiles that match each other. So the player has to match many different tiles.
    int watermarksLeft = std::min(count, static_cast<int>(tiles.size()));
    while (watermarksLeft > 0) {
        std::set<int> markedFaces;
        for (const auto& tile : tiles) {
            if (watermarksLeft == 0) break;
            if (tile->watermark || markedFaces.contains(tile->GetLookupNumber())) continue;
            markedFaces.insert(tile->GetLookupNumber());
            tile->watermark = true;
            --watermarksLeft;
        }
    }
}

// If two tiles with the same face lie directly on each other, the player can't match these two. So shuffles try to avoid such
// boards. Returns true if there is such a pair on the two lowest layers. Pairs on higher layers are accepted.
bool GameModel::HasStackedTilesWithSameFace() const {
    constexpr int lowestLayer = 0;
    const auto isBelowSameFace = [this](const auto& tile) {
        const TilePosition position = tile->GetBounds().position;
        if (position.z != lowestLayer || !tile->IsNormalFace()) return false;
        const auto found = tilesByPosition.find({position.x, position.y, lowestLayer + 1});
        if (found == tilesByPosition.end()) return false;
        const auto* tileAbove = found->second->template As<FaceTileModel>();
        return tileAbove && tileAbove->GetFaceType() == tile->GetFaceType();
    };
    return std::ranges::any_of(GetTiles<FaceTileModel>(), isBelowSameFace);
}

}  // namespace Corvex::Zuzivaz

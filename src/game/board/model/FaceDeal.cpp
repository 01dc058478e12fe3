#include "game/board/model/FaceDeal.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include <fmt/format.h>

#include "engine/core/Random.h"
#include "game/board/content/LevelData.h"
#include "game/board/model/IBoardHost.h"
#include "game/board/model/ToList.h"
#include "game/board/sampling/Sampler.h"
#include "game/foundation/extensions/GenericEnumerableExtensions.h"

namespace Corvex::Zuzivaz {
namespace {

using Extension::GenericEnumerableExtensions;

constexpr int maxFreePairAttempts = 101;

// --- Tiles that leave the board without a partner, see FaceDeal::RemoveTilesWithoutPartner()

TileList FindFreeSpecials(const GameModel& board) {
    TileList specials;
    for (const auto& tile : board.GetFreeTiles<SpecialTileModel>()) specials.push_back(tile);
    return specials;
}

TileList FindFreeTeddies(const GameModel& board) {
    TileList teddies;
    for (const auto& tile : board.GetFreeTiles<TeddyTileModel>()) teddies.push_back(tile);
    return teddies;
}

// Returns the luggage that can leave the board now, because it is free and fits into an open trunk.
TileList FindLuggageWithTrunk(const GameModel& board) {
    TileList luggage;
    for (const auto& tile : board.GetFreeTiles<LuggageTileModel>()) {
        if (board.HasTrunkFor(*tile)) luggage.push_back(tile);
    }
    return luggage;
}

// A trunk leaves the board when all of its luggage is packed.
TileList FindTrunksWithoutLuggage(const GameModel& board) {
    TileList trunks;
    for (const auto& trunk : board.GetUncoveredTrunks()) {
        if (!board.HasLuggageFor(*trunk)) trunks.push_back(trunk);
    }
    return trunks;
}

// In some layouts, all tiles of a group must have the same face. If the level has no face left for a group, its tiles get none.
// Returns the free ones of these tiles, so that the deal can leave them out.
TileList FindTilesOfGroupsWithoutFace(const GameModel& board) {
    TileList tiles;
    for (const auto& tile : board.GetFreeTiles<FaceTileModel>()) {
        const bool isInGroupWithoutFace = tile->GetAnchorIndex() > 0;   // it is 0 for groups that have got a face
        if (isInGroupWithoutFace) tiles.push_back(tile);
    }
    return tiles;
}

}  // namespace

FaceDeal::FaceDeal(GameModel& board, const LevelData& levelData, const BoardOptions& options,
                   std::vector<TileTypeTuple> pairs, Helper::Random& random)
    : board(board), levelData(levelData), options(options), pairs(std::move(pairs)), random(random) {}

// Gives each tile a face, the picture by which the player finds matching tiles. The player must be able to clear the board. So this
// plays it to the end in advance, and gives the two tiles of each move matching faces. The player can then make the same moves.
// Returns the face for each position.
std::unordered_map<TilePosition, FaceType> FaceDeal::Play() {
    if (options.IsShuffle()) RemoveTilesThatKeepFace();
    while (true) {
        RemoveTilesWithoutPartner();   // for example teddies, which leave the board by themselves
        const bool areOnlyObstaclesLeft = std::ranges::empty(board.GetInteractableTiles());
        if (areOnlyObstaclesLeft) break;
        CheckIfStillSolvable();
        RemovePair();
    }
    // Obstacles need no face. The caller places all tiles again.
    for (const auto& obstacle : ToList(board.GetAvailableTiles())) board.ClearTile(obstacle);

    const IBoardHost* host = IBoardHost::Get();
    // The tutorial about flowers and seasons shows a certain pair of them, so its level must always look the same. So must all
    // levels while tools measure how difficult they are ("sampling").
    const bool isForFlowerTutorial = host && host->HasTutorial(BoardTutorial::Intermatchables, levelData.worldLevelIndex);
    const bool mustLookTheSame = isForFlowerTutorial || Sampling::Sampler::IsSampling();
    if (!mustLookTheSame) VaryFaces();

    std::unordered_map<TilePosition, FaceType> result;
    for (const DealtFace& dealt : faces) result[dealt.position] = dealt.face;
    return result;
}

// A shuffle has taken the faces off all pairs, to deal them again. Only tiles without a partner still have theirs. They keep it, so
// they take no part in the deal.
void FaceDeal::RemoveTilesThatKeepFace() {
    for (const auto& tile : ToList(board.GetTiles<FaceTileModel>())) {
        const bool keepsFace = tile->IsFixedFace();
        if (keepsFace) board.ClearTile(tile);
    }
}

// Finds out whether the player would be stuck at this point, because only one tile is free. The game still uses such a board, but
// knows that it isn't solvable.
void FaceDeal::CheckIfStillSolvable() {
    const bool mustBeSolvable = options.createSolvableConfiguration && !options.IsShuffle();   // shuffles only check for free pairs
    if (mustBeSolvable && std::ranges::distance(board.GetPlayableTiles()) == 1) isSolvableSoFar = false;
}

// The game plays a new board once, to find faces with which the player can clear it. This removes all tiles that leave the board
// without a partner, such as teddies. Removing a tile can free others, so it goes on until nothing changes.
//
// Keep the order and the conditions, even if they look odd. Each level has a list of seeds, whose boards have a certain difficulty.
// With other conditions, the same seeds would produce different boards.
void FaceDeal::RemoveTilesWithoutPartner() {
    bool mustRepeat = true;
    while (mustRepeat) {
        mustRepeat = RemoveAll(FindFreeSpecials, /*countsAsRemovable=*/true) > 0;
        mustRepeat |= RemoveAll(FindFreeTeddies, /*countsAsRemovable=*/false) > 0;
        mustRepeat |= RemoveAll(FindLuggageWithTrunk, /*countsAsRemovable=*/false) > 1;   // only if this has freed more luggage
        if (!options.IsShuffle()) mustRepeat |= RemoveAll(FindTilesOfGroupsWithoutFace, /*countsAsRemovable=*/true) > 0;
        mustRepeat |= RemoveAll(FindTrunksWithoutLuggage, /*countsAsRemovable=*/false) > 1;   // only if this has freed more trunks
    }
}

// Removes the tiles that find() returns. This can free other tiles, so it calls find() again until there are no more. Returns how
// often it has removed some: more than once means that the first tiles have freed others.
//
// With `countsAsRemovable`, the tiles count for `removableTiles`, the number of tiles that the player can certainly remove.
int FaceDeal::RemoveAll(TileList (*find)(const GameModel&), bool countsAsRemovable) {
    int passes = 0;
    for (TileList tiles = find(board); !tiles.empty(); tiles = find(board)) {
        if (countsAsRemovable && isSolvableSoFar) removableTiles += static_cast<int>(tiles.size());
        for (const auto& tile : tiles) board.ClearTile(tile);
        ++passes;
    }
    return passes;
}

// The game plays a new board once, to find faces with which the player can clear it. Chooses two random tiles for the next move. If
// possible, both are free, so that the player can make the same move.
FaceDeal::Move FaceDeal::ChooseMove() {
    // Some boards don't have to be solvable. But even there, the player must be able to remove `minRemovableTiles` tiles.
    const bool needsFreePair = options.createSolvableConfiguration || removableTiles < options.minRemovableTiles;
    if (needsFreePair && isSolvableSoFar) {
        if (const auto freePair = FindFreePair()) return *freePair;
    }
    // Takes any two tiles, even if they are blocked, because all tiles need a face.
    const MatchableTileRef tile1 = ChooseTile(ToList(board.GetTiles<MatchableTileModel>()), /*caseInErrorText=*/2);
    const auto partners = ToList(board.GetFaceLookupTable().MatchingTiles(*tile1));   // tiles without a face match each other
    if (partners.empty()) throw std::runtime_error("Sampling error. No matchable tile found!");
    return {tile1, GenericEnumerableExtensions::Random(partners, random)};
}

// Looks for two random tiles that the player could remove now. Returns nothing if many attempts fail.
std::optional<FaceDeal::Move> FaceDeal::FindFreePair() {
    const auto freeTiles = ToList(board.GetFreeTiles<MatchableTileModel>());
    for (int attempt = 1; attempt <= maxFreePairAttempts; ++attempt) {
        // After so many attempts, the board counts as unsolvable, even if the last one succeeds. Keep it like this: otherwise, the
        // seeds that are stored in the levels would produce different boards.
        if (attempt == maxFreePairAttempts) isSolvableSoFar = false;
        const MatchableTileRef tile1 = ChooseTile(freeTiles, /*caseInErrorText=*/1);
        const auto partners = ToList(board.GetFaceLookupTable().PlayableMatchingTiles(*tile1));
        if (!partners.empty()) return Move{tile1, GenericEnumerableExtensions::Random(partners, random)};
    }
    return {};
}

// Returns a random tile. If there is none, throws an error, whose text contains `caseInErrorText`.
MatchableTileRef FaceDeal::ChooseTile(const FaceLookup::Tiles& tiles, int caseInErrorText) {
    if (tiles.empty()) {
        throw std::runtime_error(
            fmt::format("Level: {} optionsForTile1.Any() - Case{} - PlayableTiles.Count: {} AvailableTiles.Count: {}",
                        levelData.name, caseInErrorText, std::ranges::distance(board.GetPlayableTiles()),
                        board.GetAvailableTiles().size()));
    }
    return GenericEnumerableExtensions::Random(tiles, random);
}

// The game plays a new board once, before most of its tiles have faces. Makes the next move: removes two tiles, and gives them
// matching faces, so that the player can make the same move later. That doesn't work for all moves, because ChooseMove() can also
// return blocked tiles.
void FaceDeal::RemovePair() {
    const auto [tile1, tile2] = ChooseMove();
    board.MatchTiles(tile1, tile2, /*isDarting=*/false);   // only true if the player has thrown a dart
    if (isSolvableSoFar) removableTiles += 2;

    const bool hasFace = tile1->GetTile() != FaceType::Random;   // a golden tile, or one whose face is fixed by the layout
    if (hasFace) return;
    const TileTypeTuple pair = GenericEnumerableExtensions::TakeRandom(pairs, random);
    faces.push_back({tile1->GetBounds().position, pair.item1});
    faces.push_back({tile2->GetBounds().position, pair.item2});
}

// Returns all dealt faces in groups. All faces of a group match each other.
std::vector<FaceDeal::Group> FaceDeal::GroupMatchingFaces() {
    std::vector<Group> groups;
    for (DealtFace& dealt : faces) {
        const auto matches = [&](const Group& group) { return FaceTypeExtensions::Equals(group.front()->face, dealt.face); };
        const auto group = std::ranges::find_if(groups, matches);
        if (group != groups.end()) {
            group->push_back(&dealt);
        } else {
            groups.push_back({&dealt});
        }
    }
    return groups;
}

// Makes a level look different each time, although the player can clear it with the same moves: for example, all tiles with one dot
// get the face of the green dragon, and the other way round. This is only possible if the board has equally many of both.
void FaceDeal::VaryFaces() {
    std::vector<Group> groups = GroupMatchingFaces();
    const auto take = [&](std::size_t index) {
        Group group = std::move(groups[index]);
        groups.erase(groups.begin() + static_cast<std::ptrdiff_t>(index));
        return group;
    };
    while (!groups.empty()) {
        const Group chosen = take(Engine::Random::Range(0, static_cast<int>(groups.size())));
        std::vector<std::size_t> equallyLarge;
        for (std::size_t i = 0; i < groups.size(); ++i) {
            if (groups[i].size() == chosen.size()) equallyLarge.push_back(i);
        }
        if (equallyLarge.empty()) continue;   // no other group can swap its faces with this one
        const Group other = take(equallyLarge[Engine::Random::Range(0, static_cast<int>(equallyLarge.size()))]);
        for (std::size_t i = 0; i < chosen.size(); ++i) std::swap(chosen[i]->face, other[i]->face);
    }
}

}  // namespace Corvex::Zuzivaz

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

}  // namespace

FaceDeal::FaceDeal(GameModel& board, const LevelData& levelData, const BoardOptions& options,
                   std::vector<TileTypeTuple> pairs, Helper::Random& random)
    : board(board), levelData(levelData), options(options), pairs(std::move(pairs)), random(random) {}

// Chooses the faces of all tiles so that the player can clear the board. For this, plays the board to the end, and gives a pair of
// matching faces to the two tiles of each move. Returns the face for each position.
std::unordered_map<TilePosition, FaceType> FaceDeal::Play() {
    if (options.IsShuffle()) {   // in a shuffle, a tile without a partner keeps its old face
        for (const auto& tile : ToList(board.GetTiles<FaceTileModel>())) {
            const bool hasNoPartner = tile->IsFixedFace();
            if (hasNoPartner) board.ClearTile(tile);
        }
    }
    while (true) {
        RemoveTilesWithoutPartner();   // for example teddies, which leave the board by themselves
        const bool areOnlyObstaclesLeft = std::ranges::empty(board.GetInteractableTiles());
        if (areOnlyObstaclesLeft) break;
        // If only one tile is free, the player would be stuck. The deal goes on anyway, because all tiles need a face: RemovePair()
        // then also removes blocked tiles. In shuffles, it finds out by itself that the board isn't solvable.
        const bool isPlayerStuck = std::ranges::distance(board.GetPlayableTiles()) == 1;
        const bool mustCheck = options.createSolvableConfiguration && !options.IsShuffle();
        if (mustCheck && isPlayerStuck) isSolvableSoFar = false;
        RemovePair();
    }
    // Obstacles need no face. The caller places all tiles again.
    for (const auto& obstacle : ToList(board.GetAvailableTiles())) board.ClearTile(obstacle);

    const IBoardHost* host = IBoardHost::Get();
    // The tutorial about flowers and seasons shows a pair of them at the start. So in its level, all positions come from the seed.
    const bool hasFlowerTutorial = host && host->HasTutorial(BoardTutorial::Intermatchables, levelData.worldLevelIndex);
    // Swaps faces at random, so that a board looks different each time. While tools measure how difficult it is (sampling), it must
    // stay the same.
    if (!Sampling::Sampler::IsSampling() && !hasFlowerTutorial) SwapEqualGroups();

    std::unordered_map<TilePosition, FaceType> result;
    for (const DealtFace& dealt : faces) result[dealt.position] = dealt.face;
    return result;
}

// Removes all tiles that leave the board without a partner, for example teddies. This can free further tiles, so it goes on until
// nothing changes. Keep the order and the conditions exactly as they are: otherwise the seeds that are stored in the levels would
// produce different boards.
void FaceDeal::RemoveTilesWithoutPartner() {
    // Removes tiles until find() returns no more. Returns how often it has returned some.
    const auto removeAll = [this](auto find) {
        int passes = 0;
        for (auto tiles = find(); !tiles.empty(); tiles = find()) {
            for (const auto& tile : tiles) board.ClearTile(tile);
            ++passes;
        }
        return passes;
    };
    // Also counts the tiles for `removableTiles`, which is how many tiles the player can certainly remove.
    const auto removeAndCountAll = [&](auto find) {
        return removeAll([&] {
            auto tiles = find();
            if (isSolvableSoFar) removableTiles += static_cast<int>(tiles.size());
            return tiles;
        });
    };
    const auto findSpecials = [this] { return ToList(board.GetFreeTiles<SpecialTileModel>()); };
    const auto findTeddies = [this] { return ToList(board.GetFreeTiles<TeddyTileModel>()); };
    const auto findLuggage = [this] {
        auto luggage = ToList(board.GetFreeTiles<LuggageTileModel>());
        std::erase_if(luggage, [this](const auto& tile) { return !board.HasTrunkFor(*tile); });
        return luggage;
    };
    // In some layouts, several tiles must have the same face. If the level has no face left for such a group, its tiles get none.
    const auto findGroupsWithoutFace = [this] {
        if (options.IsShuffle()) return std::vector<std::shared_ptr<FaceTileModel>>();
        auto tiles = ToList(board.GetFreeTiles<FaceTileModel>());
        std::erase_if(tiles, [](const auto& tile) {
            const bool isInGroupWithoutFace = tile->GetAnchorIndex() > 0;   // it is 0 for groups that have got a face
            return !isInGroupWithoutFace;
        });
        return tiles;
    };
    const auto findTrunksWithoutLuggage = [this] {
        auto trunks = ToList(board.GetUncoveredTrunks());
        std::erase_if(trunks, [this](const auto& trunk) { return board.HasLuggageFor(*trunk); });
        return trunks;
    };

    bool mustRepeat = true;
    while (mustRepeat) {   // luggage and trunks only count as a change if removing some has freed others
        mustRepeat = removeAndCountAll(findSpecials) > 0;
        mustRepeat |= removeAll(findTeddies) > 0;
        mustRepeat |= removeAll(findLuggage) > 1;
        mustRepeat |= removeAndCountAll(findGroupsWithoutFace) > 0;
        mustRepeat |= removeAll(findTrunksWithoutLuggage) > 1;
    }
}

// Chooses two random tiles that the next move removes. If possible, they are free, so that the player can make the same move later.
FaceDeal::Move FaceDeal::ChooseMove() {
    // Some boards don't have to be solvable. But even there, the player must be able to remove `minRemovableTiles` tiles.
    const bool mustBeFree = isSolvableSoFar && (options.createSolvableConfiguration || removableTiles < options.minRemovableTiles);
    if (mustBeFree) {
        if (const auto freePair = FindFreePair()) return *freePair;
    }
    const MatchableTileRef tile1 = ChooseTile(ToList(board.GetTiles<MatchableTileModel>()), /*caseInErrorText=*/2);
    const auto partners = ToList(board.GetFaceLookupTable().MatchingTiles(*tile1));
    if (partners.empty()) throw std::runtime_error("Sampling error. No matchable tile found!");
    return {tile1, GenericEnumerableExtensions::Random(partners, random)};
}

// Tries to find two random tiles that the player could remove now. If many attempts fail, the board counts as unsolvable.
std::optional<FaceDeal::Move> FaceDeal::FindFreePair() {
    const auto freeTiles = ToList(board.GetFreeTiles<MatchableTileModel>());
    for (int attempt = 1; attempt <= maxFreePairAttempts; ++attempt) {
        // Also if the last attempt succeeds. Keep it like this, because the seeds that are stored in the levels depend on it.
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

// Removes two random tiles from the board, and only then gives them a pair of matching faces. If both tiles were free, the player
// can later make the same move.
void FaceDeal::RemovePair() {
    const auto [tile1, tile2] = ChooseMove();
    board.MatchTiles(tile1, tile2, /*isDarting=*/false);
    if (isSolvableSoFar) removableTiles += 2;

    const bool hasFace = tile1->GetTile() != FaceType::Random;   // a golden tile, or one whose face is fixed by the layout
    if (hasFace) return;
    const TileTypeTuple pair = GenericEnumerableExtensions::TakeRandom(pairs, random);
    faces.push_back({tile1->GetBounds().position, pair.item1});
    faces.push_back({tile2->GetBounds().position, pair.item2});
}

// Randomly swaps the faces of groups that have the same size, so that the board looks different each time. The same moves
// still clear the board. The seed has no influence on this.
void FaceDeal::SwapEqualGroups() {
    using Group = std::vector<DealtFace*>;
    std::vector<std::pair<int, Group>> groups;   // by lookup number, which is the same for faces that match
    for (DealtFace& dealt : faces) {
        const int number = FaceTypeExtensions::GetLookUpNumber(dealt.face);
        auto group = std::ranges::find(groups, number, &std::pair<int, Group>::first);
        if (group == groups.end()) group = groups.insert(groups.end(), {number, {}});
        group->second.push_back(&dealt);
    }

    const auto take = [&](std::size_t index) {
        Group group = std::move(groups[index].second);
        groups.erase(groups.begin() + static_cast<std::ptrdiff_t>(index));
        return group;
    };
    while (!groups.empty()) {
        const Group chosen = take(Engine::Random::Range(0, static_cast<int>(groups.size())));
        std::vector<std::size_t> equallyLarge;
        for (std::size_t i = 0; i < groups.size(); ++i) {
            if (groups[i].second.size() == chosen.size()) equallyLarge.push_back(i);
        }
        if (equallyLarge.empty()) continue;
        const Group other = take(equallyLarge[Engine::Random::Range(0, static_cast<int>(equallyLarge.size()))]);
        for (std::size_t i = 0; i < chosen.size(); ++i) std::swap(chosen[i]->face, other[i]->face);
    }
}

}  // namespace Corvex::Zuzivaz

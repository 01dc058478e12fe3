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

constexpr int maxFreePairAttempts = 100;

}  // namespace

FaceDeal::FaceDeal(GameModel& board, const LevelData& levelData, const BoardOptions& options,
                   std::vector<TileTypeTuple> pairs, Helper::Random& random)
    : board(board), levelData(levelData), options(options), pairs(std::move(pairs)), random(random) {}

// Plays the board to the end, as if its tiles had no faces yet, and deals a pair of faces in each move. Returns the face for each
// position.
std::unordered_map<TilePosition, FaceType> FaceDeal::Play() {
    if (options.IsShuffle()) {   // in a shuffle, tiles with a fixed face have no partner
        for (const auto& tile : ToList(board.GetTiles<FaceTileModel>())) {
            if (tile->IsFixedFace()) board.ClearTile(tile);
        }
    }
    while (true) {
        RemoveUnpairedTiles();
        if (std::ranges::empty(board.GetInteractableTiles())) break;
        const bool isStuck = std::ranges::distance(board.GetPlayableTiles()) == 1;   // a single tile has no partner
        // In a shuffle, RemovePair() finds this out by itself.
        if (isStuck && options.createSolvableConfiguration && !options.IsShuffle()) isSolvable = false;
        RemovePair();
    }
    for (const auto& block : ToList(board.GetAvailableTiles())) board.ClearTile(block);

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

// Removes all tiles that don't need a partner to leave the board, for example teddies. Don't change the conditions `< 1` and
// `< 2`. Otherwise the seeds that are stored in the levels would produce different boards.
void FaceDeal::RemoveUnpairedTiles() {
    // Removes tiles until `find` returns no more, and returns how often it did return some.
    const auto remove = [this](auto find, bool countsAsRemovable) {
        int passes = 0;
        for (auto tiles = find(); !tiles.empty(); tiles = find()) {
            for (const auto& tile : tiles) board.ClearTile(tile);
            if (countsAsRemovable && isSolvable) removableTiles += static_cast<int>(tiles.size());
            ++passes;
        }
        return passes;
    };
    const auto findSpecials = [this] { return ToList(board.GetFreeTiles<SpecialTileModel>()); };
    const auto findTeddies = [this] { return ToList(board.GetFreeTiles<TeddyTileModel>()); };
    const auto findLuggage = [this] {
        auto luggage = ToList(board.GetFreeTiles<LuggageTileModel>());
        std::erase_if(luggage, [this](const auto& tile) { return !board.HasTrunkFor(*tile); });
        return luggage;
    };
    // Tiles with the same anchor index should get the same face. PlaceGroupsWithSameFace() has replaced most of them by tiles with
    // this face, and without an index. It only leaves groups out if the level has no more faces. So these tiles get none here,
    // either.
    const auto findGroupsWithoutFace = [this] {
        auto faces = ToList(board.GetFreeTiles<FaceTileModel>());
        std::erase_if(faces, [this](const auto& tile) { return options.IsShuffle() || tile->GetAnchorIndex() < 1; });
        return faces;
    };
    const auto findTrunks = [this] {
        auto trunks = ToList(board.GetUncoveredTrunks());
        std::erase_if(trunks, [this](const auto& trunk) { return board.HasLuggageFor(*trunk); });
        return trunks;
    };

    for (bool isDone = false; !isDone;) {
        isDone = remove(findSpecials, /*countsAsRemovable=*/true) < 1;
        isDone &= remove(findTeddies, false) < 1;
        isDone &= remove(findLuggage, false) < 2;
        isDone &= remove(findGroupsWithoutFace, true) < 1;
        isDone &= remove(findTrunks, false) < 2;
    }
}

// Makes a random move, and gives the two tiles a pair of faces that match. As long as the board is solvable, both tiles must be
// free. After too many attempts without a free pair, the board counts as unsolvable, and blocked tiles can be matched.
void FaceDeal::RemovePair() {
    MatchableTileRef tile, partner;
    for (int attempt = 1; !partner; ++attempt) {
        // Even a board that needn't be solvable must let the player remove `minRemovableTiles` tiles.
        const bool mustBeFree =
            isSolvable && (options.createSolvableConfiguration || removableTiles < options.minRemovableTiles);
        const auto candidates = mustBeFree ? ToList(board.GetFreeTiles<MatchableTileModel>())
                                           : ToList(board.GetTiles<MatchableTileModel>());
        if (candidates.empty()) {
            throw std::runtime_error(fmt::format(
                "Level: {} optionsForTile1.Any() - Case{} - PlayableTiles.Count: {} AvailableTiles.Count: {}",
                levelData.name, mustBeFree ? 1 : 2, std::ranges::distance(board.GetPlayableTiles()),
                board.GetAvailableTiles().size()));
        }
        tile = GenericEnumerableExtensions::Random(candidates, random);

        const FaceLookup& lookup = board.GetFaceLookupTable();
        const auto partners =
            mustBeFree ? ToList(lookup.PlayableMatchingTiles(*tile)) : ToList(lookup.MatchingTiles(*tile));
        if (!partners.empty()) {
            partner = GenericEnumerableExtensions::Random(partners, random);
        } else if (!mustBeFree) {
            throw std::runtime_error("Sampling error. No matchable tile found!");
        }
        // This is also done if the last attempt has found a free pair. Don't change that, because the stored seeds depend on it.
        if (attempt > maxFreePairAttempts) isSolvable = false;
    }

    board.MatchTiles(tile, partner, /*isDarting=*/false);
    if (isSolvable) removableTiles += 2;

    if (tile->GetTile() != FaceType::Random) return;   // golden tiles and tiles with a fixed face need no new face
    const TileTypeTuple pair = GenericEnumerableExtensions::TakeRandom(pairs, random);
    faces.push_back({tile->GetBounds().position, pair.item1});
    faces.push_back({partner->GetBounds().position, pair.item2});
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

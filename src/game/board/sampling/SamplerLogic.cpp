#include "game/board/sampling/SamplerLogic.h"

#include <algorithm>
#include <set>
#include <utility>

#include "engine/core/Random.h"
#include "game/board/model/ToList.h"
#include "game/foundation/extensions/GenericEnumerableExtensions.h"

namespace Corvex::Zuzivaz::Sampling {
namespace {

using Extension::GenericEnumerableExtensions;

// To measure how difficult levels are, tools play them automatically. Returns the matches from which such a player chooses.
//
// If three or more free tiles match each other, only the matches with the first of them are included. Don't add the others: these
// players would make different moves, and so the tools would get different results for levels that haven't changed.
std::vector<TileDataTuple> GetMatchableTiles(const GameModel& model) {
    std::vector<TileDataTuple> matches;
    std::set<int> facesSeen;
    for (const auto& tile : model.GetFreeTiles<MatchableTileModel>()) {
        const bool isFirstWithFace = facesSeen.insert(tile->GetLookupNumber()).second;   // tiles that match have the same number
        if (!isFirstWithFace) continue;
        for (const auto& partner : model.GetFaceLookupTable().PlayableMatchingTiles(*tile)) matches.push_back({tile, partner});
    }
    return matches;
}

float GetDistance(const TileDataTuple& pair) {
    return pair.item1->GetBounds().position.Distance(pair.item2->GetBounds().position);
}

int GetHeight(const TileDataTuple& pair) {
    return std::max(pair.item1->GetBounds().position.z, pair.item2->GetBounds().position.z);
}

// Returns the pair with the largest measure, or nothing if all measures are 0. If several pairs are equal,
// returns the first one.
template <class Measure>
std::optional<TileDataTuple> FindLargest(const std::vector<TileDataTuple>& pairs, Measure measure) {
    const auto largest = std::ranges::max_element(pairs, {}, measure);
    if (largest == pairs.end() || measure(*largest) <= 0) return {};
    return *largest;
}

}  // namespace

// Returns a random pair of free tiles that match. At least one of the two is among the given tiles. Returns nothing if there is no
// such pair.
std::optional<TileDataTuple> SamplerLogic::ChooseRandomPair(std::vector<MatchableTileRef> tiles, const GameModel& model) {
    while (!tiles.empty()) {
        const auto tile = GenericEnumerableExtensions::TakeRandom(tiles);
        const auto partners = ToList(model.GetFaceLookupTable().PlayableMatchingTiles(*tile));
        if (!partners.empty()) return TileDataTuple{tile, GenericEnumerableExtensions::Random(partners)};
    }
    return {};
}

SelectResult SamplerLogic::TakeOrGiveUp(std::optional<TileDataTuple> pair) {
    if (!pair) throw NoMoveError();
    return {.pairToTake = std::move(pair)};
}

// Chooses a random special tile or a random pair. Uses special tiles in half of all moves, and if no pair is left.
SelectResult DumbSamplerLogic::Pick(const GameModel& model) {
    const auto specials = ToList(model.GetFreeTiles<SpecialTileModel>());
    const auto takeSpecial = [&] { return SelectResult{GenericEnumerableExtensions::Random(specials)}; };
    const bool prefersSpecial = Engine::Random::Value() <= 0.5f;
    if (prefersSpecial && !specials.empty()) return takeSpecial();

    auto pair = ChooseRandomPair(ToList(model.GetFreeTiles<MatchableTileModel>()), model);
    return !pair && !specials.empty() ? takeSpecial() : TakeOrGiveUp(std::move(pair));
}

SelectResult NotSoDumbSamplerLogic::Select(const GameModel& model) const {
    auto pair = ChoosePair(model);
    if (!pair) pair = ChooseRandomPair(ToList(model.GetFreeTiles<MatchableTileModel>()), model);
    return TakeOrGiveUp(std::move(pair));
}

// Chooses the next match of an automatic player, with which tools measure how difficult a level is. Like a good player, it prefers
// tiles that may block others. Returns nothing if there is no such match.
std::optional<TileDataTuple> NotSoDumbSamplerLogic::ChoosePair(const GameModel& model) const {
    using enum NeighbourFlags;
    auto blockingTiles = ToList(model.GetFreeTiles<MatchableTileModel>());
    std::erase_if(blockingTiles, [](const auto& tile) { return !tile->HasNeighbour(Left | Right | LowerLayer); });
    return ChooseRandomPair(std::move(blockingTiles), model);   // one of these tiles, and any free tile that matches it
}

// Chooses the next match of an automatic player, with which tools measure how difficult a level is. This player takes the two tiles
// that are furthest from each other.
std::optional<TileDataTuple> NotSoDumbSamplerLogicProximity::ChoosePair(const GameModel& model) const {
    return FindLargest(GetMatchableTiles(model), GetDistance);
}

// Chooses the next match of an automatic player, with which tools measure how difficult a level is. This player takes the tiles
// that lie highest.
std::optional<TileDataTuple> NotSoDumbSamplerLogicHeight::ChoosePair(const GameModel& model) const {
    return FindLargest(GetMatchableTiles(model), GetHeight);
}

// Chooses a random pair from the highest layer on which a pair has a tile.
std::optional<TileDataTuple> NotSoDumbSamplerLogicVariant01::ChoosePair(const GameModel& model) const {
    auto pairs = GetMatchableTiles(model);
    if (pairs.empty()) return {};
    const int highest = GetHeight(*std::ranges::max_element(pairs, {}, GetHeight));
    std::erase_if(pairs, [&](const auto& pair) { return GetHeight(pair) != highest; });
    return GenericEnumerableExtensions::Random(pairs);
}

}  // namespace Corvex::Zuzivaz::Sampling

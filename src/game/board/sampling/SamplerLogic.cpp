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

// Returns the matches from which a simulated player chooses. If more than two free tiles have the same face, these are only the
// pairs with the first of them. Don't add the others: simulated players would choose differently, and levels would get another
// difficulty.
std::vector<TileDataTuple> GetMatchableTiles(const GameModel& model) {
    std::vector<TileDataTuple> pairs;
    std::set<int> facesSeen;
    for (const auto& tile : model.GetFreeTiles<MatchableTileModel>()) {
        const bool isFirstWithFace = facesSeen.insert(tile->GetLookupNumber()).second;   // tiles that match have the same number
        if (!isFirstWithFace) continue;
        for (const auto& partner : model.GetFaceLookupTable().PlayableMatchingTiles(*tile)) pairs.push_back({tile, partner});
    }
    return pairs;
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

SelectResult SamplerLogic::Require(std::optional<TileDataTuple> pair) {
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
    return !pair && !specials.empty() ? takeSpecial() : Require(std::move(pair));
}

SelectResult NotSoDumbSamplerLogic::Select(const GameModel& model) const {
    auto pair = ChoosePair(model);
    if (!pair) pair = ChooseRandomPair(ToList(model.GetFreeTiles<MatchableTileModel>()), model);
    return Require(std::move(pair));
}

// Chooses a pair with a tile that has a neighbour at a side or below, because that neighbour may become free. If there is no such
// pair, Select() takes any other.
std::optional<TileDataTuple> NotSoDumbSamplerLogic::ChoosePair(const GameModel& model) const {
    using enum NeighbourFlags;
    auto tilesWithNeighbour = ToList(model.GetFreeTiles<MatchableTileModel>());
    std::erase_if(tilesWithNeighbour, [](const auto& tile) { return !tile->HasNeighbour(Left | Right | LowerLayer); });
    return ChooseRandomPair(std::move(tilesWithNeighbour), model);   // their partner can be any free tile
}

std::optional<TileDataTuple> NotSoDumbSamplerLogicProximity::ChoosePair(const GameModel& model) const {
    return FindLargest(GetMatchableTiles(model), GetDistance);
}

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

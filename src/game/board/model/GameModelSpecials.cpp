#include <algorithm>
#include <map>
#include <stdexcept>
#include <utility>

#include "game/board/model/GameModel.h"
#include "game/board/model/IBoardHost.h"
#include "game/board/model/ToList.h"
#include "game/board/sampling/Sampler.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/config/liveops/CorvexEvent.h"
#include "game/foundation/extensions/GenericEnumerableExtensions.h"
#include "game/foundation/logging/Assert.h"

// The part of GameModel for special tiles and power-ups.
namespace Corvex::Zuzivaz {
namespace {

using Assertions::Assert;
using Extension::GenericEnumerableExtensions;
using Sampling::Sampler;
using Tiles = FaceLookup::Tiles;
using Pair = std::pair<MatchableTileRef, MatchableTileRef>;

template <class T>
bool IsAmong(const T& value, const std::vector<T>& list) {
    return std::ranges::find(list, value) != list.end();
}

std::optional<Pair> FindPair(const Tiles& firstGroup, const Tiles& secondGroup) {
    for (const auto& first : firstGroup) {
        for (const auto& second : secondGroup) {
            if (first->Matches(*second)) return Pair(first, second);
        }
    }
    return {};
}

bool HasPair(const Tiles& tiles) { return FindPair(tiles, tiles).has_value(); }

// Puts tiles into the order in which a bomb or a storm tries to remove them: ordinary tiles first, then golden ones, and tiles in
// envelopes last. Within each of these kinds, the order is random.
void ShuffleForBooster(Tiles& tiles) {
    GenericEnumerableExtensions::Shuffle(tiles);
    std::ranges::sort(tiles, {}, [](const MatchableTileRef& tile) {
        const int envelopeRank = tile->IsInEnvelope() ? 2 : 0;
        const int goldRank = tile->Is<GoldenTileModel>() ? 1 : 0;
        return envelopeRank + goldRank;
    });
}

// The bomb and the storm are boosters that remove pairs of matching tiles from the board. Chooses their next pair. Tiles at the top
// come first, then tiles at the bottom, and then all others.
//
// The storm has marked its tiles before, so isPreferred() returns false for all other tiles, which are only taken if necessary. For
// a bomb, it always returns true.
template <class Test>
std::optional<Pair> FindPairForBooster(const Tiles& tiles, Test isPreferred) {
    Tiles top, bottom, others;
    for (const MatchableTileRef& tile : tiles) {
        const bool isAtTop = isPreferred(*tile) && !tile->IsCovered();       // no other tile lies on this one
        const bool isAtBottom = isPreferred(*tile) && !tile->IsCovering();   // this one lies on no other tile
        if (isAtTop) top.push_back(tile);
        if (isAtBottom) bottom.push_back(tile);   // a tile without others above and below it is in both groups
        if (!isAtTop && !isAtBottom) others.push_back(tile);
    }
    ShuffleForBooster(top);
    ShuffleForBooster(bottom);
    ShuffleForBooster(others);

    if (auto pair = FindPair(top, top)) return pair;
    if (auto pair = FindPair(top, bottom)) return pair;
    if (auto pair = FindPair(top, others)) return pair;
    if (auto pair = FindPair(bottom, bottom)) return pair;
    if (auto pair = FindPair(bottom, others)) return pair;
    return FindPair(others, others);
}

// For bombs, which prefer no certain tiles.
std::optional<Pair> FindPairForBooster(const Tiles& tiles) {
    return FindPairForBooster(tiles, [](const TileModel&) { return true; });
}

// Returns how many pairs of tiles a bomb removes. There are two kinds of bombs: tiles on the board, and a power-up that the player
// can use at any time.
int GetBombPairs(bool isBombTile) {
    const IBoardHost* host = IBoardHost::Get();   // null if a tool runs instead of the game
    // While tools measure how difficult a board is ("sampling"), the result must not depend on the configuration.
    if (Sampler::IsSampling() || !host) return SpecialTileModel::BombAmount;

    const bool areBombsStronger = host->IsSuperBoosterActiveForBombs();   // for a while, in an event
    const SuperBooster* strongerBombs = areBombsStronger ? host->GetSuperBooster() : nullptr;
    if (strongerBombs) return isBombTile ? strongerBombs->superSpecialTile : strongerBombs->superILB;   // ILB: the power-up

    const GameConfigurationWrapper& configuration = host->GetConfiguration();
    if (!isBombTile) return configuration.consumablesConfiguration.powerUpBomb.blastedPairs;
    const PlbSegmentation* strengthForThisPlayer = configuration.GetPLBSegmented();   // null for most players
    return strengthForThisPlayer ? strengthForThisPlayer->numberofPairsMatched
                                 : configuration.consumablesConfiguration.boostBombs.blastedPairs;
}

std::size_t CountStormAffected(const Tiles& tiles) {
    return std::ranges::count_if(tiles, [](const auto& tile) { return tile->stormAffected; });
}

// Returns the tiles that must stay on the board to keep a teddy or a piece of luggage there: the given tile itself, and those that
// block it. Blocking tiles that need no match, such as another teddy, could leave by themselves. So the tiles that block them must
// stay, too.
TileModel::Neighbours FindBlockingTiles(TileModel& tile) {
    TileModel::Neighbours found = {tile};
    for (std::size_t i = 0; i < found.size(); ++i) {
        const bool needsMatch = found[i]->Is<MatchableTileModel>();
        if (needsMatch) continue;
        for (const auto& blockingTile : found[i]->GetNeighborsBlockingThisTile()) {
            if (!IsAmong(blockingTile, found)) found.push_back(blockingTile);
        }
    }
    return found;
}

// The storm is a booster that removes many tiles when a level starts. Returns the tiles that it must not remove: those that block
// one of the teddies or pieces of luggage. If all of them became free and left the board, the player could win without a move.
TileModel::Neighbours FindTilesToSpare(const TileList& tiles) {
    for (const TileRef& tile : tiles) {
        const bool isTeddyOrLuggage = tile->Is<TeddyTileModel>() || tile->Is<LuggageTileModel>();
        if (isTeddyOrLuggage && tile->IsBlocked()) return FindBlockingTiles(*tile);
    }
    return {};
}

}  // namespace

// Applies the effect of a special tile or a power-up. After special tiles, SelectTileAt() checks whether the game is over. After
// power-ups, this function does.
SpecialResult GameModel::ExecuteSpecial(SpecialType specialType, bool isSpecialTile) {
    Assert::IsTrue(specialType != SpecialType::None, "type != SpecialType.None");
    Assert::IsTrue(specialType != SpecialType::Shuffle, "Shuffle must be called via ExecuteShuffle!");
    Assert::IsTrue(specialType != SpecialType::Undo, "Undo must be called via ExecuteUndo!");
    DeselectTile();

    SpecialResult result;
    switch (specialType) {
        case SpecialType::Bomb: result = ExecuteBomb(isSpecialTile); break;
        case SpecialType::Hint: result = ExecuteHint(); break;
        case SpecialType::Time: result = ExecuteTime(); break;
        case SpecialType::Combo: result = ExecuteCombo(); break;
        case SpecialType::Storm: result = ExecuteStorm(); break;
        default: throw std::runtime_error("Not yet implemented!");
    }
    if (!isSpecialTile) CheckGameState();
    return result;
}

// Returns all tiles that need a partner, even if they are blocked. Leaves out those whose partner was removed by a dart: they leave
// the board by themselves.
FaceLookup::Tiles GameModel::GetMatchableTiles() const {
    return ToList(
        SelectTiles<MatchableTileModel>(availableTiles, [](const TileModel& tile) { return !tile.hasLostPartner; }));
}

// A bomb removes some pairs of matching tiles, even if these are blocked. `isBombTile` is true if the player has tapped a bomb on
// the board, and false if they have used the power-up in the bar below it.
BombSpecialResult GameModel::ExecuteBomb(bool isBombTile) {
    BombSpecialResult result;
    const int pairsToRemove = GetBombPairs(isBombTile);
    for (int i = 0; i < pairsToRemove; ++i) {
        const auto pair = FindPairForBooster(GetMatchableTiles());
        if (!pair) break;   // too few tiles are left
        result.matchResults.push_back(MatchTiles(pair->first, pair->second, /*isDarting=*/false));
    }
    return result;
}

// The storm is a booster that removes many pairs of tiles when a level starts. They were marked when the board was built.
StormSpecialResult GameModel::ExecuteStorm() {
    // They keep a teddy or a piece of luggage on the board. Without them, the player could win before the first move.
    const auto tilesToSpare = FindTilesToSpare(availableTiles);
    const auto pairsToRemove = CountStormAffected(GetMatchableTiles()) / 2;
    const auto isMarked = [](const TileModel& tile) { return tile.stormAffected; };
    StormSpecialResult result;
    for (std::size_t i = 0; i < pairsToRemove; ++i) {
        Tiles tiles = GetMatchableTiles();
        std::erase_if(tiles, [&](const auto& tile) { return IsAmong(Engine::Handle<TileModel>(*tile), tilesToSpare); });
        const auto pair = FindPairForBooster(tiles, isMarked);   // prefers marked tiles, but takes others if these are spared
        if (!pair) break;
        result.matchResults.push_back(MatchTiles(pair->first, pair->second, /*isDarting=*/false));
    }
    return result;
}

// The storm is a booster that removes a certain share of all pairs when a level starts. Marks these tiles when the board is built.
void GameModel::MarkStormBoostAffectedTiles() {
    const SuperBooster* booster = IBoardHost::Get()->GetSuperBooster();
    if (!booster) return;

    const float pairCount = static_cast<float>(GetMatchableTiles().size()) * 0.5f;
    const float stormShare = booster->stormClearPercentage * pairCount;
    // If fewer than `minPairsLeft` pairs would be left for the player, the storm takes that many pairs less. So it leaves more than
    // it must: if its share is 65 of 72 pairs, and 10 must be left, it takes 55.
    const float minPairsLeft = static_cast<float>(booster->stormPreserveMatches);
    const bool leavesTooFew = pairCount - stormShare < minPairsLeft;
    const float pairsToMark = leavesTooFew ? stormShare - minPairsLeft : stormShare;
    for (int marked = 0; static_cast<float>(marked) < pairsToMark; ++marked) {
        Tiles tiles = GetMatchableTiles();
        std::erase_if(tiles, [](const auto& tile) { return tile->stormAffected; });
        const auto pair = FindPairForBooster(tiles);
        if (!pair) break;
        pair->first->stormAffected = pair->second->stormAffected = true;
    }
}

// Returns the tile that the player could reach most easily: a free one, or if there is none, one that few other tiles block. Bombs
// don't use this function at present.
MatchableTileRef GameModel::SelectSmartTileForBomb(const Tiles& tilesToSelectFrom) {
    Assert::IsFalse(tilesToSelectFrom.empty(), "tilesToSelectFrom.IsNullOrEmpty_NewImplementation()");   // only a text for logs
    const auto getObstacleRank = [](const MatchableTileRef& tile) {
        if (!tile->IsBlocked()) return 0;
        const bool hasNeighbourAtSide = tile->HasNeighbour(NeighbourFlags::Left | NeighbourFlags::Right);
        if (!hasNeighbourAtSide) return tile->IsCovered() ? 2 : 1;
        return tile->IsCovered() ? 4 : 3;
    };
    const auto easiest = std::ranges::min_element(tilesToSelectFrom, {}, getObstacleRank);
    return easiest == tilesToSelectFrom.end() ? nullptr : *easiest;
}

HintSpecialResult GameModel::ExecuteHint() { return {SpecialTileModel::MatchesToHighlight}; }

ComboSpecialResult GameModel::ExecuteCombo() {
    if (Sampler::IsSampling()) return {};
    return {comboCounter.ActivateSpecialMode()};
}

TimeSpecialResult GameModel::ExecuteTime() {
    timedSecondsLeft += SpecialTileModel::SecondsWon;
    return {SpecialTileModel::SecondsWon};
}

// Below the board, the player has a bar with power-ups. Returns true if this one would have an effect now. `currentlyHintedTiles`
// are the tiles that a hint already highlights.
bool GameModel::CanExecute(SpecialType specialType, const TileList& currentlyHintedTiles) const {
    switch (specialType) {
        case SpecialType::Bomb: {   // removes pairs of matching tiles, even if they are blocked
            const int pairsToRemove = GetBombPairs(/*isBombTile=*/false);   // the configuration can set this to 0
            return pairsToRemove > 0 && HasPair(GetMatchableTiles());
        }
        case SpecialType::Hint: return !FindHintableGroups(currentlyHintedTiles).empty();
        case SpecialType::Shuffle: return CanShuffle();
        case SpecialType::Dart: return !GetDartableTiles().empty();
        case SpecialType::HighlightBoost: {   // highlights all free tiles. Two boosters do this from the start of the level
            const bool isHighlightOn =
                IsAmong(BoostTypes::HighlightPlayableTiles, boosters) || IsAmong(BoostTypes::LuckyStreakHighlight, boosters);
            return !isHighlightOn;
        }
        default: return true;
    }
}

// A shuffle deals the faces of the remaining tiles again, the pictures by which the player finds matching tiles. Returns true if
// this would change the board.
bool GameModel::CanShuffle() const {
    std::map<int, int> tilesPerFace;
    for (const auto& tile : GetTiles<FaceTileModel>()) {
        if (tile->hasLostPartner) return true;   // a dart has removed the tile's partner, and a shuffle removes the tile
        ++tilesPerFace[tile->GetLookupNumber()];
    }
    // With a single face, the board would look the same after the shuffle. Only faces of pairs are dealt again.
    const auto hasPair = [](const auto& face) { return face.second > 1; };
    return std::ranges::count_if(tilesPerFace, hasPair) >= 2;
}

TileList GameModel::RequestRandomGroupOfHintableTiles(const TileList& currentlyHintedTiles) const {
    const auto groups = FindHintableGroups(currentlyHintedTiles);
    return groups.empty() ? TileList() : GenericEnumerableExtensions::Random(groups);
}

// Returns the possible matches that a hint can show, except those that are already highlighted. Special tiles are only shown if
// there is no match.
std::vector<TileList> GameModel::FindHintableGroups(const TileList& currentlyHintedTiles) const {
    const auto isHinted = [&](const TileRef& tile) { return IsAmong(tile, currentlyHintedTiles); };
    std::vector<TileList> groups;
    for (const Tiles& tiles : faceLookup.AllPlayableMatchingTilesWithMatches()) {
        if (std::ranges::none_of(tiles, isHinted)) groups.emplace_back(tiles.begin(), tiles.end());
    }
    if (!groups.empty()) return groups;
    for (const auto& special : GetFreeTiles<SpecialTileModel>()) {
        if (!isHinted(special)) groups.push_back({special});
    }
    return groups;
}

// Returns all free tiles with these faces. Tutorials about certain faces use this, so that a hint highlights them.
TileList GameModel::RequestGroupOfHintableTiles(const std::vector<FaceType>& requiredFaces) const {
    TileList group;
    for (const auto& tile : GetFreeTiles<FaceTileModel>()) {
        if (IsAmong(tile->GetFaceType(), requiredFaces)) group.push_back(tile);
    }
    return group;
}

}  // namespace Corvex::Zuzivaz

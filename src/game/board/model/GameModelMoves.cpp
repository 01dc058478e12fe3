#include <algorithm>
#include <stdexcept>
#include <string>
#include <utility>

#include "game/board/model/GameModel.h"
#include "game/board/model/ToList.h"
#include "game/foundation/logging/Assert.h"

// The part of GameModel for moves and their consequences.
namespace Corvex::Zuzivaz {
namespace {

using Assertions::Assert;

template <class List, class Items>
void Append(List& list, Items&& items) {
    list.insert(list.end(), std::make_move_iterator(items.begin()), std::make_move_iterator(items.end()));
}

// Returns what the player gets for a match, if no combo multiplies it. `tile` is one of the two tiles.
int GetMatchScore(const MatchableTileModel& tile) {
    const bool isGold = tile.GetTile() == FaceType::Golden;
    const bool isDog = tile.GetTile() == FaceType::Bunny;   // the dog's old name
    return isGold || isDog ? GameModel::BaseGoldenScore : GameModel::BaseScore;
}

}  // namespace

// The player taps a tile. This selects or matches it, or uses a special tile.
TapResult GameModel::SelectTileAt(TilePosition tilePosition) {
    const TileRef tile = (*this)[tilePosition];
    Assert::IsFalse(tile->IsBlocked(), "tile.IsBlocked");
    TapResult result;
    if (tile->Is<MatchableTileModel>()) {
        result = HandleMatchableTile(std::static_pointer_cast<MatchableTileModel>(tile));
    } else if (tile->Is<SpecialTileModel>()) {
        result = HandleSpecialTile(std::static_pointer_cast<SpecialTileModel>(tile));
    } else {
        throw std::runtime_error("Unhandled tile type");
    }
    CheckGameState();
    return result;
}

// The player taps a tile that needs a partner. If it matches the selected tile, both leave the board. If it doesn't, it becomes the
// selected tile.
TapResult GameModel::HandleMatchableTile(const MatchableTileRef& tile) {
    const bool isSecondTap = tile == selectedTile;
    if (isSecondTap) return *DeselectTile();
    const bool isMatch = selectedTile && selectedTile->Matches(*tile);
    if (isMatch) {
        const auto match = MatchTiles(selectedTile, tile, /*isDarting=*/false);   // the player has thrown no dart
        return MatchTileResult{{tile}, match};
    }
    SelectTileResult result{{tile}, DeselectTile()};
    selectedTile = tile;
    return result;
}

// The player taps a special tile, such as a bomb. The tile leaves the board, and then has its effect on the remaining ones.
TapResult GameModel::HandleSpecialTile(const std::shared_ptr<SpecialTileModel>& tile) {
    ClearTile(tile);
    UpdateBoardResult updateResult = UpdateBoard();   // removes tiles that leave by themselves, such as teddies that are free now
    SpecialResult effect = ExecuteSpecial(tile->GetSpecialType(), /*isSpecialTile=*/true);
    return SpecialTileResult{{tile}, std::move(effect), std::move(updateResult)};
}

std::optional<DeselectTileResult> GameModel::DeselectTile() {
    if (!selectedTile) return {};
    return DeselectTileResult{{std::exchange(selectedTile, nullptr)}};
}

// Removes two matching tiles from the board, and counts the match for the player's score and goals. `isDarting` means that the
// player has thrown a dart at the first tile. Its partner can then still be blocked.
MatchResultRef GameModel::MatchTiles(MatchableTileRef first, MatchableTileRef second, bool isDarting) {
    if (!first->Matches(*second)) {
        Assert::IsTrue(false, "first.Matches(second) first: " + first->ToString() + "second:" + second->ToString());
    }
    auto result = std::make_shared<MatchResult>();
    result->tileA = first;
    result->tileB = second;
    result->comboCount = comboCounter.AddMatch();   // several quick matches multiply the score
    result->score = result->comboCount.multiplier * GetMatchScore(*first);
    gameScore += result->score;
    ++matchesDone;
    collectedWatermarks += first->watermark + second->watermark;   // fireflies on the tiles, which the player collects in an event

    DeselectTile();
    ClearTile(first);
    const bool mustStay = isDarting && second->IsBlocked();
    if (mustStay) {
        second->hasLostPartner = true;   // lets the tile leave by itself as soon as it is free
        // If gold is the level's goal, the player can win before the tile leaves. Other tiles count when they leave.
        if (second->Is<GoldenTileModel>()) --goldGoalTilesLeft;
    } else {
        ClearTile(second);
    }
    result->updateBoardResult = UpdateBoard();
    return result;
}

// Removes a tile for good, and updates the goal to which it belongs. Notes the neighbours that may have become free. The next
// UpdateBoard() returns them, so that the view shows them anew.
void GameModel::ClearTile(TileRef tileToClear) {
    RemoveTile(tileToClear);
    const TileList freedNeighbours = tileToClear->Clear();
    for (const auto& tile : freedNeighbours) pendingBlockUpdates.push_back({{tile}});
    if (int* goal = FindGoalCounter(*tileToClear)) --*goal;
}

void GameModel::RestoreGoals(const TileModel& tileToClear) {
    if (int* goal = FindGoalCounter(tileToClear)) ++*goal;
    if (tileToClear.watermark && !tileToClear.hasLostPartner) collectedWatermarks = std::max(collectedWatermarks - 1, 0);
}

// A level's goal is to remove all tiles of a certain kind, for example all golden ones. Returns the counter that has to change when
// this tile leaves the board, or comes back because the player has undone a move. Null if the tile is never a goal.
int* GameModel::FindGoalCounter(const TileModel& tile) {
    switch (tile.GetType()) {
        case TileType::Face: return &matchGoalTilesLeft;
        case TileType::Golden: {
            // A dart can remove one of two matching tiles, while the other one stays for now. But both count as gold at once. When
            // the second one leaves, it counts as an ordinary tile. Those aren't a goal in a level with gold.
            const bool wasGoldCounted = tile.hasLostPartner;
            return wasGoldCounted ? &matchGoalTilesLeft : &goldGoalTilesLeft;
        }
        case TileType::Teddy: return &teddyGoalTilesLeft;
        case TileType::Trunk: return &trunksLeft;
        default: return nullptr;
    }
}

// Called after each move. Some tiles, such as teddies, leave the board by themselves as soon as they are free. This can free other
// tiles, so it repeats until nothing changes any more. Returns all changes, so that the player sees them.
UpdateBoardResult GameModel::UpdateBoard() {
    UpdateBoardResult result;
    bool mustRepeat = true;
    while (mustRepeat) {
        auto teddies = FreeTeddyTiles();
        auto tilesWithoutPartner = ClearFreeTilesWithoutPartner();   // a dart has removed their partners before
        auto openedTrunks = OpenTrunks();
        auto packedLuggage = PackTrunks();
        auto finishedTrunks = CloseTrunks();
        auto neighbours = std::exchange(pendingBlockUpdates, {});   // of all tiles that have left; they may be free now

        const bool hasRemovedTiles =
            !teddies.empty() || !tilesWithoutPartner.empty() || !packedLuggage.empty() || !finishedTrunks.empty();
        mustRepeat = hasRemovedTiles || !neighbours.empty();
        Append(result.freeTeddyResults, teddies);
        Append(result.freeDartedResults, tilesWithoutPartner);
        Append(result.openedTrunkResults, openedTrunks);
        Append(result.packedLuggageResults, packedLuggage);
        Append(result.finishedTrunkResults, finishedTrunks);
        Append(result.tileBlockedUpdateResults, neighbours);
    }
    return result;
}

// Removes free teddies, which need no tap.
std::vector<FreeTeddyResult> GameModel::FreeTeddyTiles() {
    std::vector<FreeTeddyResult> results;
    for (const auto& teddy : ToList(GetFreeTiles<TeddyTileModel>())) {
        results.push_back({{teddy}, AddScore(BaseTeddyScore)});
        ClearTile(teddy);
    }
    return results;
}

// Removes tiles whose partner was hit by a dart, and that have become free since then.
std::vector<FreeDartResult> GameModel::ClearFreeTilesWithoutPartner() {
    std::vector<FreeDartResult> results;
    const auto hasLostPartner = [](const auto& tile) { return tile->hasLostPartner; };
    for (const auto& tile : ToList(GetPlayableTiles() | std::views::filter(hasLostPartner))) {
        results.push_back({{tile}});
        ClearTile(tile);
    }
    return results;
}

// Trunks are tiles that the player fills with luggage. A trunk opens as soon as no other tile lies on it. Returns the trunks that
// this call has opened.
std::vector<TrunkResult> GameModel::OpenTrunks() {
    std::vector<TrunkResult> openedTrunks;
    for (const auto& trunk : GetUncoveredTrunks()) {
        if (trunk->isOpen) continue;
        trunk->isOpen = true;
        openedTrunks.push_back({{trunk}});
    }
    return openedTrunks;
}

// Luggage that has become free leaves the board, and goes into an open trunk that accepts it. A trunk has room for any number of
// pieces.
std::vector<PackedLuggageResult> GameModel::PackTrunks() {
    std::vector<PackedLuggageResult> results;
    const auto openTrunks = ToList(GetUncoveredTrunks());
    if (openTrunks.empty()) return results;
    for (const auto& luggage : ToList(GetFreeTiles<LuggageTileModel>())) {
        const auto trunk = std::ranges::find_if(openTrunks, [&](const auto& each) { return each->Accepts(*luggage); });
        if (trunk == openTrunks.end()) continue;
        PackedLuggageResult& result = results.emplace_back();
        result.tile = luggage;
        result.trunk.tile = *trunk;
        result.score = AddScore(BaseLuggageScore);
        ClearTile(luggage);
    }
    return results;
}

// Removes open trunks for which no more luggage is on the board.
std::vector<TrunkResult> GameModel::CloseTrunks() {
    std::vector<TrunkResult> results;
    for (const auto& trunk : ToList(GetUncoveredTrunks())) {
        if (HasLuggageFor(*trunk)) continue;
        results.push_back({{trunk}, AddScore(BaseTrunkScore)});
        ClearTile(trunk);
    }
    return results;
}

int GameModel::AddScore(int points) {
    comboCounter.SubtractPassedTime();   // the multiplier may have expired since the last match
    points *= comboCounter.GetMultiplier();
    gameScore += points;
    return points;
}

// The player throws a dart at a tile. Tiles with a face leave together with a partner, even if that is blocked. Teddies and luggage
// become free.
DartSpecialResult GameModel::HitTileWithDart(TilePosition tilePosition) {
    const TileRef tile = (*this)[tilePosition];
    DartSpecialResult result;
    if (tile->Is<MatchableTileModel>()) {
        const auto target = std::static_pointer_cast<MatchableTileModel>(tile);
        result.matchResult = MatchTiles(target, FindPartnerForDartedTile(*target), /*isDarting=*/true);
    } else if (tile->Is<TeddyTileModel>() || tile->Is<LuggageTileModel>()) {
        tile->ReleaseTileWithDart();
        result.boardResult = UpdateBoard();
        result.teddyOrLuggage = tile;
    } else {
        throw std::runtime_error("Unhandled tile type");
    }
    CheckGameState();
    return result;
}

// When the player throws a dart at a tile, the tile leaves the board together with a matching one, even if that is blocked. Returns
// this other tile. If several tiles match, takes the one on the highest layer.
MatchableTileRef GameModel::FindPartnerForDartedTile(const MatchableTileModel& target) const {
    MatchableTileRef highest;
    for (const auto& tile : faceLookup.MatchingTiles(target)) {
        if (tile->hasLostPartner) continue;   // an earlier dart has removed its partner, so it already leaves by itself
        if (!highest || tile->GetBounds().position.z > highest->GetBounds().position.z) highest = tile;
    }
    if (!highest) throw std::runtime_error("match not found");
    return highest;
}

bool GameModel::UpdateTimeLeft(float passedTime) {
    if (!HasTimedSecondsGoal() || timedSecondsLeft <= 0 || gameState != GameState::Ongoing) return false;
    timedSecondsLeft -= passedTime;
    return timedSecondsLeft <= 0;
}

// Finds out whether the game is won or lost. The player can win with tiles left on the board, for example if they only have to
// remove the golden ones. Then they get a score for each tile that is left, and all remaining watermarks (fireflies on tiles).
void GameModel::CheckGameState() {
    if (HasWon()) {
        Assert::IsTrue(gameState != GameState::Won, "GameState != GameState.Won");
        gameState = GameState::Won;
        gameScore += ExtraScorePerTile * static_cast<int>(std::ranges::distance(GetInteractableTiles()));
        collectedWatermarks = std::max(collectedWatermarks, levelWatermarkCount);
    } else {
        gameState = HasLost() ? GameState::Lost : GameState::Ongoing;
    }
}

bool GameModel::HasWon() const {
    if (HasMatchTileGoal()) return matchGoalTilesLeft <= 0;
    return (!HasTrunkGoal() || trunksLeft <= 0) && (!HasGoldTileGoal() || goldGoalTilesLeft <= 0) &&
           (!HasTeddyTileGoal() || teddyGoalTilesLeft <= 0);
}

// The player has lost if there is neither a free pair nor a free special tile. The time limit doesn't count here.
bool GameModel::HasLost() const {
    return std::ranges::none_of(availableTiles, [this](const auto& tile) {
        if (tile->IsBlocked()) return false;
        const auto* matchable = tile->template As<MatchableTileModel>();
        return matchable ? !faceLookup.PlayableMatchingTiles(*matchable).empty()
                         : tile->template Is<SpecialTileModel>();
    });
}

}  // namespace Corvex::Zuzivaz

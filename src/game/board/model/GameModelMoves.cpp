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

// The player taps a tile with a face. If it matches the selected tile, both leave. Otherwise, it becomes the selected tile. A
// second tap on the selected tile deselects it.
TapResult GameModel::HandleMatchableTile(const MatchableTileRef& tile) {
    if (tile == selectedTile) return *DeselectTile();
    if (selectedTile && selectedTile->Matches(*tile)) {
        // "Darting" means that the player has thrown a dart at the tile.
        return MatchTileResult{{tile}, MatchTiles(selectedTile, tile, /*isDarting=*/false)};
    }
    SelectTileResult result{{tile}, DeselectTile()};
    selectedTile = tile;
    return result;
}

TapResult GameModel::HandleSpecialTile(const std::shared_ptr<SpecialTileModel>& tile) {
    ClearTile(tile);
    UpdateBoardResult updateResult = UpdateBoard();
    SpecialResult effect = ExecuteSpecial(tile->GetSpecialType(), /*isSpecialTile=*/true);
    return SpecialTileResult{{tile}, std::move(effect), std::move(updateResult)};
}

std::optional<DeselectTileResult> GameModel::DeselectTile() {
    if (!selectedTile) return {};
    return DeselectTileResult{{std::exchange(selectedTile, nullptr)}};
}

// Removes two matching tiles, and counts the score and the combo. If the player has thrown a dart at the first tile, the second one
// can still be blocked. Then it stays on the board, and leaves by itself as soon as it is free.
MatchResultRef GameModel::MatchTiles(MatchableTileRef first, MatchableTileRef second, bool isDarting) {
    if (!first->Matches(*second)) {
        Assert::IsTrue(false, "first.Matches(second) first: " + first->ToString() + "second:" + second->ToString());
    }
    auto result = std::make_shared<MatchResult>();
    result->tileA = first;
    result->tileB = second;
    result->comboCount = comboCounter.AddMatch();

    const bool isDog = first->GetTile() == FaceType::Bunny;   // the dog's old name
    const bool scoresLikeGold = first->GetTile() == FaceType::Golden || isDog;
    result->score = result->comboCount.multiplier * (scoresLikeGold ? BaseGoldenScore : BaseScore);
    gameScore += result->score;
    ++matchesDone;
    collectedWatermarks += first->watermark + second->watermark;   // fireflies on tiles, which players collect for a small task

    DeselectTile();
    ClearTile(first);
    if (isDarting && second->IsBlocked()) {
        second->hasLostPartner = true;
        // Gold counts for the level's goal at once, and not again when the tile leaves the board (see FindGoalCounter()).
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

// A level's goal can be to collect all tiles of a certain kind. Returns the number of tiles that are left of this tile's kind, or
// null if the kind is never a goal.
int* GameModel::FindGoalCounter(const TileModel& tile) {
    switch (tile.GetType()) {
        case TileType::Face: return &matchGoalTilesLeft;
        case TileType::Golden: {
            // When a dart removes a tile's partner, MatchTiles() already counts both tiles. For the second one, this returns the
            // counter of faces, which has no effect in levels with gold.
            const bool wasGoldCounted = tile.hasLostPartner;
            return wasGoldCounted ? &matchGoalTilesLeft : &goldGoalTilesLeft;
        }
        case TileType::Teddy: return &teddyGoalTilesLeft;
        case TileType::Trunk: return &trunksLeft;
        default: return nullptr;
    }
}

// Lets all tiles leave that do so by themselves as soon as they are free, such as teddies. Each of them can free others, so this
// repeats until nothing changes any more. Opened trunks don't count as a change, because opening one frees no tile.
UpdateBoardResult GameModel::UpdateBoard() {
    UpdateBoardResult result;
    for (bool isSettled = false; !isSettled;) {
        auto freeTeddies = FreeTeddyTiles();
        auto freeWithoutPartner = ClearFreeTilesWithoutPartner();   // a dart had removed their partners
        auto openedTrunks = OpenTrunks();
        auto packedLuggage = PackTrunks();
        auto finishedTrunks = CloseTrunks();
        auto blockUpdates = std::exchange(pendingBlockUpdates, {});   // neighbours of removed tiles, which may be free now

        isSettled = freeTeddies.empty() && freeWithoutPartner.empty() && packedLuggage.empty() && finishedTrunks.empty() &&
                    blockUpdates.empty();
        Append(result.freeTeddyResults, freeTeddies);
        Append(result.freeDartedResults, freeWithoutPartner);
        Append(result.openedTrunkResults, openedTrunks);
        Append(result.packedLuggageResults, packedLuggage);
        Append(result.finishedTrunkResults, finishedTrunks);
        Append(result.tileBlockedUpdateResults, blockUpdates);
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

// When the player throws a dart at a tile, the tile leaves the board together with a matching one. Returns this other tile: the one
// that lies on the highest layer, even if it is blocked.
MatchableTileRef GameModel::FindPartnerForDartedTile(const MatchableTileModel& target) const {
    // A tile that has lost its partner to an earlier dart will leave by itself, so it can't be matched any more.
    const auto canBeMatched = [](const auto& tile) { return !tile->hasLostPartner; };
    const auto partners = ToList(faceLookup.MatchingTiles(target) | std::views::filter(canBeMatched));
    if (partners.empty()) throw std::runtime_error("match not found");
    return *std::ranges::max_element(partners, {}, [](const auto& tile) { return tile->GetBounds().position.z; });
}

bool GameModel::UpdateTimeLeft(float passedTime) {
    if (!HasTimedSecondsGoal() || timedSecondsLeft <= 0 || gameState != GameState::Ongoing) return false;
    timedSecondsLeft -= passedTime;
    return timedSecondsLeft <= 0;
}

// Finds out whether the game is won or lost. A win also brings a score for all tiles that are left, and the remaining watermarks,
// which are fireflies on tiles.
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

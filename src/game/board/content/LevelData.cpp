#include "game/board/content/LevelData.h"

#include <algorithm>

#include "game/board/model/GameModel.h"
#include "game/board/model/IBoardHost.h"
#include "game/foundation/logging/Assert.h"
#include "game/words/ChallengeType.h"

namespace Corvex::Zuzivaz {
namespace {

// Events only choose a level if the player knows its "features", such as teddies. Returns the feature that a tile adds to its
// level. Most tiles add none.
LevelData::FeatureFlags GetFeature(TileType type) {
    using enum LevelData::FeatureFlags;
    switch (type) {
        case TileType::Golden: return Gold;
        case TileType::Teddy: return Teddy;
        case TileType::Block: return BlockTile;
        case TileType::Trunk: return Luggage;   // this is enough, because levels with luggage also have trunks for it
        case TileType::Face:
        case TileType::Special:
        case TileType::Luggage: return None;
    }
    return None;
}

// Returns the feature for the envelope around a tile.
LevelData::FeatureFlags GetFeature(StoneType envelope) {
    using enum LevelData::FeatureFlags;
    switch (envelope) {
        case StoneType::None: return None;
        case StoneType::Normal: return Stone;
        case StoneType::Super: return SuperStone;
        case StoneType::Friendly: return FriendlyStone;
        case StoneType::OpaqueNormal: return OpaqueEnvelope;
        case StoneType::OpaqueSuper: return OpaqueSuperEnvelope;
    }
    return None;
}

}  // namespace

void LevelData::Init(float newCurveValue, WorldLevelIndex index, int number) {
    curveValue = newCurveValue;
    worldLevelIndex = index;
    absoluteLevelNumber = number;
}

void LevelData::CheckAsserts() const { Assertions::Assert::IsFalse(tileData.empty(), "no tiles: " + name); }

int LevelData::CountTiles(TileType type) const {
    return static_cast<int>(std::ranges::count(tileData, type, &TileData::type));
}

// Returns what the player has to remove. Special tiles such as bombs don't count. Some of them are already in the layout, and the
// others replace faces when the board is built.
GoalDefinition LevelData::GetGoalDefinition() const {
    const int replacedFaces = specialDefinition.GetSpecialsCount() - CountTiles(TileType::Special);
    return {
        .faceTilesToClear = CountTiles(TileType::Face) - replacedFaces,
        .goldenTilesToClear = CountTiles(TileType::Golden),
        .trunksToPack = CountTiles(TileType::Trunk),
        .teddyTilesToClear = CountTiles(TileType::Teddy),
        .timedSecondsToClear = timeToClear,
    };
}

int LevelData::GetUserPlayableTileCount() const {
    return CountTiles(TileType::Face) + CountTiles(TileType::Golden) + CountTiles(TileType::Special);
}

bool LevelData::HasTag(LevelDataTag tag) const { return std::ranges::find(tags, tag) != tags.end(); }

// Returns everything besides ordinary tiles that the level contains. Events only choose levels whose features the player knows.
LevelData::FeatureFlags LevelData::GetFeatures() const {
    FeatureFlags features = timeToClear > 0 ? FeatureFlags::Time : FeatureFlags::None;
    for (const TileData& tile : tileData) {
        features |= GetFeature(tile.type) | GetFeature(tile.stoneType);
        if (tile.type == TileType::Face && tile.faceType == FaceType::Bunny) features |= FeatureFlags::Bunny;
    }
    return features;
}

bool LevelData::IsLevelNeverCompletedBefore() const {
    const IBoardHost* host = IBoardHost::Get();
    return !host || host->GetWinCount(worldLevelIndex) == 0;
}

// A daily challenge asks the player to collect something in several levels, for example 20 teddies. Returns true if this level
// helps with such a challenge. `starCount` is how many of the level's three stars the player already has.
bool LevelData::HasGoal(int starCount, ChallengeType goal) const {
    const IBoardHost* host = IBoardHost::Get();   // null if a tool runs instead of the game
    const bool isTooEarly = host && absoluteLevelNumber <= host->GetLastLevelWithoutDailyChallenges();
    if (isTooEarly) return false;   // the first levels of the game don't count for daily challenges
    switch (goal) {
        case ChallengeType::Stars: return starCount < 3;   // only new stars count
        case ChallengeType::Teddies: return CountTiles(TileType::Teddy) > 0;
        case ChallengeType::Trunks: return CountTiles(TileType::Trunk) > 0;
        case ChallengeType::GoldTiles: return CountTiles(TileType::Golden) > 0;
        case ChallengeType::Score:
        case ChallengeType::Matches:
        case ChallengeType::WinLevels: return true;
        default: return false;
    }
}

// Returns the basic score, from which the scores for stars are calculated: about what the player gets for removing all tiles
// without combos. Golden tiles count double, as if the player got the score of a pair for each of them. So stars are harder to get
// in levels with gold.
float LevelData::GetMinScore() const {
    const GoalDefinition goals = GetGoalDefinition();
    return static_cast<float>(
        goals.faceTilesToClear / 2 * GameModel::BaseScore + goals.goldenTilesToClear * GameModel::BaseGoldenScore +
        goals.trunksToPack * GameModel::BaseTrunkScore + goals.teddyTilesToClear * GameModel::BaseTeddyScore +
        CountTiles(TileType::Luggage) * GameModel::BaseLuggageScore);
}

// Players get up to three stars for their score in a level. Returns the scores that are needed for one, two and three stars.
std::array<float, 3> LevelData::GetStarScores() const {
    const float scoreWithoutCombos = GetMinScore();   // about what the player gets for removing all tiles slowly
    float first = scoreWithoutCombos;
    float third = scoreWithoutCombos * threeStarScoreMultiplier;
    const bool needsCombos = threeStarScoreMultiplier > 1.1f;
    if (!needsCombos) {   // in some levels, players get all three stars without combos
        first = scoreWithoutCombos * 0.5f;
        third = scoreWithoutCombos;
    }
    const float second = first + (third - first) * 0.5f;
    return {first, second, third};
}

void LevelData::SetTargetPercentileName(const std::string& percentile) {
    targetPercentileName = percentile;
    const std::size_t index = std::ranges::find(percentileNames, percentile) - percentileNames.begin();
    if (index < percentileThreeStarScoreMultipliers.size()) threeStarScoreMultiplier = percentileThreeStarScoreMultipliers[index];
}

int LevelData::GetStarsForScore(int reachedScore) const {
    return static_cast<int>(
        std::ranges::count_if(GetStarScores(), [&](float score) { return score <= static_cast<float>(reachedScore); }));
}

}  // namespace Corvex::Zuzivaz

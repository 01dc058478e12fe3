#include "game/board/content/LevelData.h"

#include <algorithm>

#include "game/board/model/GameModel.h"
#include "game/board/model/IBoardHost.h"
#include "game/foundation/logging/Assert.h"
#include "game/words/ChallengeType.h"

namespace Corvex::Zuzivaz {

void LevelData::Init(float newCurveValue, WorldLevelIndex index, int number) {
    curveValue = newCurveValue;
    worldLevelIndex = index;
    absoluteLevelNumber = number;
}

void LevelData::CheckAsserts() const { Assertions::Assert::IsFalse(tileData.empty(), "no tiles: " + name); }

int LevelData::CountTiles(TileType type) const {
    return static_cast<int>(std::ranges::count(tileData, type, &TileData::type));
}

GoalDefinition LevelData::GetGoalDefinition() const {
    return {
        .faceTilesToClear =
            CountTiles(TileType::Face) + CountTiles(TileType::Special) - specialDefinition.GetSpecialsCount(),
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

LevelData::FeatureFlags LevelData::GetFeatures() const {
    using enum FeatureFlags;
    static constexpr FeatureFlags byTile[] = {None, Gold, Teddy, None, BlockTile, None, Luggage};
    static constexpr FeatureFlags byStone[] = {None,          Stone,          SuperStone,
                                               FriendlyStone, OpaqueEnvelope, OpaqueSuperEnvelope};

    FeatureFlags features = timeToClear > 0 ? Time : None;
    for (const TileData& tile : tileData) {
        features |= byTile[static_cast<int>(tile.type)] | byStone[static_cast<int>(tile.stoneType)];
        if (tile.type == TileType::Face && tile.faceType == FaceType::Bunny) features |= Bunny;
    }
    return features;
}

bool LevelData::IsLevelNeverCompletedBefore() const {
    const IBoardHost* host = IBoardHost::Get();
    return !host || host->GetWinCount(worldLevelIndex) == 0;
}

bool LevelData::HasGoal(int starCount, ChallengeType goal) const {
    const IBoardHost* host = IBoardHost::Get();
    if (host && absoluteLevelNumber <= host->GetMinDailyChallengesLevel()) return false;
    switch (goal) {
        case ChallengeType::Stars: return starCount < 3;
        case ChallengeType::Teddies: return CountTiles(TileType::Teddy) > 0;
        case ChallengeType::Trunks: return CountTiles(TileType::Trunk) > 0;
        case ChallengeType::GoldTiles: return CountTiles(TileType::Golden) > 0;
        case ChallengeType::Score:
        case ChallengeType::Matches:
        case ChallengeType::WinLevels: return true;
        default: return false;
    }
}

float LevelData::GetMinScore() const {
    const GoalDefinition goals = GetGoalDefinition();
    return static_cast<float>(
        goals.faceTilesToClear / 2 * GameModel::BaseScore + goals.goldenTilesToClear * GameModel::BaseGoldenScore +
        goals.trunksToPack * GameModel::BaseTrunkScore + goals.teddyTilesToClear * GameModel::BaseTeddyScore +
        CountTiles(TileType::Luggage) * GameModel::BaseLuggageScore);
}

std::array<float, 3> LevelData::GetStarScores() const {
    const float score = GetMinScore();
    const bool isFlat = threeStarScoreMultiplier <= 1.1f;
    const float first = isFlat ? score * 0.5f : score;
    const float third = isFlat ? score : score * threeStarScoreMultiplier;
    return {first, first + (third - first) * 0.5f, third};
}

void LevelData::SetTargetPercentileName(const std::string& percentile) {
    targetPercentileName = percentile;
    const std::size_t place = std::ranges::find(percentileNames, percentile) - percentileNames.begin();
    if (place < percentileThreeStarScoreMultipliers.size()) threeStarScoreMultiplier = percentileThreeStarScoreMultipliers[place];
}

int LevelData::GetStarsForScore(int reachedScore) const {
    return static_cast<int>(
        std::ranges::count_if(GetStarScores(), [&](float score) { return score <= static_cast<float>(reachedScore); }));
}

}  // namespace Corvex::Zuzivaz

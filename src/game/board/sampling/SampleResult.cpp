#include "game/board/sampling/SampleResult.h"

#include <algorithm>

#include <fmt/format.h>

#include "game/foundation/logging/Assert.h"

namespace Corvex::Zuzivaz::Sampling {

using Assertions::Assert;

// Adds more games on the same board, with the same strategy.
void SampleResult::AddResult(const SampleResult& other) {
    Assert::IsTrue(seedNo == other.seedNo, "SeedNo == other.SeedNo");
    Assert::IsTrue(levelName == other.levelName, "LevelName == other.LevelName");
    Assert::IsTrue(samplerLogicName == other.samplerLogicName, "SamplerLogic == other.SamplerLogic");

    tilesTaken += other.tilesTaken;
    winAmount += other.winAmount;
    lostAmount += other.lostAmount;
    // Games in which the player was stuck, but went on with a shuffle or a bomb.
    continueWithShuffleAmount += other.continueWithShuffleAmount;
    continueWithBombAmount += other.continueWithBombAmount;
    removedShareSumWhenLost += other.removedShareSumWhenLost;
    minRemovedShareWhenLost = std::min(minRemovedShareWhenLost, other.minRemovedShareWhenLost);
    maxRemovedShareWhenLost = std::max(maxRemovedShareWhenLost, other.maxRemovedShareWhenLost);
}

// Tools play a board many times, to find out how difficult it is. Returns a line about the results for their logs. The last three
// numbers say how much of the board was cleared in lost games. The text calls them "percent", but they go from 0 to 1.
std::string SampleResult::ToString() const {
    return fmt::format(
        "Sampled '{}' with logic {} and seed {} {} times. {} times won and {} times lost. Win percentage {:.1f}%. "
        "Avg percent of tiles played {:.1f} ({}-{}).",
        levelName, samplerLogicName, seedNo, GetSampleAmount(), winAmount, lostAmount, GetWinChance() * 100,
        GetAverageRemovedShareWhenLost(), minRemovedShareWhenLost, maxRemovedShareWhenLost);
}

}  // namespace Corvex::Zuzivaz::Sampling

#pragma once

#include <cstdint>
#include <string>

namespace Corvex::Zuzivaz::Sampling {

// The results of playing a seed many times with the same SamplerLogic.
struct SampleResult {
    std::string levelName;
    std::string samplerLogicName;
    std::int32_t seedNo = 0;
    bool samplingCompleted = false;

    int tilesTaken = 0;
    int winAmount = 0;
    int lostAmount = 0;
    int continueWithShuffleAmount = 0;   // always 0 at present: no SamplerLogic goes on with a shuffle or a bomb
    int continueWithBombAmount = 0;
    // The share of the tiles that was removed in lost games, from 0 to 1.
    float removedShareSumWhenLost = 0;
    float minRemovedShareWhenLost = 1;
    float maxRemovedShareWhenLost = 0;

    int GetSampleAmount() const { return winAmount + lostAmount; }
    float GetWinChance() const { return static_cast<float>(winAmount) / static_cast<float>(GetSampleAmount()); }
    float GetAverageRemovedShareWhenLost() const {
        return lostAmount == 0 ? 0 : removedShareSumWhenLost / static_cast<float>(lostAmount);
    }

    void AddResult(const SampleResult& other);
    std::string ToString() const;
};

}  // namespace Corvex::Zuzivaz::Sampling

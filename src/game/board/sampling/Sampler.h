#pragma once

#include <cstdint>

namespace Corvex::Zuzivaz {
class GameModel;
class LevelData;
}  // namespace Corvex::Zuzivaz

namespace Corvex::Zuzivaz::Sampling {

struct SampleResult;
class SamplerLogic;

// Measures how hard the boards of a level are, by playing them many times.
//
// Meanwhile IsSampling holds: boards then depend on nothing but their seed. They ask no configuration, draw nothing
// that no seed fixes, and leave out the checks that search through lists.
class Sampler {
public:
    static constexpr int MaximumIterations = 100;

    Sampler(const LevelData& levelData, const SamplerLogic& samplerLogic, bool createSolvableConfiguration)
        : levelData(levelData), samplerLogic(samplerLogic), createSolvableConfiguration(createSolvableConfiguration) {}

    SampleResult Sample(std::int32_t seed, int samplingAmount = MaximumIterations) const;
    static void Play(GameModel& game, const SamplerLogic& samplerLogic);   // until it is won or lost

    static bool IsSampling() { return isSampling || isForcedSampling; }

    static inline bool isSampling = false;
    static inline bool isForcedSampling = false;

private:
    const LevelData& levelData;
    const SamplerLogic& samplerLogic;
    bool createSolvableConfiguration;
};

}  // namespace Corvex::Zuzivaz::Sampling

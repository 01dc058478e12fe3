#pragma once

#include <cstdint>

namespace Corvex::Zuzivaz {
class GameModel;
class LevelData;
}  // namespace Corvex::Zuzivaz

namespace Corvex::Zuzivaz::Sampling {

struct SampleResult;
class SamplerLogic;

// Measures how difficult the boards of a level are, by playing them many times.
//
// While it plays, IsSampling() returns true. Boards then depend on nothing but their seed: they don't read the configuration, and
// don't use other random numbers. They also skip slow assertions.
class Sampler {
public:
    static constexpr int MaximumIterations = 100;

    Sampler(const LevelData& levelData, const SamplerLogic& samplerLogic, bool createSolvableConfiguration)
        : levelData(levelData), samplerLogic(samplerLogic), mustBeSolvable(createSolvableConfiguration) {}

    SampleResult Sample(std::int32_t seed, int samplingAmount = MaximumIterations) const;
    static void Play(GameModel& game, const SamplerLogic& samplerLogic);   // plays until the level is won or lost

    static bool IsSampling() { return isSampling || isForcedSampling; }

    static inline bool isSampling = false;
    static inline bool isForcedSampling = false;

private:
    const LevelData& levelData;
    const SamplerLogic& samplerLogic;
    bool mustBeSolvable;   // asks for boards that the player can clear
};

}  // namespace Corvex::Zuzivaz::Sampling

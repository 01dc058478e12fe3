#pragma once

namespace Corvex::Zuzivaz::Sampling {

// While levels are measured, boards depend on nothing but their seed: no configuration, no draws that no seed fixes,
// and none of the checks that search through lists. Only tools switch this on.
class Sampler {
public:
    static bool IsSampling() { return isSampling || isForcedSampling; }

    static inline bool isSampling = false;
    static inline bool isForcedSampling = false;
};

}  // namespace Corvex::Zuzivaz::Sampling

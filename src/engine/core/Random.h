#pragma once

#include <cstdint>
#include <string>

namespace Engine {

// Random numbers for effects and anything else that needn't be reproducible.
class Random {
public:
    static float Value();                     // 0 to 1, both included
    static float Range(float low, float high);
    static int Range(int low, int high);      // from low to high - 1, or low if the range is empty
    static void Seed(std::uint32_t seed);

    static std::string MakeGuid();            // a unique ID; doesn't depend on Seed()
};

}  // namespace Engine

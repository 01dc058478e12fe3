#pragma once

#include <cstdint>
#include <string>

namespace Engine {

// The engine's own chance, seeded at start: for effects and whatever no seed has to reproduce.
class Random {
public:
    static float Value();                     // 0 to 1, both included
    static float Range(float low, float high);
    static int Range(int low, int high);      // high excluded; low when the range is empty
    static void Seed(std::uint32_t seed);

    static std::string MakeGuid();            // a name that nobody else gets, whatever the seed
};

}  // namespace Engine

#pragma once

#include <cstdlib>
#include <random>

namespace Corvex {

// Random numbers for tests that play at random. The environment variable SEED selects another sequence, and makes the test print
// its steps. MINUTES sets the length of the test.
class Luck {
protected:
    int Draw(int low, int high) { return std::uniform_int_distribution(low, high)(random); }
    bool OneOf(int count) { return Draw(1, count) == 1; }   // true with a probability of 1 in `count`

    const int seed = GetNumber("SEED", 1), minutes = GetNumber("MINUTES", 1);   // `minutes` is game time
    const bool printsSteps = std::getenv("SEED");
    std::mt19937 random{static_cast<unsigned>(seed)};

private:
    static int GetNumber(const char* variable, int otherwise) {
        const char* text = std::getenv(variable);
        return text ? std::atoi(text) : otherwise;
    }
};

}  // namespace Corvex

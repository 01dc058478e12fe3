#pragma once

#include <cstdlib>
#include <random>

namespace Corvex {

// What a player without a plan does next. SEED makes him another one, who tells what he does, and MINUTES a patient one.
class Luck {
protected:
    int Draw(int low, int high) { return std::uniform_int_distribution(low, high)(random); }
    bool OneOf(int count) { return Draw(1, count) == 1; }

    const int seed = GetNumber("SEED", 1), minutes = GetNumber("MINUTES", 1);   // of the game's time
    const bool isTelling = std::getenv("SEED");
    std::mt19937 random{static_cast<unsigned>(seed)};

private:
    static int GetNumber(const char* variable, int otherwise) {
        const char* text = std::getenv(variable);
        return text ? std::atoi(text) : otherwise;
    }
};

}  // namespace Corvex

#pragma once

#include <cstdint>

namespace Corvex::Zuzivaz {

// Boosters that players take into a level, or use during it.
enum class BoostTypes : std::int32_t {
    None = 0,
    ScoreMultiplier = 1,
    TwoAdditionalBombs = 2,
    HighlightPlayableTiles = 4,
    Bunny = 8,
    LuckyStreakHighlight = 16,
    LuckyStreakBomb = 32,
    LuckyStreakHint = 64,
    LuckyStreakUniqueExtraCombo = 128,
    Undo = 256,
    Dart = 512,
    Storm = 1024,
    All = -1   // unused
};

}  // namespace Corvex::Zuzivaz

#pragma once

#include <memory>
#include <optional>

namespace Corvex::Zuzivaz {

class LevelData;
struct LevelContext;

// What the player loses with a lost level, or would lose by quitting.
struct LosingContent {
    std::shared_ptr<LevelData> level;
    std::shared_ptr<LevelContext> levelContext;
    int luckyStreakLevel = 0;
    std::optional<int> lossesBeforeFirstWin;   // number of lost attempts; empty if a win earns no first-wins points
    int lostBattlePassPoints = 0;
    int reachedEOCPoints = 0;
    int collectedWatermarks = 0;
    bool isTileSetMode = false;
    bool costsLife = true;   // false if lives were unlimited when the level started, or became so during it
};

}  // namespace Corvex::Zuzivaz

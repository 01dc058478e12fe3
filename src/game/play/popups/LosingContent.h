#pragma once

#include <memory>
#include <optional>

namespace Corvex::Zuzivaz {

class LevelData;
struct LevelContext;

// What the player loses, or has lost, with an attempt at a level.
struct LosingContent {
    std::shared_ptr<LevelData> level;
    std::shared_ptr<LevelContext> levelContext;
    int luckyStreakLevel = 0;
    std::optional<int> snowGlobeRetryCount;   // of a first-wins tournament, while the level was never won
    int lostBattlePassPoints = 0;
    int lostEOCPoints = 0;
    int collectedWatermarks = 0;
    bool isTileSetMode = false;
    bool costsLife = true;   // else they were unlimited when the level began
};

}  // namespace Corvex::Zuzivaz

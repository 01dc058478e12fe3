#pragma once

#include <optional>
#include <string>

namespace Corvex {

// Tells analytics what a repair of the player's progress has changed. The report contains the names of these fields, so don't
// correct them.
struct ProgressRepairData {
    struct ProgressSnapshopt {
        int maxEngangedLevel = 0;
        int goldenStars = 0;
        int souvenirs = 0;
        int currentWorld = 0;
        int currentLevel = 0;
    };

    bool maxProgressRepaired = false;
    int gatesRepaired = 0, collectablesRepaired = 0;
    int maxScoresRepaired = 0, starCountsRepaired = 0, winCountsRepaired = 0;
    int levelAfterMaxProgressRepaired = 0;
    std::optional<ProgressSnapshopt> progressBefore, progressAfter;
    std::string worldsRepaired;   // for example "[0,2]"

    int CountRepairs() const {
        return gatesRepaired + collectablesRepaired + maxScoresRepaired + starCountsRepaired + winCountsRepaired +
               levelAfterMaxProgressRepaired;
    }
    bool WasRepaired() const { return maxProgressRepaired || CountRepairs() > 0; }
};

}  // namespace Corvex

#pragma once

#include <cstdint>
#include <vector>

#include "engine/core/Clock.h"
#include "engine/core/Record.h"

namespace Corvex {

struct TilesetEventWrapper {
    // The chance to win a butterfly depends on how many the player has already collected. For example, the chances {0.8, 0.3} and
    // the percentages {0, 0.5} mean: the chance is 80 % until the player has half of the butterflies, and 30 % after that.
    struct Difficulties {
        std::vector<double> winPropabilities;
        std::vector<double> progressPercentages;
    };

    int tileSetId = 0;
    Difficulties difficulties;
    int butterflyAmount = 0;

    float GetWinChance(int collectedButterflyCount) const;
};

class TileSetEventConfigurationWrapper {
public:
    std::int64_t creationDate = 0;
    std::vector<TilesetEventWrapper> currentPool;

    void InitEvents();
    bool IsInitialized() const { return isInitialized; }
    Engine::UtcTime GetCreationDate() const { return initialCreationDate; }

    FIELDS(creationDate, currentPool)

private:
    bool isInitialized = false;
    Engine::UtcTime initialCreationDate;
};

}  // namespace Corvex

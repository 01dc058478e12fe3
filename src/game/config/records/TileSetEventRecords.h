#pragma once

#include <cstdint>
#include <vector>

#include "engine/core/Clock.h"
#include "engine/core/Record.h"

namespace Corvex {

struct TilesetEventWrapper {
    // From each share of the butterflies on, the chance to win one. Both lists belong together, in ascending order.
    struct Difficulties {
        std::vector<double> winPropabilities;
        std::vector<double> progressPercentages;
    };

    int tileSetId = 0;
    Difficulties difficulties;
    int butterflyAmount = 0;

    float GetWinPropability(int collectedButterflyCount) const;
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

#include "game/config/CoreConfig.h"

#include <algorithm>
#include <stdexcept>

#include "engine/core/Clock.h"

namespace Corvex {

void CoreConfig::FillSegmentationsLookup(bool onlyOnce) { segmentationsLookup.FillLookup(segmentations, onlyOnce); }

// Returns the basic settings for this player: the last entry whose segmentation rule fits them. Checking the rules takes time, so
// the result is kept until the next frame.
const CoreConfig::ConfigValues& CoreConfig::GetCurrentConfig() {
    if (lastGotFrame == Engine::Clock::GetFrame()) return *lastConfig;
    const auto fitsPlayer = [this](const ConfigValues& values) {
        const auto rule = std::ranges::find(segmentations, values.segmentation, &SegmentationData::id);
        return rule != segmentations.end() && rule->IsInRange();
    };
    const auto lastFitting = std::ranges::find_if(config.rbegin(), config.rend(), fitsPlayer);
    if (lastFitting == config.rend()) throw std::runtime_error("the configuration has no core values for this player");
    lastConfig = &*lastFitting;
    lastGotFrame = Engine::Clock::GetFrame();
    return *lastConfig;
}

}  // namespace Corvex

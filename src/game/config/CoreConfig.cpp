#include "game/config/CoreConfig.h"

#include <algorithm>
#include <stdexcept>

#include "engine/core/Clock.h"

namespace Corvex {

void CoreConfig::FillSegmentationsLookup(bool soft) { segmentationsLookup.FillLookup(segmentations, soft); }

const CoreConfig::ConfigValues& CoreConfig::GetCurrentConfig() {
    if (lastGotFrame == Engine::Clock::GetFrame()) return *lastConfig;
    const auto fits = [this](const ConfigValues& values) {
        const auto rule = std::ranges::find(segmentations, values.segmentation, &SegmentationData::id);
        return rule != segmentations.end() && rule->IsInRange();
    };
    const auto last = std::ranges::find_if(config.rbegin(), config.rend(), fits);
    if (last == config.rend()) throw std::runtime_error("the configuration has no core values for this player");
    lastConfig = &*last;
    lastGotFrame = Engine::Clock::GetFrame();
    return *lastConfig;
}

}  // namespace Corvex

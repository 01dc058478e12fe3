#pragma once

#include <string>

namespace Corvex {

struct SegmentationData;

// An entry of the configuration that is only for players who fit a segmentation rule. If `segmentationId` is empty, the
// entry is for all players.
struct Segmentable {
    std::string segmentationId;

    bool FitsSegmentation(bool resultWhenUnset = true) const;
    bool FitsInVersionSegmentation(bool resultWhenUnset = true) const;   // only checks the version of the game
    const SegmentationData* GetSegmentation() const;                     // null if there is no such rule
};

}  // namespace Corvex

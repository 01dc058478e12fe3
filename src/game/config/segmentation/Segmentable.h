#pragma once

#include <string>

namespace Corvex {

struct SegmentationData;

// An entry of the configuration that is meant for some players only: those who fit the rule of its id. Without an id it
// is meant for all.
struct Segmentable {
    std::string segmentationId;

    bool FitsSegmentation(bool resultWhenUnset = true) const;
    bool FitsInVersionSegmentation(bool resultWhenUnset = true) const;   // asks only for the version of the game
    const SegmentationData* GetSegmentation() const;                     // none without a rule of that id
};

}  // namespace Corvex

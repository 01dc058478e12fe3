#include "game/config/segmentation/Segmentable.h"

#include "game/config/GameConfigBehaviour.h"

namespace Corvex {

const SegmentationData* Segmentable::GetSegmentation() const {
    auto* document = FindConfiguration();
    return document ? document->GetSegmentationDataById(segmentationId) : nullptr;
}

// If the rule doesn't exist, the entry fits no player. FitsInVersionSegmentation() returns true in that case, so that an
// event that has already started can continue.
bool Segmentable::FitsSegmentation(bool resultWhenUnset) const {
    if (segmentationId.empty()) return resultWhenUnset;
    const SegmentationData* rule = GetSegmentation();
    return rule && rule->IsInRange();
}

bool Segmentable::FitsInVersionSegmentation(bool resultWhenUnset) const {
    if (segmentationId.empty()) return resultWhenUnset;
    const SegmentationData* rule = GetSegmentation();
    return !rule || rule->IsInVersionRange();
}

}  // namespace Corvex

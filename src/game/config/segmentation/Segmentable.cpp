#include "game/config/segmentation/Segmentable.h"

#include "game/config/GameConfigBehaviour.h"

namespace Corvex {

const SegmentationData* Segmentable::GetSegmentation() const {
    auto* document = FindConfiguration();
    return document ? document->GetSegmentationDataById(segmentationId) : nullptr;
}

// Who names a rule that doesn't exist is meant for nobody. What already runs goes on, for it may be any version's.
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

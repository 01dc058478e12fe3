#include "game/config/ports/IPlayerFacts.h"

#include "game/config/segmentation/SegmentationData.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex {

IPlayerFacts& IPlayerFacts::Get() {
    static IPlayerFacts beginner;
    const auto player = DataFramework::Find<IPlayerFacts>();
    return player ? *player : beginner;
}

bool IPlayerFacts::Fits(const SegmentationData& rule) const { return rule.IsInVersionRange(); }

}  // namespace Corvex

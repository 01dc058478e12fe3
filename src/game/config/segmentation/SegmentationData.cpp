#include "game/config/segmentation/SegmentationData.h"

#include <algorithm>

#include "engine/core/JsonRecord.h"
#include "engine/platform/Platform.h"
#include "game/config/ports/IPlayerFacts.h"

namespace Corvex {

bool SegmentationData::IsInRange() const { return IPlayerFacts::Get().Fits(*this); }

bool SegmentationData::IsInVersionRange() const {
    if (!versions) return true;
    const Version current = Version::Parse(Engine::Platform::GetAppVersion()).value_or(*Version::Parse("0.0"));
    return std::ranges::any_of(*versions, [&](const VersionsRange& range) { return range.IsInRange(current); });
}

}  // namespace Corvex

template const Engine::JsonType& Engine::GetJsonType<Corvex::SegmentationData>();

#include "game/config/segmentation/SegmentationData.h"

#include <algorithm>

#include "engine/core/JsonRecord.h"
#include "engine/platform/Platform.h"

namespace Corvex {
namespace {

template <class R, class Value>
bool Holds(const SegmentationData::Ranges<R>& ranges, const Value& value) {
    return !ranges || std::ranges::any_of(*ranges, [&](const R& range) { return range.IsInRange(value); });
}

}  // namespace

bool SegmentationData::IsInVersionRange() const {
    const auto version = Version::Parse(Engine::Platform::GetAppVersion());
    return Holds(versions, version.value_or(*Version::Parse("0.0")));
}

bool SegmentationData::IsInRange() const { return IsInVersionRange(); }

}  // namespace Corvex

template const Engine::JsonType& Engine::GetJsonType<Corvex::SegmentationData>();

#include "game/widgets/layout/SafeAreaAsset.h"

#include "engine/graphics/Screen.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex {

using Engine::Rect;
using Engine::Screen;
using Engine::Vector2;

REGISTER_COMPONENT(SafeAreaAsset)

void SafeAreaAsset::SafeAreaMarginAdjustmentsDefinition::Describe(Engine::Fields& fields) {
    AUTHORED(fields, resolution, top, bottom);
}

void SafeAreaAsset::Describe(Engine::Fields& fields) { AUTHORED(fields, safeAreaMarginAdjustments); }

Rect SafeAreaAsset::SafeAreaMarginAdjustmentsDefinition::GetAdjusted(Rect safeArea, float screenHeight) const {
    const float lower = std::max(0.0f, safeArea.min.y - top);
    const float height = std::min(safeArea.size.y + top + bottom, screenHeight - lower);
    return {{safeArea.min.x, lower}, {safeArea.size.x, height}};
}

Rect SafeAreaAsset::GetSafeArea() const { return GetSafeArea(Screen::GetSize()); }

Rect SafeAreaAsset::GetSafeArea(Vector2 resolution) const {
    const Rect reported = Screen::GetSafeArea();
    if (reported.size == resolution) return reported;
    const auto found =
        std::ranges::find(safeAreaMarginAdjustments, resolution, &SafeAreaMarginAdjustmentsDefinition::resolution);
    return found == safeAreaMarginAdjustments.end() ? reported : found->GetAdjusted(reported, resolution.y);
}

}  // namespace Corvex

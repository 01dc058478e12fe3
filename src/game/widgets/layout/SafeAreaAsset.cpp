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
    LIST_FIELDS(fields, resolution, top, bottom);
}

void SafeAreaAsset::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, safeAreaMarginAdjustments); }

// Extends a safe area that the device reports too small. Despite its name, `top` extends the lower edge, and `bottom` the upper
// one.
Rect SafeAreaAsset::SafeAreaMarginAdjustmentsDefinition::GetAdjusted(Rect safeArea, float screenHeight) const {
    const float lowerEdge = std::max(0.0f, safeArea.min.y - top);
    const float height = std::min(safeArea.size.y + top + bottom, screenHeight - lowerEdge);
    return {{safeArea.min.x, lowerEdge}, {safeArea.size.x, height}};
}

Rect SafeAreaAsset::GetSafeArea() const { return GetSafeArea(Screen::GetSize()); }

// Returns the part of the screen that no notch or system bar covers. `resolution` is the size of the screen. Some phones report an
// area that is too small. The game recognises them by their resolution, and corrects the area.
Rect SafeAreaAsset::GetSafeArea(Vector2 resolution) const {
    const Rect reported = Screen::GetSafeArea();
    const bool isWholeScreenSafe = reported.size == resolution;
    if (isWholeScreenSafe) return reported;
    for (const auto& correction : safeAreaMarginAdjustments) {
        if (correction.resolution == resolution) return correction.GetAdjusted(reported, /*screenHeight=*/resolution.y);
    }
    return reported;
}

}  // namespace Corvex

#pragma once

#include <vector>

#include "engine/scene/Component.h"

namespace Corvex {

// Returns the part of the screen that no notch or system bar covers. Some devices report wrong values, so
// `safeAreaMarginAdjustments` corrects them.
class SafeAreaAsset : public Engine::Component {
public:
    Engine::Rect GetSafeArea() const;                            // in pixels, from the lower left corner
    Engine::Rect GetSafeArea(Engine::Vector2 resolution) const;

    void Describe(Engine::Fields& fields) override;

private:
    struct SafeAreaMarginAdjustmentsDefinition {
        Engine::Vector2 resolution = {0, 0};
        int top = 0, bottom = 0;   // pixels; despite their names, `top` extends the lower edge and `bottom` the upper edge

        Engine::Rect GetAdjusted(Engine::Rect safeArea, float screenHeight) const;
        void Describe(Engine::Fields& fields);
    };

    std::vector<SafeAreaMarginAdjustmentsDefinition> safeAreaMarginAdjustments;
};

}  // namespace Corvex

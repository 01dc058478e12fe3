#pragma once

#include <vector>

#include "engine/scene/Component.h"

namespace Corvex {

// The part of the screen that nothing covers. Some devices report it wrongly; the authored table puts them right.
class SafeAreaAsset : public Engine::Component {
public:
    Engine::Rect GetSafeArea() const;                            // in pixels, from the lower left
    Engine::Rect GetSafeArea(Engine::Vector2 resolution) const;

    void Describe(Engine::Fields& fields) override;

private:
    struct SafeAreaMarginAdjustmentsDefinition {
        Engine::Vector2 resolution = {0, 0};
        int top = 0, bottom = 0;   // pixels by which the lower edge moves down, and the upper one up

        Engine::Rect GetAdjusted(Engine::Rect safeArea, float screenHeight) const;
        void Describe(Engine::Fields& fields);
    };

    std::vector<SafeAreaMarginAdjustmentsDefinition> safeAreaMarginAdjustments;
};

}  // namespace Corvex

#pragma once

#include "engine/graphics/Canvas.h"
#include "engine/graphics/Screen.h"

namespace Corvex {

// Converts between this screen and the reference screen, which has 750 × 1334 units and 160 dots per inch.
class ResolutionHelper {
public:
    static constexpr float default_dpi = 160;
    static constexpr Engine::Vector2 base = Engine::Canvas::referenceSize;

    // These functions return the size of the screen in reference units. GetScreenWidth() assumes that the screen is `height`
    // units high, and GetScreenHeight() that it is as wide as the reference screen.
    static float GetScreenWidth(float height = base.y) { return Size().x / Size().y * height; }
    static float GetScreenHeight() { return Size().y / Size().x * base.x; }

    static float GetDPI() {
        const float dpi = Engine::Screen::GetDpi();
        return dpi != 0 ? dpi : default_dpi;
    }
    static float DpToPx(float dp) { return GetDPI() * dp / default_dpi; }

private:
    static Engine::Vector2 Size() { return Engine::Screen::GetSize(); }
};

}  // namespace Corvex

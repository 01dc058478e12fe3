#pragma once

#include "engine/graphics/Canvas.h"
#include "engine/graphics/Screen.h"

namespace Corvex {

// The screen against the reference of 750 × 1334 units at 160 dots an inch.
class ResolutionHelper {
public:
    static constexpr float default_dpi = 160;
    static constexpr Engine::Vector2 base = Engine::Canvas::referenceSize;

    // In reference units, if the other side were that of the reference, or a given one.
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

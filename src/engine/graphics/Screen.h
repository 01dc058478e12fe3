#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/core/Math.h"

namespace Engine {

// The game's screen: a window, or a virtual screen if there is no display.
class Screen {
public:
    static Vector2 GetSize();    // pixels
    static Rect GetSafeArea();   // the part without notches and system bars
    static float GetDpi();

    static void SetSize(Vector2 size);
    static void SetSafeArea(Rect area);
    static void SetDpi(float dpi);

    // Take a screenshot. ReadPixels() returns 4 bytes per pixel, from the upper left.
    static std::vector<std::uint8_t> ReadPixels();
    static bool Save(const std::string& pngPath);
};

}  // namespace Engine

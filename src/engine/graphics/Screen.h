#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/core/Math.h"

namespace Engine {

// The window, or what stands for it where there is no display.
class Screen {
public:
    static Vector2 GetSize();    // pixels
    static Rect GetSafeArea();   // free of notches and system bars
    static float GetDpi();

    static void SetSize(Vector2 size);
    static void SetSafeArea(Rect area);
    static void SetDpi(float dpi);

    // The screen as it is now, 4 bytes a pixel from the upper left; or written as a picture.
    static std::vector<std::uint8_t> ReadPixels();
    static bool Save(const std::string& pngPath);
};

}  // namespace Engine

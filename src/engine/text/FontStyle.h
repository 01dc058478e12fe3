#pragma once

#include <string>
#include <string_view>

#include "engine/core/Math.h"

namespace Engine {

class Fields;

// A style for texts, defined in assets/fonts/styles.xml. Lengths are relative to the font size.
struct FontStyle {
    std::string name;
    std::string family = "Quicksand";     // may be followed by fallback fonts, separated by commas
    int weight = 700;
    float spacing = 0;                    // additional space between letters
    float fatness = 0;                    // makes letters bolder than the font's own weight

    Color color;                          // colour at the top of the letters
    Color lowerColor = Color::Clear();    // colour at the bottom; if transparent, `color` is used everywhere

    float outline = 0;
    Color outlineColor = Color::Black();
    Color shadowColor = Color::Clear();
    Vector2 shadowOffset = {0, -0.08f};
    float shadowBlur = 0;

    static const FontStyle& Get(std::string_view name);   // if the name is unknown, logs an error and returns "Body"

    void Describe(Fields& fields);
};

}  // namespace Engine

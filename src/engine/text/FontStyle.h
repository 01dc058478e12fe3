#pragma once

#include <string>
#include <string_view>

#include "engine/core/Math.h"

namespace Engine {

class Fields;

// The look of a lettering, authored in assets/fonts/styles.xml. Lengths are shares of the font size.
struct FontStyle {
    std::string name;
    std::string family = "Quicksand";     // with those that stand in for missing letters, between commas
    int weight = 700;
    float spacing = 0;                    // between letters
    float fatness = 0;                    // thickens them beyond what the typeface has

    Color color;                          // from the top …
    Color lowerColor = Color::Clear();    // … to the bottom; the same if clear

    float outline = 0;
    Color outlineColor = Color::Black();
    Color shadowColor = Color::Clear();
    Vector2 shadowOffset = {0, -0.08f};
    float shadowBlur = 0;

    static const FontStyle& Get(std::string_view name);   // "Body" if there is none of that name, which is logged once

    void Describe(Fields& fields);
};

}  // namespace Engine

#pragma once

#include <cstdint>
#include <map>
#include <memory>

#include "engine/graphics/Sprite.h"

typedef struct _cairo_scaled_font cairo_scaled_font_t;
typedef struct _PangoFont PangoFont;

namespace Engine {

// A font in one weight and style. Draws each letter once per size and look, and caches it as a white picture that can
// be tinted. Texts that often change, such as counters, therefore need no new pictures. Outlines can be drawn behind
// all letters of a text, because each letter is a separate picture.
class Typeface {
public:
    static Typeface& Get(PangoFont* font);

    struct Look {
        float size;           // pixels
        float fatness = 0;    // pixels by which the letter is enlarged on each side
        float blur = 0;

        auto operator<=>(const Look&) const = default;
    };
    struct Letter {
        SpriteRef sprite;     // null for spaces
        Rect place;           // in pixels, relative to the letter's origin on the baseline
        int usedAt = 0;       // the last frame in which it was drawn
    };
    std::shared_ptr<const Letter> Draw(std::uint32_t glyph, Look look);

    const std::string& GetFamily() const { return family; }
    bool IsColored() const { return isColored; }   // true for emoji, which aren't tinted or outlined

    Typeface(std::string family, cairo_scaled_font_t* font);

private:
    static std::map<std::string, Typeface, std::less<>>& GetAll();
    static void ForgetUnusedOfAllTypefaces(int frames);   // deletes letters that weren't drawn for this many frames

    std::string family;
    cairo_scaled_font_t* font;   // Draw() changes the size as needed
    bool isColored = false;
    std::map<std::pair<std::uint32_t, Look>, std::shared_ptr<Letter>> letters;
};

}  // namespace Engine

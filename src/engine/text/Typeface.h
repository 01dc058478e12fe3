#pragma once

#include <cstdint>
#include <map>
#include <memory>

#include "engine/graphics/Sprite.h"

typedef struct _cairo_scaled_font cairo_scaled_font_t;
typedef struct _PangoFont PangoFont;

namespace Engine {

// One cut of a font, from which letters are drawn once for each size and kept. A letter is a white shape to be tinted,
// in its own picture: so a counter costs nothing while it runs, and an outline lies below the neighbours of its letter.
class Typeface {
public:
    static Typeface& Get(PangoFont* font);

    struct Look {
        float size;           // pixels
        float fatness = 0;    // pixels by which its edge is moved out
        float blur = 0;

        auto operator<=>(const Look&) const = default;
    };
    struct Letter {
        SpriteRef sprite;     // none if there is nothing to see
        Rect place;           // in pixels around its origin on the baseline, upwards
        int usedAt = 0;       // frame
    };
    std::shared_ptr<const Letter> Draw(std::uint32_t glyph, Look look);

    const std::string& GetFamily() const { return family; }
    bool IsColored() const { return isColored; }   // emoji: pictures, to be neither tinted nor outlined

    Typeface(std::string family, cairo_scaled_font_t* font);

private:
    static void ForgetUnused(int frames);   // letters that were last drawn longer ago

    std::string family;
    cairo_scaled_font_t* font;   // of some size
    bool isColored = false;
    std::map<std::pair<std::uint32_t, Look>, std::shared_ptr<Letter>> letters;
};

}  // namespace Engine

#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/graphics/Sprite.h"
#include "engine/text/FontStyle.h"

namespace Engine {

// What tags change about a stretch of text.
struct TextFormat {
    const FontStyle* font = nullptr;   // that of the whole text if none
    float sizeShare = 1;               // of the text's size …
    float size = 0;                    // … or this one, if not 0
    bool isBold = false, isItalic = false, isUnderlined = false;
    std::optional<Color> color;        // instead of the font's own
    float alpha = 1;
    int link = -1;
    SpriteRef picture;                 // stands for the whole stretch

    bool operator==(const TextFormat&) const = default;
};

// A text taken apart: what is read, and the formats of its stretches.
struct MarkedText {
    // Stands in the text for a picture.
    static constexpr std::string_view pictureMark = "\uFFFC";

    std::string text;
    struct Stretch {
        std::size_t end;               // byte after its last one
        TextFormat format;
    };
    std::vector<Stretch> stretches;
    std::vector<std::string> links;

    // Stands before digits that are no amount, in escaped texts: those of a name, for example.
    static constexpr std::string_view noAmount = "&;";

    // Tags that it doesn't know stay as they stand, as "<3" does.
    static MarkedText Parse(std::string_view markup);
    static std::string Escape(std::string_view text);

    const TextFormat& GetFormat(std::size_t byte) const;
};

}  // namespace Engine

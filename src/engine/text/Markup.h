#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/graphics/Sprite.h"
#include "engine/text/FontStyle.h"

namespace Engine {

// The format of a part of a text, as set by tags.
struct TextFormat {
    const FontStyle* font = nullptr;   // null for the font of the whole text
    float sizeShare = 1;               // relative to the size of the whole text
    float size = 0;                    // absolute size; 0 to use sizeShare
    bool isBold = false, isItalic = false, isUnderlined = false;
    std::optional<Color> color;        // overrides the font's colour
    float alpha = 1;
    int link = -1;                     // index of MarkedText::links
    SpriteRef picture;                 // shown instead of the text

    bool operator==(const TextFormat&) const = default;
};

// A text without its tags, and the format of each part.
struct MarkedText {
    // A character in `text` that represents a picture.
    static constexpr std::string_view pictureMark = "\uFFFC";

    std::string text;
    struct Stretch {
        std::size_t end;               // byte position in `text` where this part ends
        TextFormat format;
    };
    std::vector<Stretch> stretches;
    std::vector<std::string> links;

    // Escape() adds this in front of numbers. It prevents GroupDigits() from changing numbers in names, for example.
    static constexpr std::string_view noAmount = "&;";

    // Unknown tags remain part of the text, for example "<3".
    static MarkedText Parse(std::string_view markup);
    static std::string Escape(std::string_view text);

    const TextFormat& GetFormat(std::size_t byte) const;
};

}  // namespace Engine

#pragma once

#include <vector>

#include "engine/text/Markup.h"

namespace Engine {

class Typeface;

// A text broken into lines. Everything lies in the units of its font size, around the point where its first baseline
// meets the left, the middle or the right of its room, whichever it is aligned to.
struct TextLayout {
    struct Request {
        const FontStyle* font = nullptr;
        float fontSize = 36;
        float width = 0;            // no limit if 0
        float alignment = 0;        // 0, 0.5 or 1 from the left
        float lineSpacing = 1;
        bool breaksWords = true;    // those that are wider than the room
        int mostLines = 0;          // no limit if 0; what is longer ends in an ellipsis

        bool operator==(const Request&) const = default;
    };
    TextLayout() = default;
    TextLayout(const MarkedText& text, const Request& request);

    struct Glyph {
        Typeface* typeface;
        std::uint32_t index;
        Vector2 origin;
        float size;
        const FontStyle* font;
        const TextFormat* format;
        std::size_t byte;           // of the text, where what it shows begins
        float width;
    };
    struct Area {                   // of a picture, a link or a line below text
        Rect place;
        const TextFormat* format;
    };
    std::vector<Glyph> glyphs;
    std::vector<Area> pictures, links, underlines;
    float ascent = 0, descent = 0;  // of the first line, and of all below its baseline
    float width = 0;
    int lineCount = 0;
    std::size_t end = 0;            // of the text, in bytes

    Vector2 GetSize() const { return {width, ascent + descent}; }
    std::size_t GetByteAt(Vector2 point) const;   // before which a caret stands that is set there

    // Scripts that share letters draw them in the way of this language: "ja", "zh-CN".
    static void SetLanguage(const std::string& language);
    static const std::string& GetLanguage();
    static int GetLanguageRevision();
};

}  // namespace Engine

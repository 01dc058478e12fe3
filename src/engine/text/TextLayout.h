#pragma once

#include <vector>

#include "engine/text/Markup.h"

namespace Engine {

class Typeface;

// A text that is divided into lines. All positions are relative to a point on the first baseline. Depending on the
// alignment, this point is at the left, in the middle or at the right of the available width. Lengths have the same
// unit as the font size.
struct TextLayout {
    struct Request {
        const FontStyle* font = nullptr;
        float fontSize = 36;
        float width = 0;            // 0 for no limit
        float alignment = 0;        // 0: left; 0.5: centre; 1: right
        float lineSpacing = 1;
        bool breaksWords = true;    // splits words that are wider than `width`
        int maxLines = 0;           // 0 for no limit; longer texts end with an ellipsis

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
        std::size_t byte;           // byte position in the text
        float width;
    };
    struct Area {                   // a picture, a link or an underline
        Rect place;
        const TextFormat* format;
    };
    std::vector<Glyph> glyphs;
    std::vector<Area> pictures, links, underlines;
    float ascent = 0, descent = 0;  // height of the whole text above and below the first baseline
    float width = 0;
    int lineCount = 0;
    std::size_t end = 0;            // length of the text in bytes

    Vector2 GetSize() const { return {width, ascent + descent}; }
    std::size_t GetByteAt(Vector2 point) const;   // where a click at `point` should place the caret

    // The language, for example "ja" or "zh-CN". It decides where lines can end, and how amounts are written. It also selects
    // the form of letters that have the same code in Chinese and Japanese, but look different.
    static void SetLanguage(const std::string& language);
    static const std::string& GetLanguage();
    static int GetLanguageRevision();
};

}  // namespace Engine

#include "engine/text/TextLayout.h"

#include <pango/pangocairo.h>
#include <unicode/uscript.h>

#include <algorithm>
#include <map>

#include "engine/text/LineEnds.h"
#include "engine/text/Typeface.h"

namespace Engine {
namespace {

// Pango rounds to whole numbers. To be precise enough, it always uses this font size, and the results are scaled.
constexpr float pangoFontSize = 64;
constexpr float pictureHeight = 1.12f, pictureCenter = 0.35f;   // relative to the font size; the centre is above the baseline
constexpr float underlineHeight = 0.07f, underlineDepth = 0.17f;

int languageRevision = 0;

std::string layoutLanguage;

// Creates the object that all texts share. See GetContext().
PangoContext* MakeContext() {
    PangoContext* context = pango_font_map_create_context(pango_cairo_font_map_get_default());
    pango_context_set_base_dir(context, PANGO_DIRECTION_LTR);   // all languages of the game run from left to right

    // Usually, letters are moved and changed a little, so that they fit the pixels of the screen (hinting). That makes no sense
    // here, because each text is measured in the same size, and then scaled to its real size.
    pango_context_set_round_glyph_positions(context, false);
    cairo_font_options_t* options = cairo_font_options_create();
    cairo_font_options_set_hint_style(options, CAIRO_HINT_STYLE_NONE);
    cairo_font_options_set_hint_metrics(options, CAIRO_HINT_METRICS_OFF);
    pango_cairo_context_set_font_options(context, options);
    cairo_font_options_destroy(options);
    return context;
}

// Pango is the library that divides texts into lines, and finds the place of each letter. Returns its object that all texts share.
// It knows the player's language, for example.
PangoContext* GetContext() {
    static PangoContext* const context = MakeContext();
    return context;
}

// Returns whether a text is written in Cyrillic or Chinese letters, for example. Such a text doesn't use the first font of its
// style, which has hardly any letters but Latin ones. Otherwise, only digits and signs would have that font, and would look
// different from the letters beside them.
bool IsNonLatin(const std::string& text) {
    const bool isLatinUsual = pango_language_includes_script(pango_context_get_language(GetContext()), PANGO_SCRIPT_LATIN);
    bool hasOtherLetters = false;
    const char* end = text.c_str() + text.size();
    for (const char* at = text.c_str(); at < end; at = g_utf8_next_char(at)) {   // an incomplete last character leads beyond `end`
        UErrorCode error = U_ZERO_ERROR;
        switch (uscript_getScript(static_cast<UChar32>(g_utf8_get_char(at)), &error)) {
            case USCRIPT_COMMON:   // digits and signs
            case USCRIPT_INHERITED: break;
            case USCRIPT_LATIN:
                if (isLatinUsual) return false;   // for example an English sentence with a Russian name
                break;
            default: hasOtherLetters = true;
        }
    }
    return hasOtherLetters;
}

// Chinese letters and signs look different in China, Taiwan, Japan and Korea. Returns the font for the player's language, or an
// empty text if the language has no such letters. The library Pango finds this font by itself, but not always: it treats a wide
// sign such as "！" as English if it follows a Latin word, and then uses the Japanese font.
std::string_view GetRegionalFont() {
    static const std::map<std::string_view, std::string_view> fonts = {
        {"zh-CN", "Noto Sans CJK SC"}, {"zh-TW", "Noto Sans CJK TC"}, {"ja", "Noto Sans CJK JP"}, {"ko", "Noto Sans CJK KR"}};
    const auto found = fonts.find(layoutLanguage);
    return found == fonts.end() ? "" : found->second;
}

// Tells Pango which fonts to use for a part of a text. `skipsFirst` leaves out the first font of the style, which has hardly any
// letters but Latin ones.
PangoFontDescription* Describe(const FontStyle& font, const TextFormat& format, float size, bool skipsFirst = false) {
    PangoFontDescription* description = pango_font_description_new();
    const std::size_t firstComma = skipsFirst ? font.family.find(',') : font.family.npos;
    std::string families = font.family.substr(firstComma == font.family.npos ? 0 : firstComma + 1);
    if (const std::string_view regional = GetRegionalFont(); !regional.empty()) families.append(", ").append(regional);
    pango_font_description_set_family(description, families.c_str());
    pango_font_description_set_weight(
        description, static_cast<PangoWeight>(format.isBold ? std::max(700, font.weight) : font.weight));
    if (format.isItalic) pango_font_description_set_style(description, PANGO_STYLE_ITALIC);
    pango_font_description_set_absolute_size(description, size * PANGO_SCALE);
    return description;
}

// The height of lines, relative to the font size. It always depends on the style's first font, even if letters come
// from fallback fonts.
struct Metrics {
    float ascent, descent;
};

// Returns how far a style's lines reach above and below the baseline, relative to the font size. Measures each style only once,
// and recognizes it by its address, because styles are never destroyed.
Metrics GetMetrics(const FontStyle& font) {
    static std::map<const FontStyle*, Metrics> known;
    const auto [found, isNew] = known.try_emplace(&font);
    if (isNew) {
        PangoFontDescription* description = Describe(font, /*format=*/{}, pangoFontSize);
        PangoFont* loaded = pango_context_load_font(GetContext(), description);
        PangoFontMetrics* metrics = pango_font_get_metrics(loaded, nullptr);
        found->second = {pango_font_metrics_get_ascent(metrics) / (pangoFontSize * PANGO_SCALE),
                         pango_font_metrics_get_descent(metrics) / (pangoFontSize * PANGO_SCALE)};
        pango_font_metrics_unref(metrics);
        g_object_unref(loaded);
        pango_font_description_free(description);
    }
    return found->second;
}

class Builder {
public:
    Builder(const MarkedText& text, const TextLayout::Request& request, TextLayout& result)
        : text(text), request(request), result(result), unitsPerPangoUnit(request.fontSize / pangoFontSize / PANGO_SCALE),
          isNonLatin(IsNonLatin(text.text)) {}

    // Divides the text into lines, and adds all of their letters to the result. The library Pango does most of the work.
    void Build() {
        PangoLayout* layout = pango_layout_new(GetContext());
        const bool isWidthLimited = request.width > 0;
        SetText(layout);
        if (isWidthLimited) pango_layout_set_width(layout, std::max(1, static_cast<int>(request.width / unitsPerPangoUnit)));
        pango_layout_set_auto_dir(layout, false);   // otherwise, a sentence that begins with an Arabic name would be turned around
        SetFont(layout);
        // In some languages, such as Japanese, lines should only end between phrases. Pango doesn't know this rule. None of these
        // languages is written in Latin letters. So a Latin text is something else, for example the name of a player.
        const bool forbidsLineEndsInPhrases = isNonLatin && isWidthLimited;
        SetAttributes(layout, forbidsLineEndsInPhrases);
        if (request.breaksWords && isWidthLimited && IsTooWide(layout)) SplitWords(layout);
        BalanceLines(layout);

        for (GSList* at = pango_layout_get_lines_readonly(layout); at; at = at->next) {
            AddLine(*static_cast<PangoLayoutLine*>(at->data));
        }
        g_object_unref(layout);
    }

private:
    // Tells the library Pango the text, and the number of lines after which it is cut off with an ellipsis.
    void SetText(PangoLayout* layout) const {
        std::string letters = text.text;
        if (request.maxLines > 0) {
            std::ranges::replace(letters, '\n', ' ');   // joins all paragraphs, because Pango counts the lines of each separately
            pango_layout_set_height(layout, -request.maxLines);   // for Pango, a negative height is a number of lines
            pango_layout_set_ellipsize(layout, PANGO_ELLIPSIZE_END);
        }
        pango_layout_set_text(layout, letters.data(), static_cast<int>(letters.size()));
    }

    void SetFont(PangoLayout* layout) const {
        PangoFontDescription* description = Describe(*request.font, /*format=*/{}, pangoFontSize, isNonLatin);
        pango_layout_set_font_description(layout, description);
        pango_font_description_free(description);
    }

    static bool IsTooWide(PangoLayout* layout) {
        PangoRectangle all;
        pango_layout_get_extents(layout, nullptr, &all);
        return all.width > pango_layout_get_width(layout);
    }

    // Called if a word is wider than a line. Allows the library Pango to divide such words.
    void SplitWords(PangoLayout* layout) const {
        // In some languages, such as Japanese, lines should only end between phrases. Build() has told Pango so. But phrases that
        // are too wide must be divided, too.
        if (isNonLatin) SetAttributes(layout, /*forbidsLineEndsInPhrases=*/false);

        // The mode WORD_CHAR only divides words that are too wide. But with this mode, Pango aborts the program if a line may end
        // in the middle of a character, for example between a space and an accent. Then use a mode that may divide all words.
        int count = 0;
        const PangoLogAttr* places = pango_layout_get_log_attrs_readonly(layout, &count);
        const bool isSafe = std::none_of(places, places + count, [](auto& at) { return at.is_line_break && !at.is_char_break; });
        pango_layout_set_wrap(layout, isSafe ? PANGO_WRAP_WORD_CHAR : PANGO_WRAP_CHAR);
    }

    // A centered text of a few lines looks odd if the last one is much shorter than the others. In that case, this makes all lines
    // narrower, as far as that needs no additional line. So they get a similar length.
    void BalanceLines(PangoLayout* layout) const {
        constexpr int maxLines = 6, steps = 5;
        const int lineCount = pango_layout_get_line_count(layout);
        const bool isCentered = request.width > 0 && request.alignment == 0.5f;
        if (!isCentered || lineCount < 2 || lineCount > maxLines || !IsLastLineShort(layout)) return;

        const PangoWrapMode wrap = pango_layout_get_wrap(layout);
        pango_layout_set_wrap(layout, PANGO_WRAP_WORD);   // narrower lines must not divide words
        // Finds the smallest width by binary search: between a width that is enough, and one that is too narrow.
        int enough = pango_layout_get_width(layout), tooNarrow = enough / 2;
        for (int step = 0; step < steps; ++step) {
            const int middle = (enough + tooNarrow) / 2;
            pango_layout_set_width(layout, middle);
            const bool fits = pango_layout_get_line_count(layout) == lineCount && !IsTooWide(layout);
            if (fits) {
                enough = middle;
            } else {
                tooNarrow = middle;
            }
        }
        pango_layout_set_width(layout, enough);
        pango_layout_set_wrap(layout, wrap);
    }

    // Returns whether the last line is much shorter than the longest one.
    static bool IsLastLineShort(PangoLayout* layout) {
        constexpr float shortLine = 0.4f;
        const int lastIndex = pango_layout_get_line_count(layout) - 1;
        PangoRectangle last, all;
        pango_layout_line_get_extents(pango_layout_get_line_readonly(layout, lastIndex), nullptr, &last);
        pango_layout_get_extents(layout, nullptr, &all);
        return static_cast<float>(last.width) <= shortLine * static_cast<float>(all.width);
    }

    const FontStyle& GetFont(const TextFormat& format) const { return format.font ? *format.font : *request.font; }
    float GetSize(const TextFormat& format) const {
        return format.size > 0 ? format.size : request.fontSize * format.sizeShare;
    }

    // Tells the library Pango how each part of the text looks, because parts can have different fonts and sizes. In some languages,
    // such as Japanese, lines should only end between phrases. `forbidsLineEndsInPhrases` tells Pango where that is.
    void SetAttributes(PangoLayout* layout, bool forbidsLineEndsInPhrases) const {
        PangoAttrList* attributes = pango_attr_list_new();
        std::size_t begin = 0;
        for (const auto& [end, format] : text.stretches) {
            AddFormat(attributes, begin, end, format);
            begin = end;
        }
        if (forbidsLineEndsInPhrases) ForbidLineEndsInPhrases(attributes);
        pango_layout_set_attributes(layout, attributes);
        pango_attr_list_unref(attributes);
    }

    // Tells the library Pango how a part of the text looks. Pango always works with the font size `pangoFontSize`, and its results
    // are scaled later. So sizes must be relative to that one.
    void AddFormat(PangoAttrList* attributes, std::size_t begin, std::size_t end, const TextFormat& format) const {
        const float size = GetSize(format) / request.fontSize * pangoFontSize;
        PangoFontDescription* description = Describe(GetFont(format), format, size, isNonLatin);
        AddAttribute(attributes, begin, end, pango_attr_font_desc_new(description));
        pango_font_description_free(description);
        if (const float spacing = GetFont(format).spacing; spacing != 0) {
            const int pangoSpacing = static_cast<int>(spacing * size * PANGO_SCALE);
            AddAttribute(attributes, begin, end, pango_attr_letter_spacing_new(pangoSpacing));
        }
        if (format.picture) {   // this part is a single character, in place of which a picture is shown
            const Vector2 shape = GetPictureSize(*format.picture, size) * static_cast<float>(PANGO_SCALE);
            const int width = static_cast<int>(shape.x), height = static_cast<int>(shape.y);
            const PangoRectangle place = {0, -height, width, height};
            AddAttribute(attributes, begin, end, pango_attr_shape_new(&place, &place));
        }
    }

    // Adds something that the library Pango must know about a part of the text. `begin` and `end` are byte positions.
    static void AddAttribute(PangoAttrList* attributes, std::size_t begin, std::size_t end, PangoAttribute* attribute) {
        attribute->start_index = static_cast<guint>(begin);
        attribute->end_index = static_cast<guint>(end);
        pango_attr_list_insert(attributes, attribute);
    }

    // In some languages, such as Japanese, lines should only end between phrases. Forbids the library Pango to end them elsewhere.
    void ForbidLineEndsInPhrases(PangoAttrList* attributes) const {
        std::size_t begin = 0;
        for (const std::size_t end : FindLineEnds(text.text, layoutLanguage)) {
            // Each phrase needs its own attribute. Pango still allows that a line ends where two attributes meet.
            AddAttribute(attributes, begin, end, pango_attr_allow_breaks_new(false));
            begin = end;
        }
    }

    static Vector2 GetPictureSize(const Sprite& picture, float size) {
        const float height = size * pictureHeight;
        return {picture.size.y > 0 ? height * picture.size.x / picture.size.y : height, height};
    }

    // Returns how far the letters of a line reach above and below the baseline, on which they stand. The largest letters decide
    // that. A line consists of runs. These are parts in which all letters have the same font and size.
    Metrics GetHeight(const PangoLayoutLine& line) const {
        const bool isEmpty = !line.runs;
        if (isEmpty) {
            const Metrics metrics = GetMetrics(*request.font);
            return {metrics.ascent * request.fontSize, metrics.descent * request.fontSize};
        }
        Metrics height = {0, 0};
        for (GSList* at = line.runs; at; at = at->next) {
            const auto& run = *static_cast<PangoGlyphItem*>(at->data);
            const TextFormat& format = text.GetFormat(run.item->offset);
            const Metrics metrics = GetMetrics(GetFont(format));
            height.ascent = std::max(height.ascent, metrics.ascent * GetSize(format));
            height.descent = std::max(height.descent, metrics.descent * GetSize(format));
        }
        return height;
    }

    float GetWidth(const PangoLayoutLine& line) const {
        float width = 0;
        for (GSList* at = line.runs; at; at = at->next) {
            const auto& run = *static_cast<PangoGlyphItem*>(at->data);
            width += pango_glyph_string_get_width(run.glyphs) * unitsPerPangoUnit;
        }
        return width;
    }

    // Adds a line below the previous ones. Letters stand on the baseline of their line. The first baseline is at the height 0.
    void AddLine(const PangoLayoutLine& line) {
        const Metrics height = GetHeight(line);
        const bool isFirst = result.lineCount == 0;
        if (isFirst) {
            result.ascent = height.ascent;
        } else {
            baseline -= (lastDescent + height.ascent) * request.lineSpacing;
        }
        lastDescent = height.descent;
        result.descent = height.descent - baseline;   // from the first baseline to the end of this line
        ++result.lineCount;

        const float width = GetWidth(line);
        result.width = std::max(result.width, width);
        float x = -width * request.alignment;   // a centered line, for example, begins half of its width before 0
        for (GSList* at = line.runs; at; at = at->next) AddRun(*static_cast<PangoGlyphItem*>(at->data), x);
    }

    // Adds a run: a part of a line in which all letters have the same font and format. `x` is the left end of the run. This
    // function moves it to the right end, where the next run begins.
    void AddRun(const PangoGlyphItem& run, float& x) {
        const float left = x;
        const TextFormat& format = text.GetFormat(run.item->offset);
        Typeface* const typeface = format.picture ? nullptr : &Typeface::Get(run.item->analysis.font);
        for (int i = 0; i < run.glyphs->num_glyphs; ++i) {
            if (typeface) {
                AddLetter(run, i, format, *typeface, x);
            } else {
                AddPicture(format, x);   // the text has a special character where the picture belongs
            }
            x += run.glyphs->glyphs[i].geometry.width * unitsPerPangoUnit;
        }
        const float width = x - left, size = GetSize(format);
        if (format.link >= 0) {
            const Rect touchArea = {{left, baseline - 0.25f * size}, {width, 1.2f * size}};   // the whole height of the line
            result.links.push_back({touchArea, &format});
        }
        if (format.isUnderlined) {
            const Rect underline = {{left, baseline - underlineDepth * size}, {width, underlineHeight * size}};
            result.underlines.push_back({underline, &format});
        }
    }

    // Adds a letter. `index` is its number in the run, and `x` its left end.
    void AddLetter(const PangoGlyphItem& run, int index, const TextFormat& format, Typeface& typeface, float x) {
        const PangoGlyphInfo& glyph = run.glyphs->glyphs[index];
        const bool isVisible = glyph.glyph != PANGO_GLYPH_EMPTY && !(glyph.glyph & PANGO_GLYPH_UNKNOWN_FLAG);
        if (!isVisible) return;   // no font has this letter, for example
        const auto& place = glyph.geometry;
        const Vector2 origin = {x + place.x_offset * unitsPerPangoUnit, baseline - place.y_offset * unitsPerPangoUnit};
        const std::size_t byte = run.item->offset + run.glyphs->log_clusters[index];   // where the letter is in the text
        result.glyphs.push_back({.typeface = &typeface,
                                 .index = glyph.glyph,
                                 .origin = origin,
                                 .size = GetSize(format),
                                 .font = &GetFont(format),
                                 .format = &format,
                                 .byte = byte,
                                 .width = place.width * unitsPerPangoUnit});
    }

    // Adds a small picture between the letters, such as a coin. `x` is its left end.
    void AddPicture(const TextFormat& format, float x) {
        const float fontSize = GetSize(format);
        const Vector2 size = GetPictureSize(*format.picture, fontSize);
        const float bottom = baseline + fontSize * pictureCenter - size.y / 2;
        result.pictures.push_back({{{x, bottom}, size}, &format});
    }

    const MarkedText& text;
    const TextLayout::Request& request;
    TextLayout& result;
    const float unitsPerPangoUnit;
    const bool isNonLatin;
    float baseline = 0, lastDescent = 0;   // of the last line that was added
};

// Returns the letter that is nearest to a point, or null if there are no letters. Prefers letters in the same line.
const TextLayout::Glyph* FindNearest(const std::vector<TextLayout::Glyph>& glyphs, Vector2 point) {
    constexpr float middle = 0.3f, halfLine = 0.6f;   // the middle of a line above its baseline, and half of its height
    constexpr float otherLine = 1000;                 // makes letters in other lines seem far away
    const TextLayout::Glyph* nearest = nullptr;
    float leastDistance = 0;
    for (const TextLayout::Glyph& glyph : glyphs) {
        const Vector2 center = glyph.origin + Vector2(glyph.width / 2, middle * glyph.size);
        const Vector2 away = glm::abs(center - point);
        const float beyondLine = std::max(away.y - halfLine * glyph.size, 0.0f);
        const float distance = away.x + otherLine * beyondLine;
        if (!nearest || distance < leastDistance) {
            nearest = &glyph;
            leastDistance = distance;
        }
    }
    return nearest;
}

}  // namespace

TextLayout::TextLayout(const MarkedText& text, const Request& request) : end(text.text.size()) {
    Builder(text, request, *this).Build();
}

// Called when the player taps a text that they are typing. Returns where the caret belongs, as a byte position in the text: before
// or behind the letter that is nearest to `point`.
std::size_t TextLayout::GetByteAt(Vector2 point) const {
    const Glyph* nearest = FindNearest(glyphs, point);
    if (!nearest) return end;   // the text is empty
    // The left half of a letter stands for the place before it, and the right half for the place behind it. That is also done in
    // texts that run to the left, such as Arabic.
    const bool isLeftHalf = point.x < nearest->origin.x + nearest->width / 2;
    if (isLeftHalf) return nearest->byte;
    // The place behind a letter is where the next letter of the text begins. That needn't be the next one on the screen.
    std::size_t next = end;
    for (const Glyph& glyph : glyphs) {
        if (glyph.byte > nearest->byte) next = std::min(next, glyph.byte);
    }
    return next;
}

void TextLayout::SetLanguage(const std::string& language) {
    pango_context_set_language(GetContext(), pango_language_from_string(language.c_str()));
    layoutLanguage = language;
    ++languageRevision;
}

const std::string& TextLayout::GetLanguage() { return layoutLanguage; }
int TextLayout::GetLanguageRevision() { return languageRevision; }

}  // namespace Engine

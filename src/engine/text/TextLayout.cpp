#include "engine/text/TextLayout.h"

#include <pango/pangocairo.h>
#include <unicode/uchar.h>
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

// Returns what all texts have in common for Pango, the library that divides texts into lines and letters.
PangoContext* GetContext() {
    static PangoContext* context = [] {
        PangoContext* made = pango_font_map_create_context(pango_cairo_font_map_get_default());
        cairo_font_options_t* options = cairo_font_options_create();
        // Don't adapt letters and their positions to whole pixels, because texts are scaled after they were laid out.
        cairo_font_options_set_hint_style(options, CAIRO_HINT_STYLE_NONE);
        cairo_font_options_set_hint_metrics(options, CAIRO_HINT_METRICS_OFF);
        pango_cairo_context_set_font_options(made, options);
        cairo_font_options_destroy(options);
        pango_context_set_round_glyph_positions(made, false);
        pango_context_set_base_dir(made, PANGO_DIRECTION_LTR);   // direction of texts that have none themselves, such as numbers
        return made;
    }();
    return context;
}

// Whether a text is written in letters that aren't Latin, such as Cyrillic or Chinese ones. Such a text doesn't use the first font
// of its style, because that font has hardly any letters but Latin ones. Digits and signs would then look different from the
// letters beside them. If the player's language uses Latin letters, a sentence with a foreign name still counts as Latin.
bool IsNonLatin(const std::string& text) {
    const bool isLatinUsual = pango_language_includes_script(pango_context_get_language(GetContext()), PANGO_SCRIPT_LATIN);
    bool hasOtherLetters = false;
    const char* end = text.c_str() + text.size();   // if the last character is incomplete, `at` jumps beyond the end
    for (const char* at = text.c_str(); at < end; at = g_utf8_next_char(at)) {
        UErrorCode error = U_ZERO_ERROR;
        switch (uscript_getScript(static_cast<UChar32>(g_utf8_get_char(at)), &error)) {
            case USCRIPT_COMMON:
            case USCRIPT_INHERITED: break;
            case USCRIPT_LATIN:
                if (isLatinUsual) return false;
                break;
            default: hasOtherLetters = true;
        }
    }
    return hasOtherLetters;
}

// Whether a text goes from left to right. This isn't decided by its first letters, because an English sentence may begin with an
// Arabic name. Texts with pictures always go from left to right, so that a picture in front of an Arabic name stays left of it.
bool IsLeftToRight(const std::string& text) {
    constexpr int weight = 3;   // a left-to-right letter counts 3 times, because an Arabic name may be longer than the rest
    if (text.find(MarkedText::pictureMark) != text.npos) return true;
    int count = 0;
    const char* end = text.c_str() + text.size();
    for (const char* at = text.c_str(); at < end; at = g_utf8_next_char(at)) {
        const auto direction = u_charDirection(static_cast<UChar32>(g_utf8_get_char(at)));
        if (direction == U_LEFT_TO_RIGHT) count += weight;
        if (direction == U_RIGHT_TO_LEFT || direction == U_RIGHT_TO_LEFT_ARABIC) --count;
    }
    return count > 0;
}

// Returns the font that has Chinese letters and signs in the form of the player's region, or an empty text. Pango finds this font
// by itself for letters. But it treats a wide sign after a Latin word, such as "！", as English, and then uses the Japanese font.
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

    // Divides the text into lines, and adds all of their letters to the result. Pango does most of the work.
    void Build() {
        PangoLayout* layout = pango_layout_new(GetContext());
        std::string letters = text.text;
        // Pango limits the lines of each paragraph, and not of the whole text. So all paragraphs are joined.
        if (request.maxLines > 0) std::ranges::replace(letters, '\n', ' ');
        pango_layout_set_text(layout, letters.data(), static_cast<int>(letters.size()));
        if (request.width > 0) pango_layout_set_width(layout, std::max(1, static_cast<int>(request.width / unitsPerPangoUnit)));
        if (IsLeftToRight(text.text)) pango_layout_set_auto_dir(layout, false);   // otherwise, the first letter would decide that
        if (request.maxLines > 0) {
            pango_layout_set_height(layout, -request.maxLines);   // for Pango, a negative height is a number of lines
            pango_layout_set_ellipsize(layout, PANGO_ELLIPSIZE_END);
        }
        PangoFontDescription* description = Describe(*request.font, /*format=*/{}, pangoFontSize, isNonLatin);
        pango_layout_set_font_description(layout, description);
        pango_font_description_free(description);
        const bool forbidsLineEndsInPhrases = isNonLatin && request.width > 0;   // for example in Japanese
        SetAttributes(layout, forbidsLineEndsInPhrases);
        if (request.breaksWords && request.width > 0 && IsTooWide(layout)) SplitWords(layout);
        BalanceLines(layout);

        for (GSList* at = pango_layout_get_lines_readonly(layout); at; at = at->next) {
            AddLine(*static_cast<PangoLayoutLine*>(at->data));
        }
        g_object_unref(layout);
    }

private:
    static bool IsTooWide(PangoLayout* layout) {
        PangoRectangle all;
        pango_layout_get_extents(layout, nullptr, &all);
        return all.width > pango_layout_get_width(layout);
    }

    // Splits words and phrases that are wider than a line. The mode WORD_CHAR leaves all other words whole. But in this mode, Pango
    // aborts the program if a line may end in the middle of a character, for example between a space and an accent. The lines of
    // such a text can end after every character instead.
    void SplitWords(PangoLayout* layout) const {
        // In Chinese and Japanese, for example, Build() has forbidden line ends inside phrases. Allow them again.
        if (isNonLatin) SetAttributes(layout, /*forbidsLineEndsInPhrases=*/false);
        int count = 0;
        const PangoLogAttr* places = pango_layout_get_log_attrs_readonly(layout, &count);
        const bool isSafe = std::none_of(places, places + count, [](auto& at) { return at.is_line_break && !at.is_char_break; });
        pango_layout_set_wrap(layout, isSafe ? PANGO_WRAP_WORD_CHAR : PANGO_WRAP_CHAR);
    }

    // Makes the lines of a centered text narrower if the last line is very short, so that all lines have a similar
    // length.
    void BalanceLines(PangoLayout* layout) const {
        constexpr float shortLine = 0.4f;
        constexpr int maxLines = 6, steps = 5;
        const int lines = pango_layout_get_line_count(layout);
        if (request.width <= 0 || request.alignment != 0.5f || lines < 2 || lines > maxLines) return;
        PangoRectangle last, all;
        pango_layout_line_get_extents(pango_layout_get_line_readonly(layout, lines - 1), nullptr, &last);
        pango_layout_get_extents(layout, nullptr, &all);
        if (static_cast<float>(last.width) > shortLine * static_cast<float>(all.width)) return;

        const PangoWrapMode wrap = pango_layout_get_wrap(layout);
        pango_layout_set_wrap(layout, PANGO_WRAP_WORD);   // narrower lines must not split words
        // A binary search finds the smallest width that needs no additional line.
        int width = pango_layout_get_width(layout), tooNarrow = width / 2;
        for (int step = 0; step < steps; ++step) {
            const int between = (width + tooNarrow) / 2;
            pango_layout_set_width(layout, between);
            pango_layout_get_extents(layout, nullptr, &all);
            const bool fits = pango_layout_get_line_count(layout) == lines && all.width <= between;
            if (fits) {
                width = between;
            } else {
                tooNarrow = between;
            }
        }
        pango_layout_set_width(layout, width);
        pango_layout_set_wrap(layout, wrap);
    }

    const FontStyle& GetFont(const TextFormat& format) const { return format.font ? *format.font : *request.font; }
    float GetSize(const TextFormat& format) const {
        return format.size > 0 ? format.size : request.fontSize * format.sizeShare;
    }

    // Tells Pango the font, size and spacing of each part of the text, and the sizes of pictures. Pango always works with the font
    // size `pangoFontSize`, and its results are then scaled. So all sizes are relative to that.
    void SetAttributes(PangoLayout* layout, bool forbidsLineEndsInPhrases) const {
        PangoAttrList* attributes = pango_attr_list_new();
        std::size_t begin = 0;
        for (const auto& [end, format] : text.stretches) {
            const auto add = [&, end = end](PangoAttribute* attribute) {
                attribute->start_index = static_cast<guint>(begin);
                attribute->end_index = static_cast<guint>(end);
                pango_attr_list_insert(attributes, attribute);
            };
            const float size = GetSize(format) / request.fontSize * pangoFontSize;
            PangoFontDescription* description = Describe(GetFont(format), format, size, isNonLatin);
            add(pango_attr_font_desc_new(description));
            pango_font_description_free(description);
            if (const float spacing = GetFont(format).spacing; spacing != 0) {
                add(pango_attr_letter_spacing_new(static_cast<int>(spacing * size * PANGO_SCALE)));
            }
            if (format.picture) {
                const Vector2 shape = GetPictureSize(*format.picture, size) * static_cast<float>(PANGO_SCALE);
                const PangoRectangle place = {0, -static_cast<int>(shape.y), static_cast<int>(shape.x),
                                              static_cast<int>(shape.y)};
                add(pango_attr_shape_new(&place, &place));
            }
            begin = end;
        }
        if (forbidsLineEndsInPhrases) ForbidLineEndsInPhrases(attributes);
        pango_layout_set_attributes(layout, attributes);
        pango_attr_list_unref(attributes);
    }

    // Prevents lines from ending inside a phrase, for example in Chinese and Japanese. Lines can still end between two phrases,
    // because Pango allows that where two attributes meet.
    void ForbidLineEndsInPhrases(PangoAttrList* attributes) const {
        std::size_t phraseBegin = 0;
        for (const std::size_t phraseEnd : FindLineEnds(text.text, layoutLanguage)) {
            PangoAttribute* noBreaks = pango_attr_allow_breaks_new(false);
            noBreaks->start_index = static_cast<guint>(phraseBegin);
            noBreaks->end_index = static_cast<guint>(phraseEnd);
            pango_attr_list_insert(attributes, noBreaks);
            phraseBegin = phraseEnd;
        }
    }

    static Vector2 GetPictureSize(const Sprite& picture, float size) {
        const float height = size * pictureHeight;
        return {picture.size.y > 0 ? height * picture.size.x / picture.size.y : height, height};
    }

    // Adds a line below the previous ones. Its height depends on the largest letters. A run is a part of the line with the same
    // font and format.
    void AddLine(const PangoLayoutLine& line) {
        ++result.lineCount;
        float ascent = 0, descent = 0, width = 0;
        for (GSList* at = line.runs; at; at = at->next) {
            const auto& run = *static_cast<PangoGlyphItem*>(at->data);
            const TextFormat& format = text.GetFormat(run.item->offset);
            const Metrics metrics = GetMetrics(GetFont(format));
            ascent = std::max(ascent, metrics.ascent * GetSize(format));
            descent = std::max(descent, metrics.descent * GetSize(format));
            width += pango_glyph_string_get_width(run.glyphs) * unitsPerPangoUnit;
        }
        const bool isEmpty = !line.runs;
        if (isEmpty) {
            const Metrics metrics = GetMetrics(*request.font);
            ascent = metrics.ascent * request.fontSize;
            descent = metrics.descent * request.fontSize;
        }
        if (isFirst) {
            result.ascent = ascent;
            baseline = 0;
        } else {
            baseline -= (lastDescent + ascent) * request.lineSpacing;
        }
        isFirst = false;
        lastDescent = descent;
        result.descent = descent - baseline;   // from the first baseline to the end of the last line
        result.width = std::max(result.width, width);

        float x = -width * request.alignment;
        for (GSList* at = line.runs; at; at = at->next) AddRun(*static_cast<PangoGlyphItem*>(at->data), x);
    }

    // Adds the letters of a run, which is a part of a line with the same font and format. Moves `x` to the end of the run.
    void AddRun(const PangoGlyphItem& run, float& x) {
        const float start = x;
        const TextFormat& format = text.GetFormat(run.item->offset);
        const float size = GetSize(format);
        Typeface* typeface = format.picture ? nullptr : &Typeface::Get(run.item->analysis.font);
        for (int i = 0; i < run.glyphs->num_glyphs; ++i) {
            const PangoGlyphInfo& glyph = run.glyphs->glyphs[i];
            const auto& at = glyph.geometry;
            const float width = at.width * unitsPerPangoUnit;
            if (format.picture) {   // the run is a placeholder for a picture
                const Vector2 shape = GetPictureSize(*format.picture, size);
                result.pictures.push_back({{{x, baseline + size * pictureCenter - shape.y / 2}, shape}, &format});
            } else if (glyph.glyph != PANGO_GLYPH_EMPTY && !(glyph.glyph & PANGO_GLYPH_UNKNOWN_FLAG)) {
                const Vector2 origin = {x + at.x_offset * unitsPerPangoUnit, baseline - at.y_offset * unitsPerPangoUnit};
                const std::size_t byte = run.item->offset + run.glyphs->log_clusters[i];
                result.glyphs.push_back({.typeface = typeface,
                                         .index = glyph.glyph,
                                         .origin = origin,
                                         .size = size,
                                         .font = &GetFont(format),
                                         .format = &format,
                                         .byte = byte,
                                         .width = width});
            }
            x += width;
        }
        // Links can be touched at the whole height of a line.
        const Rect touchArea = {{start, baseline - 0.25f * size}, {x - start, 1.2f * size}};
        if (format.link >= 0) result.links.push_back({touchArea, &format});
        if (format.isUnderlined) {
            result.underlines.push_back(
                {{{start, baseline - underlineDepth * size}, {x - start, underlineHeight * size}}, &format});
        }
    }

    const MarkedText& text;
    const TextLayout::Request& request;
    TextLayout& result;
    const float unitsPerPangoUnit;
    const bool isNonLatin;
    bool isFirst = true;
    float baseline = 0, lastDescent = 0;
};

}  // namespace

TextLayout::TextLayout(const MarkedText& text, const Request& request) : end(text.text.size()) {
    Builder(text, request, *this).Build();
}

// Returns the byte position where a click at `point` should place the caret: before or behind the nearest letter.
std::size_t TextLayout::GetByteAt(Vector2 point) const {
    constexpr float middle = 0.3f, halfLine = 0.6f;   // heights above the baseline, relative to the font size
    constexpr float otherLine = 1000;                 // factor for vertical distances, so that the clicked line comes first
    const Glyph* nearest = nullptr;
    float leastDistance = 0;
    for (const Glyph& glyph : glyphs) {
        const Vector2 away = glm::abs(glyph.origin + Vector2(glyph.width / 2, middle * glyph.size) - point);
        const float distance = away.x + otherLine * std::max(away.y - halfLine * glyph.size, 0.0f);
        if (!nearest || distance < leastDistance) {
            nearest = &glyph;
            leastDistance = distance;
        }
    }
    if (!nearest) return end;
    // The left half of a letter always stands for the position before it, in Arabic texts, too.
    const bool isBeforeLetter = point.x < nearest->origin.x + nearest->width / 2;
    if (isBeforeLetter) return nearest->byte;
    // `glyphs` has the order on the screen. In Arabic, for example, the next letter of the text is further left.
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

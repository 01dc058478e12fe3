#include "engine/text/Text.h"

#include "engine/graphics/Batch.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Screen.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/World.h"
#include "engine/text/Amounts.h"
#include "engine/text/TextLayout.h"
#include "engine/text/Typeface.h"
#include "engine/ui/Layout.h"

namespace Engine {

REGISTER_COMPONENT(Text)

namespace {

constexpr float largestLetter = 400;              // pixels; larger letters are created in this size and enlarged
constexpr float gradientHeight = 0.7f;            // height of each letter's colour gradient, relative to the font size
constexpr float sizeStep = 0.5f;                  // precision of automatic font sizes
constexpr float maxOverhangFactor = 1.1f;         // a line may be wider than its room by this factor before it is cut
constexpr float densitySteps = 256;               // the scale of texts is rounded to 1/256, because it always has small errors

// A text has its final size if it stays the same for 4 frames. Two frames aren't enough, because a bouncing text can keep
// the same size for that long.
constexpr int framesUntilRest = 4;

// Each letter is drawn in up to three layers: shadow, outline and face. Lengths are relative to the font size.
struct LetterLayer {
    float fatness = 0, blur = 0;
    Vector2 shift = {0, 0};
    Color upperColor, lowerColor;   // of a gradient; the same if there is none
};

// Returns how much bolder than its font the letter is drawn. Fallback fonts are bold enough, so they don't get the style's
// additional weight.
float GetFatness(const TextLayout::Glyph& glyph) {
    return glyph.font->family.starts_with(glyph.typeface->GetFamily()) ? glyph.font->fatness : 0;
}

// Returns the layer behind a letter, or nothing if its style has no shadow. Emojis never have one.
std::optional<LetterLayer> GetShadow(const TextLayout::Glyph& glyph) {
    const FontStyle& font = *glyph.font;
    if (font.shadowColor.a <= 0 || glyph.typeface->IsColored()) return std::nullopt;
    return LetterLayer{.fatness = GetFatness(glyph) + font.outline,
                       .blur = font.shadowBlur,
                       .shift = font.shadowOffset,
                       .upperColor = font.shadowColor,
                       .lowerColor = font.shadowColor};
}

// Returns the outline of a letter, or nothing if its style has none. Emojis never have one.
std::optional<LetterLayer> GetOutline(const TextLayout::Glyph& glyph) {
    const FontStyle& font = *glyph.font;
    if (font.outline <= 0 || glyph.typeface->IsColored()) return std::nullopt;
    return LetterLayer{
        .fatness = GetFatness(glyph) + font.outline, .upperColor = font.outlineColor, .lowerColor = font.outlineColor};
}

// Each letter is drawn in up to three layers: a shadow, an outline in front of it, and the face, which is the letter itself.
// Returns the face. It always exists. The result is only optional because the functions for the other layers can return nothing.
std::optional<LetterLayer> GetFace(const TextLayout::Glyph& glyph) {
    if (glyph.typeface->IsColored()) return LetterLayer{};   // emojis have their own colours
    // A part of the text can be marked with a colour, such as "<color=yellow>". All other letters have the colours of the font.
    // Some fonts have two colours, which form a gradient from the top of the letter to its bottom.
    const FontStyle& font = *glyph.font;
    const auto& markupColor = glyph.format->color;
    const bool hasGradient = !markupColor && font.lowerColor.a > 0;
    const Color upperColor = markupColor.value_or(font.color);
    return LetterLayer{
        .fatness = GetFatness(glyph), .upperColor = upperColor, .lowerColor = hasGradient ? font.lowerColor : upperColor};
}

// Draws the picture of a letter, or of its outline or shadow. `start` is the point on the baseline where the letter begins, and
// `area` is the place of the picture, relative to this point.
void DrawLetter(Batch& batch, const Sprite* picture, Vector2 start, Rect area, Color upperColor, Color lowerColor) {
    const Vector2 low = start + area.min, high = start + area.GetMax();
    const bool hasGradient = upperColor != lowerColor;
    if (!hasGradient) {
        batch.Draw(picture, {low, area.size}, upperColor);
        return;
    }
    // For a gradient, each corner needs its own colour. The letter then consists of two triangles.
    const Batch::Corner lowerLeft = {low, {0, 0}, lowerColor}, lowerRight = {{high.x, low.y}, {1, 0}, lowerColor};
    const Batch::Corner upperLeft = {{low.x, high.y}, {0, 1}, upperColor}, upperRight = {high, {1, 1}, upperColor};
    const Batch::Corner corners[] = {lowerLeft, lowerRight, upperRight, lowerLeft, upperRight, upperLeft};
    batch.DrawTriangles(picture, corners);
}

}  // namespace

// The cached results of each step: the parsed markup, the lines, and the letters for the current zoom. A step is only
// repeated if its input has changed.
struct Text::Layout {
    std::string markup;
    MarkedText parsedText;

    Options options = {};
    Rect room;
    TextLayout lines;
    Vector2 origin = {0, 0};
    bool isPlaced = false;

    struct Part {
        std::shared_ptr<const Typeface::Letter> letter;
        Vector2 baseline;                         // position of the letter on the baseline
        Rect area;                                // the letter's rectangle, relative to `baseline`
        Color upperColor, lowerColor;             // of a gradient
    };
    std::vector<Part> parts;                      // from back to front
    float density = 0, lastDensity = 0;           // screen pixels per unit of the text
    int restedFrames = 0;
    int lastRevision = -1;                        // revision of the text's Transform

    void Place();
    float FindSize(TextLayout::Request request, Vector2 size) const;
    void Cut(TextLayout::Request request, Vector2 size);
    void ChooseDensity(float sharpDensity);
    void Compose();
    void AddPart(const TextLayout::Glyph& glyph, const LetterLayer& layer);
};

std::function<std::string(const std::string&)> Text::translate;

Text::Text() : layout(std::make_unique<Layout>()) {}
Text::~Text() = default;

// Lists what templates can set. Their field "text" is the key of a translation.
void Text::Describe(Fields& fields) {
    Graphic::Describe(fields);
    fields("text", key);
    LIST_FIELDS(fields, markup, font, fontSize, alignment, anchor, wraps, autoSize, minSize, maxSize, margins, lineSpacing);
}

// Runs after a template, an animation or this class has changed a field. A new key is translated, and the layout above the text is
// told that the text may need another size.
void Text::OnFieldsChanged() {
    if (key != translatedKey) {
        translatedKey = key;
        if (!key.empty()) markup = translate ? translate(key) : key;
    }
    if (layout->markup != markup || layout->options != GetOptions()) NotifyLayoutChanged();
}

void Text::NotifyLayoutChanged() const {
    const SceneObject* parent = GetObject().GetParent();
    if (const auto group = parent ? parent->GetComponent<LayoutGroup>() : nullptr) group->MarkChanged();
}

void Text::SetKey(std::string newKey) {
    key = std::move(newKey);
    OnFieldsChanged();
}

// Shows a text with markup, instead of the translation of a key.
void Text::SetText(std::string newMarkup) {
    key.clear();
    translatedKey.clear();
    if (markup == newMarkup) return;
    markup = std::move(newMarkup);
    NotifyLayoutChanged();
}

std::string Text::Escape(std::string_view text) { return MarkedText::Escape(text); }

// Changes the language, and translates all existing texts again.
void Text::SetLanguage(const std::string& culture) {
    TextLayout::SetLanguage(culture);
    for (auto& text : World::Get().FindComponents<Text>(/*withInactive=*/true)) {
        text->translatedKey.clear();
        text->OnFieldsChanged();   // translates the key, because it differs from `translatedKey`
    }
}

void Text::SetFontSize(float size) {
    fontSize = size;
    OnFieldsChanged();
}

void Text::SetFont(std::string name) {
    font = std::move(name);
    OnFieldsChanged();
}

void Text::SetAlignment(TextAlignment newAlignment) {
    alignment = newAlignment;
    OnFieldsChanged();
}

Text::Options Text::GetOptions() const {
    return {&FontStyle::Get(font), fontSize,    alignment, anchor, wraps, autoSize, minSize,
            maxSize,               lineSpacing, margins,   TextLayout::GetLanguageRevision()};
}

// Separates the text from its markup, and the digits of its amounts from each other. The result is cached.
const MarkedText& Text::Parse() const {
    if (layout->markup != markup) {
        layout->markup = markup;
        layout->parsedText = MarkedText::Parse(GroupDigits(markup));
        layout->isPlaced = false;
    }
    return layout->parsedText;
}

// Divides the text into lines, unless nothing has changed since the last call.
const Text::Layout& Text::Arrange() const {
    Parse();
    const Options options = GetOptions();
    const Rect room = GetTransform().GetRect();
    if (!layout->isPlaced || layout->options != options || layout->room != room) {
        layout->options = options;
        layout->room = room;
        layout->Place();
    }
    return *layout;
}

// Divides the text into lines, and places them in its rectangle (`room`). With autoSize, the letters get as large as possible.
void Text::Layout::Place() {
    const float left = options.margins.x, top = options.margins.y, right = options.margins.z, bottom = options.margins.w;
    const Vector2 start = room.min + Vector2(left, bottom);
    const Vector2 size = room.size - Vector2(left + right, top + bottom);
    const float alignment = static_cast<float>(options.alignment) / 2;   // Left is 0, Center 0.5, and Right 1
    TextLayout::Request request{.font = options.font,
                                .fontSize = options.fontSize,
                                .width = options.wraps ? std::max(size.x, 1.0f) : 0,   // 0: there is no limit
                                .alignment = alignment,
                                .lineSpacing = options.lineSpacing};
    if (options.autoSize) {
        request.fontSize = FindSize(request, size);
        request.breaksWords = request.fontSize <= options.minSize;   // at larger sizes, all words fit without being split
    }
    lines = TextLayout(parsedText, request);
    if (options.autoSize && request.breaksWords) Cut(request, size);   // the text may be too long even in the smallest size

    const float shareBelow = 1 - static_cast<float>(options.anchor) / 2;   // Top is 1, Middle 0.5, and Bottom 0
    const float spaceBelow = (size.y - lines.GetSize().y) * shareBelow;
    // The origin is on the first baseline. `descent` is the distance from there to the end of the last line.
    origin = start + Vector2(size.x * alignment, spaceBelow + lines.descent);
    isPlaced = true;
    density = 0;   // so that ChooseDensity() creates the pictures of the letters again
}

// Returns the largest font size in which the text fits into `size`, or the smallest allowed font size if it never fits.
float Text::Layout::FindSize(TextLayout::Request request, Vector2 size) const {
    request.breaksWords = false;        // a text only fits if none of its words has to be split
    constexpr float tolerance = 0.5f;   // nobody sees if the text exceeds its rectangle by so little
    const auto fits = [&](float fontSize) {
        request.fontSize = fontSize;
        const Vector2 needed = TextLayout(parsedText, request).GetSize();
        return needed.x <= size.x + tolerance && needed.y <= size.y + tolerance;
    };
    float low = options.minSize, high = options.maxSize;
    if (fits(high)) return high;
    while (high - low > sizeStep) {
        const float middle = (low + high) / 2;
        (fits(middle) ? low : high) = middle;
    }
    return low;
}

// Shortens a text with an ellipsis if it doesn't fit even in the smallest font size. Texts that are only slightly too
// large aren't shortened.
void Text::Layout::Cut(TextLayout::Request request, Vector2 size) {
    if (size.x <= 0 || size.y <= 0) return;
    const Vector2 needed = lines.GetSize();
    if (options.wraps) {
        const float height = size.y + request.fontSize / 2;
        if (needed.y <= height) return;
        const float fittingShare = height / needed.y;   // how much of the text fits
        request.maxLines = std::max(1, static_cast<int>(fittingShare * static_cast<float>(lines.lineCount)));
    } else {
        request.width = size.x * maxOverhangFactor;
        if (needed.x <= request.width) return;
        request.maxLines = 1;
    }
    lines = TextLayout(parsedText, request);   // adds an ellipsis if the text needs more than `maxLines`
}

Vector2 Text::GetPreferredSize(float maxWidth) const {
    const Vector2 around = {margins.x + margins.z, margins.y + margins.w};
    const float width = maxWidth > 0 ? std::max(maxWidth - around.x, 1.0f) : 0;
    return TextLayout(Parse(), {&FontStyle::Get(font), fontSize, width, 0, lineSpacing}).GetSize() + around;
}

float Text::GetContentSize(int axis) const {
    return GetPreferredSize(axis == 1 && wraps ? GetTransform().GetSize().x : 0)[axis];
}

// Returns the ID of the link at a point of the text, or an empty text if there is no link.
std::string Text::GetLinkAt(Vector2 localPoint) const {
    const Layout& arranged = Arrange();
    const std::vector<std::string>& linkIds = arranged.parsedText.links;
    for (auto& [area, format] : arranged.lines.links) {
        if (area.Contains(localPoint - arranged.origin)) return linkIds[format->link];
    }
    return "";
}

std::size_t Text::GetByteAt(Vector2 localPoint) const {
    const Layout& arranged = Arrange();
    return arranged.lines.GetByteAt(localPoint - arranged.origin);
}

// Each letter is a picture. The density is its resolution, in pixels per unit of the text. Called before the text is drawn, with
// the density that would be sharp at its current size. Creates new pictures if the present ones don't look good enough.
void Text::Layout::ChooseDensity(float sharpDensity) {
    restedFrames = sharpDensity == lastDensity ? restedFrames + 1 : 0;
    lastDensity = sharpDensity;
    const bool isSizeFinal = restedFrames >= framesUntilRest;
    float newDensity = sharpDensity;
    if (isSizeFinal) {
        if (density == sharpDensity) return;
    } else {
        // The text is growing or shrinking. Creating pictures takes too long to do it in each frame, so enlarge or reduce the
        // present ones as long as possible. A text that is small now will probably grow to its usual size. So if new pictures are
        // necessary, create them for at least that size.
        newDensity = std::max(sharpDensity, Canvas::GetScaleFactor());
        const bool isSharpEnough = density > sharpDensity * 0.6f;   // pictures look blurred if they are enlarged too much
        // Pictures look jagged if they are reduced too much. But new ones are only better if they are clearly smaller.
        const bool isSmoothEnough = density < newDensity * 1.7f;
        if (isSharpEnough && isSmoothEnough) return;
    }
    density = newDensity;
    Compose();   // creates the pictures
}

// Creates the pictures of all letters. The shadows of all letters come first, so that no shadow covers the letter before it.
void Text::Layout::Compose() {
    parts.clear();
    for (const auto getLayer : {&GetShadow, &GetOutline, &GetFace}) {
        for (auto& glyph : lines.glyphs) {
            if (const auto layer = getLayer(glyph)) AddPart(glyph, *layer);
        }
    }
}

// Each letter consists of up to three pictures: a shadow, an outline in front of it, and the letter itself. Creates one of them,
// and chooses its place and its colours.
void Text::Layout::AddPart(const TextLayout::Glyph& glyph, const LetterLayer& layer) {
    // Pictures are only created in whole sizes, so that texts of similar size can share them. They are shown in that size, and not
    // scaled to the exact one, because that would blur them. Only letters that are too large for a picture have to be enlarged.
    const float exactPixels = glyph.size * density;   // the letter's size on the screen
    const float pixels = std::clamp(std::round(exactPixels), 1.0f, largestLetter);
    const float enlargement = exactPixels > largestLetter ? exactPixels / largestLetter : 1;
    const float unitsPerPixel = enlargement / density;
    auto letter = glyph.typeface->Draw(glyph.index, {pixels, layer.fatness * pixels, layer.blur * pixels});
    if (!letter->sprite) return;   // a space
    const Rect area = {layer.shift * glyph.size + letter->place.min * unitsPerPixel, letter->place.size * unitsPerPixel};
    // The colour can change from the bottom of the letter to its top (a gradient). `y` is a height above the baseline.
    const auto getColorAt = [&](float y) {
        const float share = std::clamp(y / (glyph.size * gradientHeight), 0.0f, 1.0f);
        const Color color = Lerp(layer.lowerColor, layer.upperColor, share);
        return color.WithAlpha(color.a * glyph.format->alpha);
    };
    parts.push_back({std::move(letter), glyph.origin, area, getColorAt(area.GetMax().y), getColorAt(area.min.y)});
}

// Returns the area that the text may cover, so that Draw() can skip texts outside of the screen. Usually this is the text's
// rectangle, but a long text may exceed it. To be fast, this only makes a generous estimate from the number of letters.
Rect Text::GetReach() const {
    // With autoSize, the letters get smaller until the text fits. So it only exceeds its rectangle in the smallest size.
    const float letterSize = autoSize ? minSize : fontSize;
    const float textLength = letterSize * static_cast<float>(markup.size());   // if all letters are in a single line
    const Rect room = GetTransform().GetRect();
    float beyondSides = letterSize;
    float lineCount = 2;   // more than a single line needs, to be on the safe side
    if (wraps) {
        // Lines end where the next word doesn't fit. But on average, they are at least half full, which explains the factor 2.
        lineCount += 2 * textLength / std::max(room.size.x, letterSize);
    } else {
        beyondSides += textLength;
    }
    constexpr float lineHeight = 1.5f;   // relative to the size of the letters; lines are usually lower
    const float beyondTopAndBottom = lineCount * letterSize * lineHeight * std::max(lineSpacing, 1.0f);
    const Vector2 beyond = {beyondSides, beyondTopAndBottom};
    return {room.min - beyond, room.size + 2.0f * beyond};
}

// Called in each frame. Draws the text with its underlines, and with small pictures between the letters, such as coins.
void Text::Draw(Batch& batch) {
    if (!batch.IsInSight(GetReach())) return;
    Arrange();   // divides the text into lines, unless nothing has changed
    const float pixelsPerUnit = std::round(batch.GetPixelsPerUnit() * densitySteps) / densitySteps;   // without small errors
    layout->ChooseDensity(pixelsPerUnit);   // while the text is growing or shrinking, this may keep letters of another size
    const bool isSizeFinal = layout->density == pixelsPerUnit;
    const int revision = GetTransform().GetRevision();   // increases with each movement
    const bool isResting = revision == layout->lastRevision && isSizeFinal;
    layout->lastRevision = revision;

    const Vector2 origin = layout->origin;
    for (auto& [letter, baseline, area, upperColor, lowerColor] : layout->parts) {
        // Letters are only sharp if they begin at a whole pixel. But while a text moves, they would then jump from pixel to pixel.
        const Vector2 start = isResting ? batch.AlignToPixels(origin + baseline) : origin + baseline;
        DrawLetter(batch, letter->sprite.get(), start, area, upperColor, lowerColor);
    }
    for (auto& [place, format] : layout->lines.underlines) {
        const Color color = format->color.value_or(layout->options.font->color);
        batch.Draw(nullptr, {origin + place.min, place.size}, color.WithAlpha(color.a * format->alpha));
    }
    for (auto& [place, format] : layout->lines.pictures) {
        batch.Draw(format->picture.get(), {origin + place.min, place.size}, Color::White().WithAlpha(format->alpha));
    }
}

}  // namespace Engine

#pragma once

#include <functional>
#include <string>

#include "engine/graphics/Graphic.h"
#include "engine/ui/Measured.h"

namespace Engine {

struct FontStyle;
struct MarkedText;

enum class TextAlignment { Left, Center, Right };
enum class TextAnchor { Top, Middle, Bottom };

// A text in its object's rectangle, with a style from assets/fonts/styles.xml. The colours of the style are multiplied
// by the colour of this graphic.
//
// Markup: <size=75%>, <size=40>, <color=#ffe0a0>, <alpha=#80>, <b>, <i>, <u>, <font=Headline> (or
// <material="Headline">), <sprite="ShopCoin" index=0> for the picture inline/ShopCoin, <link=id>, and line breaks.
class Text : public Graphic, public IMeasured {
public:
    // SetKey() shows the translation of a key. SetText() shows a text with markup. In both cases, the digits of amounts are separated
    // with small spaces: "12 500". SetPlainText() shows a text exactly as it is. Use it for names and other texts that aren't part of
    // the game.
    void SetKey(std::string newKey);
    void SetText(std::string newMarkup);
    void SetPlainText(std::string text) { SetText(Escape(text)); }
    const std::string& GetText() const { return markup; }
    static std::string Escape(std::string_view text);

    // Returns the translation of a key, or the key itself if there is none. This is set by the game.
    static std::function<std::string(const std::string& key)> translate;
    static void SetLanguage(const std::string& culture);   // for example "ja" or "zh-CN"; updates all texts

    float GetFontSize() const { return fontSize; }
    void SetFontSize(float size);
    void SetFont(std::string name);
    const std::string& GetFont() const { return font; }
    void SetAlignment(TextAlignment newAlignment);

    Vector2 GetPreferredSize(float maxWidth = 0) const;    // 0 for no limit
    float GetContentSize(int axis) const override;
    std::string GetLinkAt(Vector2 localPoint) const;       // the ID in the link's tag, or empty
    std::size_t GetByteAt(Vector2 localPoint) const;       // where a click places the caret, in bytes without markup

    TextAlignment alignment = TextAlignment::Center;
    TextAnchor anchor = TextAnchor::Middle;
    bool wraps = true;
    bool autoSize = false;                                 // uses the largest size that fits, from minSize to maxSize
    float minSize = 10, maxSize = 72;
    Vector4 margins = {0, 0, 0, 0};                        // left, top, right, bottom
    float lineSpacing = 1;

    void OnFieldsChanged() override;
    void Draw(Batch& batch) override;
    void Describe(Fields& fields) override;

    Text();
    ~Text() override;

private:
    struct Layout;
    struct Options {   // everything that affects the lines, except the text itself
        const FontStyle* font;
        float fontSize;
        TextAlignment alignment;
        TextAnchor anchor;
        bool wraps, autoSize;
        float minSize, maxSize, lineSpacing;
        Vector4 margins;
        int languageRevision;

        bool operator==(const Options&) const = default;
    };

    Options GetOptions() const;
    const MarkedText& Parse() const;
    const Layout& Arrange() const;
    void NotifyLayoutChanged() const;
    Rect GetReach() const;

    std::string markup;
    std::string key, translatedKey;   // `translatedKey` is the key whose translation is in `markup`
    std::string font = "Body";
    float fontSize = 36;
    mutable std::unique_ptr<Layout> layout;
};

}  // namespace Engine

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

// A text in its object's rectangle, lettered in a style of assets/fonts/styles.xml. Its colour tints that of the style.
//
// Markup: <size=75%>, <size=40>, <color=#ffe0a0>, <alpha=#80>, <b>, <i>, <u>, <font=Headline> (or
// <material="Headline">), <sprite="ShopCoin" index=0> for the picture inline/ShopCoin, <link=id>, and line feeds.
class Text : public Graphic, public IMeasured {
public:
    // What the player reads: a key is looked up in the player's language, which also says how amounts are written, "12,500" or
    // "12 500". Texts from outside are escaped, and stay as they are.
    void SetKey(std::string newKey);
    void SetText(std::string newMarkup);
    void SetPlainText(std::string text) { SetText(Escape(text)); }
    const std::string& GetText() const { return markup; }
    static std::string Escape(std::string_view text);

    // Turns a key into a text of the player's language; the game sets it, and what has no translation stays as it is.
    static std::function<std::string(const std::string& key)> translate;
    static void SetLanguage(const std::string& culture);   // "ja", "zh-CN": looks up all keys again

    float GetFontSize() const { return fontSize; }
    void SetFontSize(float size);
    void SetFont(std::string name);
    const std::string& GetFont() const { return font; }
    void SetAlignment(TextAlignment newAlignment);

    Vector2 GetPreferredSize(float maxWidth = 0) const;    // in its units; no limit if 0
    float GetContentSize(int axis) const override;
    std::string GetLinkAt(Vector2 localPoint) const;       // the id of the link there
    std::size_t GetByteAt(Vector2 localPoint) const;       // of what is read, without markup: where a caret set there stands

    TextAlignment alignment = TextAlignment::Center;
    TextAnchor anchor = TextAnchor::Middle;
    bool wraps = true;
    bool autoSize = false;                                 // as large as fits, between these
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
    struct Wish {   // all that its lines go by, besides the text itself
        const FontStyle* font;
        float fontSize;
        TextAlignment alignment;
        TextAnchor anchor;
        bool wraps, autoSize;
        float minSize, maxSize, lineSpacing;
        Vector4 margins;
        int languageRevision;

        bool operator==(const Wish&) const = default;
    };

    Wish GetWish() const;
    const MarkedText& Parse() const;
    const Layout& Arrange() const;
    void TellLayout() const;
    Rect GetReach() const;

    std::string markup;
    std::string key, shownKey;
    std::string font = "Body";
    float fontSize = 36;
    mutable std::unique_ptr<Layout> layout;
};

}  // namespace Engine

#pragma once

#include <functional>
#include <string>

#include "engine/graphics/Graphic.h"

namespace Engine {

enum class TextAlignment { Left, Center, Right };
enum class TextAnchor { Top, Middle, Bottom };

// The look of a lettering, authored in assets/fonts: typeface, weight, outline, shadow, colours from top to bottom.
struct FontStyle;

// A text in its object's rectangle. Markup: <size=75%>, <color=#ffe0a0>, <b>, <i>, <alpha=#80>, <font=Headline>,
// <sprite="ShopCoin" index=0>, <link=id>, and line feeds.
class Text : public Graphic {
public:
    // What the player reads: a key is looked up in the player's language, and texts from outside are escaped.
    void SetKey(std::string key);
    void SetText(std::string markup);
    void SetPlainText(std::string text);
    const std::string& GetText() const { return markup; }
    static std::string Escape(std::string_view text);

    // Turns a key into a text of the player's language; the game sets it.
    static inline std::function<std::string(const std::string& key)> translate;

    float GetFontSize() const { return fontSize; }
    void SetFontSize(float size);
    void SetFont(std::string name);
    const std::string& GetFont() const { return font; }
    void SetAlignment(TextAlignment newAlignment);

    Vector2 GetPreferredSize(float maxWidth = 0) const;    // in its units; no limit if 0
    std::string GetLinkAt(Vector2 localPoint) const;       // the id of the link there

    // Authored; call OnFieldsChanged after changing one from code.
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

    std::string markup;
    std::string key;
    std::string font = "Body";
    float fontSize = 36;
    mutable std::unique_ptr<Layout> layout;
};

}  // namespace Engine

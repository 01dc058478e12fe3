#include "game/spare/TextToUI.h"

#include <cmath>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/text/Text.h"

namespace Corvex {

REGISTER_COMPONENT(TextToUI)

void TextToUI::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, replacementRoots, replacementFont, objectNamesToIgnore);
    fields.AddMethod("ConvertAll", &TextToUI::ConvertAll);
}

// Makes all texts below `replacementRoots` look alike: gives them the same font, and rounds their sizes. Leaves out those whose
// names are on the list of exceptions.
void TextToUI::ConvertAll() {
    for (const auto& root : replacementRoots) {
        for (const auto& text : root->GetComponentsInChildren<Engine::Text>(/*withInactive=*/true)) {
            if (!IsIgnored(text->GetName())) ConvertToUIText(*text);
        }
    }
}

bool TextToUI::IsIgnored(const std::string& objectName) const {
    return std::ranges::any_of(objectNamesToIgnore, [&](auto& part) { return objectName.find(part) != part.npos; });
}

// ConvertAll() calls this for each text of a page, so that they look alike. Gives the text the same font and line spacing as the
// others, and rounds its sizes.
void TextToUI::ConvertToUIText(Engine::Text& text) const {
    text.SetFont(replacementFont);
    text.SetFontSize(std::nearbyint(text.GetFontSize()));
    text.minSize = std::nearbyint(text.minSize);
    text.maxSize = std::nearbyint(text.maxSize);
    text.lineSpacing = 1;
    // A text in the middle of its frame also gets centered lines. All others keep their alignment.
    if (text.anchor == Engine::TextAnchor::Middle) text.alignment = Engine::TextAlignment::Center;
    text.OnFieldsChanged();
}

}  // namespace Corvex

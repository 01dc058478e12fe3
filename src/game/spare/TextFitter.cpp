#include "game/spare/TextFitter.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

using Assertions::Assert;
using Engine::Vector2;

REGISTER_COMPONENT(TextFitter)

void TextFitter::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, textContext, minSize, maxSize, borders,
                                                                preferredFontSize); }

void TextFitter::OnCreate() {
    text = GetComponent<Engine::Text>();
    Assert::IsNotNull(textContext, "textContext != null");
}

const Engine::Handle<Engine::Text>& TextFitter::GetText() {
    Assert::IsNotNull(text, "text != null");
    return text;
}

void TextFitter::ChangeText(const std::string& newText) {
    GetText()->SetText(newText);
    Fit();
}

void TextFitter::OnLateUpdate() {
    if (text && text->GetText() != fitted) Fit();
}

// Called when the text has changed. The text has a frame around it. Makes the frame as large as the text needs, within its limits.
// If the text doesn't fit into the largest frame, its font gets smaller.
void TextFitter::Fit() {
    Engine::Text& label = *text;
    fitted = label.GetText();   // OnLateUpdate() compares this with the text, to notice changes

    // Measures the text with its normal font.
    label.autoSize = false;
    label.SetFontSize(static_cast<float>(preferredFontSize));
    const Vector2 innerMin = minSize - borders, innerMax = maxSize - borders;
    constexpr float anyWidth = 0;   // for texts that are never wrapped
    const Vector2 neededSize = label.GetPreferredSize(/*maxWidth=*/label.wraps ? innerMax.x : anyWidth);
    const Vector2 size = glm::max(glm::min(neededSize, innerMax), innerMin);

    // From now on, the font shrinks by itself until the text fits into this size.
    label.autoSize = true;
    label.minSize = 1;
    label.maxSize = static_cast<float>(preferredFontSize);
    label.GetTransform().SetSize(size);
    const auto& frame = textContext;
    if (frame) frame->SetSize(size + borders);
}

}  // namespace Corvex

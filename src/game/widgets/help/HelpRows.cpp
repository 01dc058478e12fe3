#include "game/widgets/help/HelpRows.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::Zuzivaz {


REGISTER_COMPONENT(HelpRegionComponent)
REGISTER_COMPONENT(HelpTextComponent)
REGISTER_COMPONENT(HelpImageComponent)

void HelpRegionComponent::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, toggle, icon, text);
}

void HelpRegionComponent::OnCreate() {
    toggle->changed.Add(*this, [this](bool) { OnTogglePressed(); });
}

// Prepares a title that the player can tap to show or hide the help below it. Some titles have no icon, so `sprite` may be null.
// `newOnToggled` is called after each tap, with `newIndex` if the help is visible now, and with -1 if it is hidden.
void HelpRegionComponent::Init(const Engine::SpriteRef& sprite, const std::string& textKey, bool isOpen, int newIndex,
                               std::function<void(int)> newOnToggled) {
    index = newIndex;
    if (sprite) {
        icon->SetSprite(sprite);
        icon->SetNativeSize();
    } else {
        icon->GetTransform().SetLocalScale({0, 0, 0});   // hides the icon, but the title keeps its layout
    }
    toggle->SetOn(isOpen);
    text->SetText(Translate(textKey));
    onToggled = std::move(newOnToggled);
}

void HelpRegionComponent::AddObject(Engine::SceneObject& obj) {
    children.emplace_back(obj);
    obj.SetActive(toggle->IsOn());
    obj.GetTransform().SetParent(&GetTransform(), false);
}

void HelpRegionComponent::OnTogglePressed() {
    for (const auto& child : children) child->SetActive(toggle->IsOn());
    if (onToggled) onToggled(toggle->IsOn() ? index : -1);
}

void HelpTextComponent::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, text, defaultMaterial, headlineMaterial);
}

void HelpTextComponent::OnCreate() { ASSERT_PRESENT(text); }

void HelpTextComponent::SetText(const std::string& plainText, TextType type) {
    const bool isHeadline = type == TextType::Headline;
    text->SetFont(isHeadline ? headlineMaterial : defaultMaterial);
    text->SetText(isHeadline ? plainText : plainText + '\n');   // one empty line follows
}

void HelpImageComponent::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, image); }
void HelpImageComponent::OnCreate() { ASSERT_PRESENT(image); }

void HelpImageComponent::SetImage(const Engine::SpriteRef& sprite) {
    image->SetSprite(sprite);
    image->SetNativeSize();
    GetTransform().SetHeight(image->GetTransform().GetSize().y);
}

}  // namespace Corvex::Zuzivaz

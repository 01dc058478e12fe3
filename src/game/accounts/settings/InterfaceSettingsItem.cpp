#include "game/accounts/settings/InterfaceSettingsItem.h"

#include "engine/core/Enum.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/extensions/Translation.h"

namespace Corvex {

REGISTER_COMPONENT(InterfaceSettingsItem)

namespace {

void ShowOnly(const Engine::SceneObject& holder, const std::string& childName) {
    for (const auto& child : holder.GetChildren()) child->SetActive(child->GetName() == childName);
}

}  // namespace

void InterfaceSettingsItem::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, buttonHolder, symbolHolder, button, label); }

void InterfaceSettingsItem::OnCreate() { button->clicked.Add(this, &InterfaceSettingsItem::OnPressed); }

// Shows the colour, symbol and text of this button in the settings. The template has an object for each colour and each symbol.
void InterfaceSettingsItem::SetInfo(const SettingsInfo& newInfo) {
    info = newInfo;
    ShowOnly(*buttonHolder, Engine::ToName(info.button));
    ShowOnly(*symbolHolder, Engine::ToName(info.symbol));
    label->SetText(Translate(info.text, info.loginName));
}

void InterfaceSettingsItem::OnPressed() {
    if (const auto action = info.onSettingPressed) action();   // copied, because the action may destroy this row
}

}  // namespace Corvex

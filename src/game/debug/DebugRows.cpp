#include "game/debug/DebugRows.h"

#include "engine/graphics/Image.h"
#include "engine/scene/Fields.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"

namespace Corvex {
namespace {

constexpr Engine::Color ValidSegmentationColor = {0, 1, 0, 0.1f};
constexpr Engine::Color InvalidSegmentationColor = {1, 0, 0, 0.1f};

}  // namespace

REGISTER_COMPONENT(DebugToggleEntry)

void ClearDebugRows(Engine::Transform& list) {
    const auto rows = list.GetObject().GetChildren();
    for (const auto& row : rows) {
        row->SetActive(false);   // it takes no room in its last frame
        row->Destroy();
    }
}

void DebugToggleEntry::Describe(Engine::Fields& fields) {
    AUTHORED(fields, nameText, toggle);
    fields.Method("Change", &DebugToggleEntry::Change);
}

void DebugToggleEntry::SetData(const std::string& name, bool isOn, std::function<void(bool isOn)> newOnChanged) {
    nameText->SetPlainText(name);
    toggle->SetOnWithoutNotify(isOn);
    onChanged = std::move(newOnChanged);
}

void DebugExpandableEntry::Describe(Engine::Fields& fields) {
    AUTHORED(fields, expandButton, details, expandButtonText);
    fields.Method("ToggleExpand", &DebugExpandableEntry::ToggleExpand);
}

void DebugExpandableEntry::SetExpandable(bool expandable) { expandButton->SetActive(expandable); }

void DebugExpandableEntry::ToggleExpand() {
    isExpanded = !isExpanded;
    expandButtonText->SetText(isExpanded ? "-" : "+");
    details->SetActive(isExpanded);
}

void BaseInfoItem::Describe(Engine::Fields& fields) {
    DebugExpandableEntry::Describe(fields);
    AUTHORED(fields, nameText, infoText, activateButton, deactivateButton, backgroundImage);
    fields.Method("Activate", &BaseInfoItem::Activate);
    fields.Method("Deactivate", &BaseInfoItem::Deactivate);
}

void BaseInfoItem::Show(const State& state) {
    nameText->SetPlainText(state.name);
    infoText->SetPlainText(state.info);
    backgroundImage->SetColor(state.fitsPlayer ? ValidSegmentationColor : InvalidSegmentationColor);
    activateButton->SetInteractable(!state.isActive);
    deactivateButton->SetInteractable(state.isActive);
}

}  // namespace Corvex

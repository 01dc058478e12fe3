#include "game/debug/DebugRows.h"

#include "engine/scene/Fields.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"

namespace Corvex {

REGISTER_COMPONENT(DebugToggleEntry)
REGISTER_COMPONENT(DebugListEntry)

void ClearDebugRows(Engine::Transform& list) {
    const auto rows = list.GetObject().GetChildren();
    for (const auto& row : rows) {
        row->SetActive(false);   // otherwise, the row would take up space for one more frame
        row->Destroy();
    }
}

void DebugToggleEntry::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, nameText, toggle);
    fields.AddMethod("Change", &DebugToggleEntry::Change);
}

// Shows a name with a toggle. `newIsOn` returns the current value, and `newOnChanged` is called when a tester changes it.
void DebugToggleEntry::SetData(const std::string& name, std::function<bool()> newIsOn, std::function<void(bool)> newOnChanged) {
    nameText->SetPlainText(name);
    isOn = std::move(newIsOn);
    onChanged = std::move(newOnChanged);
    Refresh();
}

void DebugToggleEntry::Refresh() { toggle->SetOnWithoutNotify(isOn()); }

void DebugListEntry::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, entryText, removeEntryButton);
    fields.AddMethod("Remove", &DebugListEntry::Remove);
}

// Shows a text with a button that removes it. If it can't be removed, the text is wider, because there is no button.
void DebugListEntry::SetData(const std::string& entry, std::function<void()> newOnRemoveEntryClicked) {
    entryText->SetPlainText(entry);
    onRemoveEntryClicked = std::move(newOnRemoveEntryClicked);
    const bool canBeRemoved = static_cast<bool>(onRemoveEntryClicked);
    removeEntryButton->GetObject().SetActive(canBeRemoved);
    constexpr float gap = 25;
    const float roomForButton = canBeRemoved ? removeEntryButton->GetSize().x + gap : 0;
    Engine::Transform& textArea = entryText->GetTransform();
    textArea.SetOffsets(textArea.GetOffsetMin(), {-roomForButton, textArea.GetOffsetMax().y});
}

void DebugExpandableEntry::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, nameText, expandButton, details, expandButtonText);
    fields.AddMethod("ToggleExpand", &DebugExpandableEntry::ToggleExpand);
}

void DebugExpandableEntry::SetExpandable(bool expandable) { expandButton->SetActive(expandable); }

void DebugExpandableEntry::ToggleExpand() {
    isExpanded = !isExpanded;
    expandButtonText->SetText(isExpanded ? "-" : "+");
    details->SetActive(isExpanded);
}

}  // namespace Corvex

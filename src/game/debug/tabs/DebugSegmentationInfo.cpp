#include "game/debug/tabs/DebugSegmentationInfo.h"

#include "engine/scene/Fields.h"
#include "engine/text/Text.h"
#include "engine/ui/InputField.h"
#include "game/debug/DebugMenuTab.h"

namespace Corvex {

REGISTER_COMPONENT(DebugSegmentationInfo)

// This row of the debug menu is built from a template, a file that describes its texts and buttons. Lists what the template can
// use: the members that it sets, and the methods that its buttons call.
void DebugSegmentationInfo::Describe(Engine::Fields& fields) {
    DebugExpandableEntry::Describe(fields);
    LIST_FIELDS(fields, fieldValueText, keyInputField, setInputField, entries);
    fields.AddMethod("Set", &DebugSegmentationInfo::Set);
    fields.AddMethod("Reset", &DebugSegmentationInfo::Reset);
}

// Shows a fact about the player that segmentation rules can ask for, such as their purchases. If testers can change it, the row can
// be unfolded.
void DebugSegmentationInfo::SetData(DebugFact newFact) {
    fact = std::move(newFact);
    nameText->SetPlainText(fmt::format("{} ({})", fact.name, fact.typeLabel));
    const bool hasEntriesWithKeys = static_cast<bool>(fact.setByKey);
    keyInputField->GetObject().SetActive(hasEntriesWithKeys);
    const bool canBeChanged = static_cast<bool>(fact.reset);   // facts that can't be changed have no such function
    SetExpandable(canBeChanged);
    Refresh();
}

// Shows the current value of the fact. For lists, shows the number of entries, and a row for each of them.
void DebugSegmentationInfo::Refresh() {
    const bool isList = static_cast<bool>(fact.getEntries);
    if (!isList) return fieldValueText->SetPlainText(fact.read());
    ClearDebugRows(*entries);
    const auto currentEntries = fact.getEntries();
    for (const DebugFact::Entry& entry : currentEntries) {
        AddDebugRow<DebugListEntry>(*entries).SetData(entry.text, [this, remove = entry.remove] {
            remove();
            RefreshAll();
        });
    }
    fieldValueText->SetText(fmt::format("Count: {}", currentEntries.size()));
}

// Testers can change facts about the player, for example how much they have paid. Called when a tester has typed a new value. If
// the fact is a list, the value is added to the list.
void DebugSegmentationInfo::Set() {
    if (fact.setByKey) {   // a list whose values have keys, such as the number of won levels for each day
        fact.setByKey(keyInputField->GetText(), setInputField->GetText());
    } else {
        fact.set(setInputField->GetText());
    }
    RefreshAll();   // other facts may depend on this one
}

void DebugSegmentationInfo::Reset() {
    if (fact.reset) fact.reset();
    RefreshAll();
}

void DebugSegmentationInfo::RefreshAll() { GetComponentInParent<DebugMenuTab>()->Refresh(); }

}  // namespace Corvex

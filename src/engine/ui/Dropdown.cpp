#include "engine/ui/Dropdown.h"

#include "engine/scene/ComponentTypes.h"

namespace Engine {

REGISTER_COMPONENT(Dropdown)

void Dropdown::Describe(Fields& fields) {
    Selectable::Describe(fields);
    LIST_FIELDS(fields, changed, label, list, row, options, value);
}

void Dropdown::OnCreate() {
    if (list) list->SetActive(false);
    if (row) row->GetObject().SetActive(false);
    SetValueWithoutNotify(value);
}

void Dropdown::OnDisable() {
    Selectable::OnDisable();
    if (Input::GetSelected() == &GetObject()) Input::SetSelected(nullptr);
}

void Dropdown::SetOptions(std::vector<std::string> newOptions) {
    options = std::move(newOptions);
    SetValueWithoutNotify(0);
    if (list && list->IsActiveSelf()) ShowRows();
}

void Dropdown::SetValue(int index) {
    if (index == value) return;
    SetValueWithoutNotify(index);
    changed(value);
}

void Dropdown::SetValueWithoutNotify(int index) {
    value = std::clamp(index, 0, std::max(static_cast<int>(options.size()) - 1, 0));
    if (label) label->SetPlainText(options.empty() ? "" : options[value]);
}

void Dropdown::OnPointerClick(const PointerEvent&) {
    const bool isOpen = Input::GetSelected() == &GetObject();
    if (isOpen || (IsInteractable() && list && row)) Input::SetSelected(isOpen ? nullptr : &GetObject());
}

void Dropdown::OnSelect() {
    ShowRows();
    list->SetActive(true);
}

void Dropdown::OnDeselect() {
    if (list) list->SetActive(false);
}

// Fills the list with a button for each option. They are copies of `row`, which itself stays hidden.
void Dropdown::ShowRows() {
    Transform& parent = *row->GetTransform().GetParent();
    for (int i = parent.GetChildCount() - 1; i >= 0; --i) {
        if (&parent.GetChild(i) != &row->GetTransform()) parent.GetChild(i).GetObject().DestroyImmediately();
    }
    for (int i = 0; i < static_cast<int>(options.size()); ++i) {
        Button& option = SceneObject::Instantiate(row, &parent);
        option.GetComponentInChildren<Text>(true)->SetPlainText(options[i]);
        option.clicked.Add(*this, [this, i] {
            SetValue(i);
            Input::SetSelected(nullptr);   // closes the list
        });
        option.GetObject().SetActive(true);
    }
}

}  // namespace Engine

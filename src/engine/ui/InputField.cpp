#include "engine/ui/InputField.h"

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Engine {

REGISTER_COMPONENT(InputField)

namespace {

bool StartsCharacter(char byte) { return (static_cast<unsigned char>(byte) & 0xC0) != 0x80; }

void RemoveLastCharacter(std::string& text) {
    while (!text.empty() && !StartsCharacter(text.back())) text.pop_back();
    if (!text.empty()) text.pop_back();
}

}  // namespace

void InputField::Describe(Fields& fields) {
    Selectable::Describe(fields);
    AUTHORED(fields, changed, submitted, selected, deselected, label, placeholder, characterLimit, kind);
}

void InputField::SetText(std::string newText) {
    if (text == newText) return;
    text = std::move(newText);
    Show();
    changed(text);
}

bool InputField::IsSelected() const { return Input::GetSelected() == &GetObject(); }

void InputField::Select() {
    if (IsActiveAndEnabled() && IsInteractable()) Input::SetSelected(GetObject());
}

void InputField::Deselect() {
    if (IsSelected()) Input::SetSelected(nullptr);
}

void InputField::OnSelect() {
    selectedAt = Clock::GetUnscaledTime();
    Show();
    selected();
}

void InputField::OnDeselect() {
    Show();
    deselected();
}

void InputField::OnPointerClick(const PointerEvent&) { Select(); }

bool InputField::Accepts(char character) const {
    switch (kind) {
        case TypedKind::Any: return static_cast<unsigned char>(character) >= ' ';
        case TypedKind::Digits: return character >= '0' && character <= '9';
        case TypedKind::Decimal: return (character >= '0' && character <= '9') || character == '.' || character == '-';
    }
    return false;
}

void InputField::Type(std::string_view typed) {
    std::string next = text;
    auto length = std::ranges::count_if(next, StartsCharacter);
    bool isFull = false;
    for (const char character : typed) {
        if (character == '\n') {
            SetText(next);
            submitted(text);
            next = text;   // a listener may have emptied it
            length = std::ranges::count_if(next, StartsCharacter);
        } else if (character == '\b') {
            RemoveLastCharacter(next);
            length = std::ranges::count_if(next, StartsCharacter);
        } else if (Accepts(character)) {
            if (StartsCharacter(character)) {
                isFull = characterLimit > 0 && length >= characterLimit;
                if (!isFull) ++length;
            }
            if (!isFull) next += character;
        }
    }
    SetText(std::move(next));
}

void InputField::OnUpdate() {
    Selectable::OnUpdate();
    const bool blinksOn = IsSelected() && std::fmod(Clock::GetUnscaledTime() - selectedAt, 1.0) < 0.5;
    if (blinksOn != hasCaret) Show();
}

void InputField::OnDisable() {
    Selectable::OnDisable();
    Deselect();
}

void InputField::Show() {
    const bool isSelected = IsSelected();
    hasCaret = isSelected && std::fmod(Clock::GetUnscaledTime() - selectedAt, 1.0) < 0.5;
    if (placeholder) placeholder->SetEnabled(text.empty() && !isSelected);
    if (!label) return;
    const char* caret = !isSelected ? "" : hasCaret ? "|" : "<alpha=#00>|";   // it keeps its room while it is hidden
    label->SetText(Text::Escape(text) + caret);
}

}  // namespace Engine

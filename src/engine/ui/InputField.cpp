#include "engine/ui/InputField.h"

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Engine {

REGISTER_COMPONENT(InputField)

namespace {

bool StartsCharacter(char byte) { return (static_cast<unsigned char>(byte) & 0xC0) != 0x80; }

// Returns where the character before `place` begins. A character may have several bytes.
std::size_t GetBefore(std::string_view text, std::size_t place) {
    while (place > 0 && !StartsCharacter(text[--place])) {}
    return place;
}

// Returns where the character after `place` ends.
std::size_t GetAfter(std::string_view text, std::size_t place) {
    while (place < text.size() && (++place == text.size() || !StartsCharacter(text[place]))) {}
    return place;
}

}  // namespace

void InputField::Describe(Fields& fields) {
    Selectable::Describe(fields);
    LIST_FIELDS(fields, changed, submitted, selected, deselected, label, placeholder, characterLimit, kind);
}

// Keeps the caret in front of the same letters if possible, because listeners of `changed` may correct what the player
// has typed.
void InputField::SetText(std::string newText) {
    const std::size_t behind = newText.ends_with(std::string_view(text).substr(caret)) ? text.size() - caret : 0;
    const std::size_t newCaret = newText.size() - behind;
    Change(std::move(newText), newCaret);
}

// Changes the text, the caret or both. Listeners of `changed` are only called if the text is different.
void InputField::Change(std::string newText, std::size_t newCaret) {
    if (text == newText && caret == newCaret) return;
    const bool isTextNew = text != newText;
    text = std::move(newText);
    caret = newCaret;
    selectedAt = Clock::GetUnscaledTime();   // restarts the blinking, so that the caret is visible while it moves
    Show();
    if (isTextNew) changed(text);
}

bool InputField::IsSelected() const { return Input::GetSelected() == &GetObject(); }

Handle<InputField> InputField::GetSelected() {
    const auto selected = Input::GetSelected();   // some screens select themselves, to notice the back button
    return selected ? selected->GetComponent<InputField>() : nullptr;
}

void InputField::Select() {
    if (IsActiveAndEnabled() && IsInteractable()) Input::SetSelected(GetObject());
}

void InputField::Deselect() {
    if (IsSelected()) Input::SetSelected(nullptr);
}

void InputField::OnSelect() {
    caret = text.size();
    selectedAt = Clock::GetUnscaledTime();   // the caret blinks from now on
    Show();
    selected();
}

void InputField::OnDeselect() {
    Show();
    deselected();
}

void InputField::OnPointerClick(const PointerEvent& event) {
    if (!IsSelected()) return Select();
    Change(text, GetPlaceAt(event.worldPosition));
}

// Returns where a tap places the caret, in bytes from the start of the text. Only call this while the field is selected.
std::size_t InputField::GetPlaceAt(const Vector3& worldPosition) const {
    if (!label) return text.size();
    std::size_t place = label->GetByteAt(Vector2(label->GetTransform().InverseTransformPoint(worldPosition)));
    if (place > caret) --place;   // the label contains the caret as an additional letter
    return std::min(place, text.size());
}

// Returns whether the player can type this character, or this byte of a character that isn't ASCII. No field accepts line
// breaks.
bool InputField::Accepts(char character) const {
    switch (kind) {
        case TypedKind::Any: return static_cast<unsigned char>(character) >= ' ';
        case TypedKind::Digits: return character >= '0' && character <= '9';
        case TypedKind::Decimal: return (character >= '0' && character <= '9') || character == '.' || character == '-';
    }
    return false;
}

// Called when the player types something into this text field. `typed` contains letters, and special characters for other keys.
void InputField::Type(std::string_view typed) {
    // Change copies of the text and the caret, and show the result at the end. So other code is only notified once.
    std::string newText = text;
    std::size_t newCaret = caret;   // a position in bytes
    bool isFull = false;
    for (const char byte : typed) {
        switch (byte) {
            case TypedKey::left: newCaret = GetBefore(newText, newCaret); break;
            case TypedKey::right: newCaret = GetAfter(newText, newCaret); break;
            case TypedKey::home: newCaret = 0; break;
            case TypedKey::end: newCaret = newText.size(); break;
            case TypedKey::remove: newText.erase(newCaret, GetAfter(newText, newCaret) - newCaret); break;
            case TypedKey::backspace: {
                const std::size_t end = newCaret;
                newCaret = GetBefore(newText, end);
                newText.erase(newCaret, end - newCaret);
                break;
            }
            case TypedKey::enter:
                Change(newText, newCaret);
                submitted(text);
                // Other code may have changed the text, for example emptied the field.
                newText = text;
                newCaret = caret;
                break;
            default:
                if (!Accepts(byte)) break;
                // A letter can have several bytes. Only check before the first one whether the field is full, so that either all of
                // them are added or none.
                if (StartsCharacter(byte)) {
                    isFull = characterLimit > 0 && std::ranges::count_if(newText, StartsCharacter) >= characterLimit;
                }
                if (!isFull) newText.insert(newCaret++, 1, byte);
        }
    }
    Change(std::move(newText), newCaret);
}

void InputField::OnUpdate() {
    Selectable::OnUpdate();
    const bool blinksOn = IsSelected() && std::fmod(Clock::GetUnscaledTime() - selectedAt, 1.0) < 0.5;
    if (blinksOn != isCaretVisible) Show();
}

void InputField::OnDisable() {
    Selectable::OnDisable();
    Deselect();
    Show();   // removes the caret, because OnDeselect() is only called while the field is active
}

// Writes the text with the caret into the label. The placeholder is only visible while the field is empty and not selected.
void InputField::Show() {
    const bool isSelected = IsSelected();
    isCaretVisible = isSelected && std::fmod(Clock::GetUnscaledTime() - selectedAt, 1.0) < 0.5;
    if (placeholder) placeholder->SetEnabled(text.empty() && !isSelected);
    if (!label) return;
    const std::string_view shown = text;
    // A blinking caret becomes transparent, but still takes the same space, so that the text doesn't move.
    const char* mark = !isSelected ? "" : isCaretVisible ? "|" : "<alpha=#00>|</alpha>";
    label->SetText(Text::Escape(shown.substr(0, caret)) + mark + Text::Escape(shown.substr(caret)));
}

}  // namespace Engine

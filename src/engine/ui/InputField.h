#pragma once

#include "engine/core/Event.h"
#include "engine/input/Input.h"
#include "engine/text/Text.h"
#include "engine/ui/Selectable.h"

namespace Engine {

enum class TypedKind { Any, Digits, Decimal };

// A line of text that the player can edit. The first tap selects the field and places the caret at the end. Further taps
// move the caret. The back button or a touch elsewhere ends the input.
class InputField : public Selectable, public ITypingHandler, public IPointerDownHandler, public IPointerUpHandler,
                   public IPointerClickHandler {
public:
    Event<const std::string&> changed, submitted;
    Event<> selected, deselected;
    Handle<Text> label, placeholder;
    int characterLimit = 0;   // 0 for no limit
    TypedKind kind = TypedKind::Any;

    const std::string& GetText() const { return text; }
    void SetText(std::string newText);
    void Select();
    void Deselect();
    bool IsSelected() const;
    static Handle<InputField> GetSelected();   // the field in which the player is typing, or null
    void Type(std::string_view typed);   // may contain TypedKey characters

    void OnSelect() override;
    void OnType(std::string_view typed) override { Type(typed); }
    void OnDeselect() override;
    void OnPointerDown(const PointerEvent&) override {}
    void OnPointerUp(const PointerEvent&) override {}
    void OnPointerClick(const PointerEvent& event) override;
    void Describe(Fields& fields) override;
    void OnFieldsChanged() override { Show(); }

protected:
    void OnUpdate() override;
    void OnDisable() override;

private:
    bool Accepts(char character) const;
    std::size_t GetPlaceAt(const Vector3& worldPosition) const;
    void Change(std::string newText, std::size_t newCaret);
    void Show();

    std::string text;
    std::size_t caret = 0;   // number of bytes before the caret
    double selectedAt = 0;
    bool isCaretVisible = false;
};

}  // namespace Engine

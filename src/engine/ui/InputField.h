#pragma once

#include "engine/core/Event.h"
#include "engine/input/Input.h"
#include "engine/text/Text.h"

namespace Engine {

// A line of text that the player types.
class InputField : public Component, public IPointerClickHandler {
public:
    Event<const std::string&> changed, submitted;
    Handle<Text> label, placeholder;
    int characterLimit = 0;   // none if 0
    bool isInteractable = true;

    const std::string& GetText() const { return text; }
    void SetText(std::string newText);
    void Select();
    void Deselect();
    void Type(std::string_view typed);

    void OnPointerClick(const PointerEvent& event) override;
    void Describe(Fields& fields) override;

private:
    void Show();

    std::string text;
};

}  // namespace Engine

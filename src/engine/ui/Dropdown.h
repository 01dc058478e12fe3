#pragma once

#include "engine/core/Event.h"
#include "engine/input/Input.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"

namespace Engine {

// Shows the selected option. A click opens a list of all options. The list closes when the player chooses an option,
// touches anything else, or presses the back button.
class Dropdown : public Selectable, public IPointerClickHandler, public ITypingHandler {
public:
    Event<int> changed;
    Handle<Text> label;
    Handle<SceneObject> list;   // only active while the dropdown is open
    Handle<Button> row;         // an object in the list, which is copied for each option

    const std::vector<std::string>& GetOptions() const { return options; }
    void SetOptions(std::vector<std::string> newOptions);   // selects the first option
    int GetValue() const { return value; }
    void SetValue(int index);
    void SetValueWithoutNotify(int index);

    void OnPointerClick(const PointerEvent& event) override;
    void OnSelect() override;
    void OnType(std::string_view) override {}
    void OnDeselect() override;
    void Describe(Fields& fields) override;

protected:
    void OnCreate() override;
    void OnDisable() override;

private:
    void ShowRows();

    std::vector<std::string> options;
    int value = 0;
};

}  // namespace Engine

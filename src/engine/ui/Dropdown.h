#pragma once

#include "engine/core/Event.h"
#include "engine/input/Input.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"

namespace Engine {

// Shows one of several options, and all of them while it is open. A touch elsewhere or the back button closes it.
class Dropdown : public Selectable, public IPointerClickHandler, public ITypingHandler {
public:
    Event<int> changed;
    Handle<Text> label;
    Handle<SceneObject> list;   // shown while it is open
    Handle<Button> row;         // in the list, and copied there for each option

    const std::vector<std::string>& GetOptions() const { return options; }
    void SetOptions(std::vector<std::string> newOptions);   // the first one is chosen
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

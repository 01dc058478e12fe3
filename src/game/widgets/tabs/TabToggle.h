#pragma once

#include "engine/graphics/Image.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"

namespace Corvex::UI {

// The toggle of a tab. While another tab is selected, `toggleImage` covers the toggle.
template <class T>
class TabToggle : public Engine::Component {
public:
    T GetType() const { return type; }
    const Engine::Handle<Engine::Toggle>& GetToggle() const { return toggle; }

    virtual void UpdateActiveState() {   // deselects the toggle if it is hidden
        if (!toggle->GetObject().IsActiveSelf()) toggle->SetOn(false);
    }

    void Describe(Engine::Fields& fields) override { LIST_FIELDS(fields, type, toggle, toggleImage); }

protected:
    void OnCreate() override {
        toggle->changed.Add(*this, [this](bool isOn) { toggleImage->SetEnabled(!isOn); });
        toggleImage->SetEnabled(!toggle->IsOn());
    }

private:
    T type{};
    Engine::Handle<Engine::Toggle> toggle;
    Engine::Handle<Engine::Image> toggleImage;
};

}  // namespace Corvex::UI

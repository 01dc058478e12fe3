#pragma once

#include "engine/graphics/Image.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"

namespace Corvex::UI {

// The button of a tab, under a picture of its own while another tab is shown.
template <class T>
class TabToggle : public Engine::Component {
public:
    T GetType() const { return type; }
    const Engine::Handle<Engine::Toggle>& GetToggle() const { return toggle; }

    virtual void UpdateActiveState() {   // what can't be seen can't be chosen
        if (!toggle->GetObject().IsActiveSelf()) toggle->SetOn(false);
    }

    void Describe(Engine::Fields& fields) override { AUTHORED(fields, type, toggle, toggleImage); }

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

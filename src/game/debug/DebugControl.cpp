#include "game/debug/DebugControl.h"

#include "engine/core/Log.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"

namespace Corvex {

REGISTER_COMPONENT(DebugControl)

void DebugControl::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, calls, argument); }

// Called for each button and toggle of the debug menu. The menu's template contains the name of the method that a tap calls. The
// method gets the button's `argument`, which is also from the template, or the toggle's new state.
void DebugControl::OnCreate() {
    if (const auto button = GetComponent<Engine::Button>()) button->clicked.Add(*this, [this] { Call(argument); });
    if (const auto toggle = GetComponent<Engine::Toggle>()) {
        toggle->changed.Add(*this, [this](bool isOn) { Call(isOn ? "true" : "false"); });
    }
}

// Calls the method whose name is in `calls`, on this object or on the nearest parent that has it.
void DebugControl::Call(const std::string& value) const {
    for (Engine::SceneObject* object = &GetObject(); object; object = object->GetParent()) {
        const bool hasMethod = object->SendMessage(calls, value);
        if (hasMethod) return;
    }
    Engine::Log::Error("Neither {} nor its parents have a method {}", GetObject().GetPath(), calls);
}

}  // namespace Corvex

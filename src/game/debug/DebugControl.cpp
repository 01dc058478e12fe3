#include "game/debug/DebugControl.h"

#include "engine/core/Log.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"

namespace Corvex {

REGISTER_COMPONENT(DebugControl)

void DebugControl::Describe(Engine::Fields& fields) { AUTHORED(fields, calls, argument); }

void DebugControl::OnCreate() {
    if (const auto button = GetComponent<Engine::Button>()) button->clicked.Add(*this, [this] { Call(argument); });
    if (const auto toggle = GetComponent<Engine::Toggle>()) {
        toggle->changed.Add(*this, [this](bool isOn) { Call(isOn ? "true" : "false"); });
    }
}

void DebugControl::Call(const std::string& value) const {
    for (Engine::SceneObject* at = &GetObject(); at; at = at->GetParent()) {
        if (at->SendMessage(calls, value)) return;
    }
    Engine::Log::Error("Neither {} nor its parents have a method {}", GetObject().GetPath(), calls);
}

}  // namespace Corvex

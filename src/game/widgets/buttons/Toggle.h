#pragma once

#include "engine/ui/Button.h"

namespace Corvex::UI {

// Templates create this class for <Toggle/>.
class Toggle : public Engine::Toggle, public Engine::IPointerDownHandler, public Engine::IPointerUpHandler,
               public Engine::IPointerExitHandler {
public:
    void OnPointerDown(const Engine::PointerEvent& event) override;
    void OnPointerUp(const Engine::PointerEvent& event) override;
    void OnPointerExit(const Engine::PointerEvent& event) override;
    void OnPointerClick(const Engine::PointerEvent& event) override;

protected:
    void OnLateUpdate() override;
    void OnDisable() override;

private:
    Engine::PressSpring spring;
};

}  // namespace Corvex::UI

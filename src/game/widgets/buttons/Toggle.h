#pragma once

#include "engine/ui/Button.h"

namespace Corvex::UI {

// Templates create this class for <Toggle/>.
class Toggle : public Engine::Toggle {
public:
    void OnPointerDown(const Engine::PointerEvent& event) override;
    void OnPointerClick(const Engine::PointerEvent& event) override;
};

}  // namespace Corvex::UI

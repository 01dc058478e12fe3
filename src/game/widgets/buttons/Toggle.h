#pragma once

#include "engine/ui/Button.h"

namespace Corvex::UI {

// What templates get when they say <Toggle/>.
class Toggle : public Engine::Toggle {
public:
    void OnPointerClick(const Engine::PointerEvent& event) override;
};

}  // namespace Corvex::UI

#pragma once

#include "engine/ui/Button.h"
#include "game/widgets/input/ButtonTag.h"

namespace Corvex::UI {

// Templates create this class for <Button/>.
class Button : public Engine::Button {
public:
    ButtonTag tag = ButtonTag::Default;   // lets code exclude this button when it blocks all others

    void OnPointerDown(const Engine::PointerEvent& event) override;
    void OnPointerClick(const Engine::PointerEvent& event) override;
    void Describe(Engine::Fields& fields) override;
};

}  // namespace Corvex::UI

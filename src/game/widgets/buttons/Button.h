#pragma once

#include "engine/ui/Button.h"
#include "game/widgets/input/ButtonTag.h"

namespace Corvex::UI {

// What templates get when they say <Button/>.
class Button : public Engine::Button {
public:
    ButtonTag tag = ButtonTag::Default;   // who may exempt it from a block

    void OnPointerDown(const Engine::PointerEvent& event) override;
    void OnPointerClick(const Engine::PointerEvent& event) override;
    void Describe(Engine::Fields& fields) override;
};

}  // namespace Corvex::UI

#pragma once

#include "game/foundation/settings/Setting.h"
#include "game/widgets/buttons/Button.h"

namespace Corvex::Zuzivaz {

// A help button that wobbles until the player has tapped any help button.
class HelpButton : public UI::Button {
public:
    void OnPointerClick(const Engine::PointerEvent& event) override;

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    void OnHelpWasClicked(Setting<>&);
};

}  // namespace Corvex::Zuzivaz

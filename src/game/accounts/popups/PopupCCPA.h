#pragma once

#include "engine/input/Input.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

// Lets the player choose whether data about them may be shared, as required by Californian law.
class PopupCCPA : public PopupBase, public Engine::IPointerClickHandler {
public:
    void OnOkayButtonPressed();

    float GetBgAlpha() const override { return 0.6f; }
    void OnPointerClick(const Engine::PointerEvent& event) override;
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    Engine::Handle<Engine::Toggle> choice;
    Engine::Handle<Engine::Text> explanation;
    Engine::Handle<Engine::Button> okButton;
};

}  // namespace Corvex::Zuzivaz

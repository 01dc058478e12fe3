#pragma once

#include <vector>

#include "game/menu/InterfaceOptionButton.h"
#include "game/widgets/buttons/Toggle.h"

namespace Corvex {

// Lets a row of option buttons pop out one after another, and folds them back. It does so while the game is paused, too.
class InterfaceSettingsButton : public Engine::Component {
public:
    static inline Engine::Event<> toggleOnEvent;   // the player opened one

    void SetSettingsVisibilityNoSound(bool enable);   // by the maps, when the player scrolls or comes back: nobody is told
    Engine::Handle<InterfaceOptionButton> GetOptionButton(OptionType type) const;
    bool IsOpen() const { return toggle->IsOn(); }
    bool IsInteractable() const { return toggle->IsInteractable(); }
    void SetInteractable(bool interactable) { toggle->SetInteractable(interactable); }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    void SetSettingsVisibility(bool enable);
    void ShowOptions(bool enable);
    void HideOptions();   // at once

    std::vector<Engine::Handle<InterfaceOptionButton>> optionButtons;   // in the order in which they pop out
    Engine::Handle<Engine::RectTransform> tray;                         // behind them, down to the last one
    Engine::Handle<UI::Toggle> toggle;
    Engine::RunningRoutine animation;
};

}  // namespace Corvex

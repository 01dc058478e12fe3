#pragma once

#include <vector>

#include "engine/ui/ScrollView.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/menu/InterfaceOptionButton.h"
#include "game/widgets/buttons/Toggle.h"

namespace Corvex {

// Opens and closes a row of option buttons, with an animation that also runs while the game is paused.
class InterfaceSettingsButton : public Engine::Component {
public:
    void CloseOptions();   // maps call this when the player comes back
    static void CloseOnScroll(Engine::ScrollView& map);   // from now on, the options close when the player scrolls this map
    Engine::Handle<InterfaceOptionButton> GetOptionButton(OptionType type) const;
    bool IsOpen() const { return toggle->IsOn(); }
    bool IsInteractable() const { return toggle->IsInteractable(); }
    void SetInteractable(bool interactable) { toggle->SetInteractable(interactable); }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    static inline Engine::Event<> opened;

    void SetSettingsVisibility(bool enable);
    void ShowOptions(bool enable);
    CommandLibrary::CommandDelegate GrowOptions();
    CommandLibrary::CommandDelegate ShrinkOptions();
    void HideOptions();   // without an animation

    std::vector<Engine::Handle<InterfaceOptionButton>> optionButtons;   // in the order in which they appear
    Engine::Handle<Engine::RectTransform> tray;                         // the background behind the options
    Engine::Handle<UI::Toggle> toggle;
    Engine::RunningRoutine animation;
};

}  // namespace Corvex

#pragma once

#include "game/foundation/commands/Holders.h"
#include "game/menu/InterfaceSettingsButton.h"
#include "game/widgets/motion/InterfaceTransition.h"

namespace Corvex {

class InterfaceCurrency;

// The root of the main menu. Other screens can slide its controls out of view when they need the room, or block all touches
// while the map changes.
//
//     menuUI->GetTransition()->HideAll();
class MenuUI : public Engine::Component {
public:
    const Engine::Handle<Zuzivaz::InterfaceTransition>& GetTransition() const { return transition; }
    const Engine::Handle<InterfaceSettingsButton>& GetSettings() const { return settings; }
    const Engine::Handle<InterfaceCurrency>& GetGoldCounter() const { return goldCounter; }
    [[nodiscard]] CommandLibrary::Token SetUIBlock() { return block.Hold(); }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::Handle<Zuzivaz::InterfaceTransition> transition;
    Engine::Handle<InterfaceSettingsButton> settings;
    Engine::Handle<InterfaceCurrency> goldCounter;
    Engine::Handle<Engine::SceneObject> uiBlocker;   // covers the whole menu
    CommandLibrary::Holders block;
};

}  // namespace Corvex

#pragma once

#include <string>
#include <vector>

#include "game/debug/DebugMenuTab.h"
#include "game/foundation/commands/Holders.h"

namespace Corvex {

class DebugConsole;

// The menu for testers, with a small button on every screen. It only exists in development runs. In all other runs, it
// destroys itself.
class DebugMenu : public Engine::Component {
public:
    void OpenDebugMenu();
    void CloseDebugMenu();
    void ToggleDebugMenu();
    void OnTabClick(int type) { SwitchTab(static_cast<DebugMenuTab::Type>(type)); }
    void SwitchTab(DebugMenuTab::Type tabToActivateType);

    void FloodMemory();              // doubles the used memory each time
    void TriggerLowMemoryWarning();
    void ClearCache();
    void ShowDebugConsole();
    void FinishCitySouvenirs();     // collects all souvenirs of the player's current city
    void UpdateDebugButtonPosition(bool isRight);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnLateUpdate() override;

private:
    std::vector<Engine::Handle<DebugMenuTab>> tabs;
    Engine::Handle<Engine::SceneObject> menuUI;
    Engine::Handle<Engine::Transform> openButton;
    Engine::Handle<DebugConsole> console;
    CommandLibrary::Token dragBlock;   // while the menu is open, drags don't turn the pages of the game below it
    bool hasBeenInitialized = false;
    std::string memoryFiller = "wurstbrot";
};

}  // namespace Corvex

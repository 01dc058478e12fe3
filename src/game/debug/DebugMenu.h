#pragma once

#include <string>
#include <vector>

#include "game/debug/DebugMenuTab.h"

namespace Corvex {

class DebugConsole;

// The menu for testers, behind a small button over every screen. The hub loads it in development runs only, and in any
// other it destroys itself: no player ever meets it.
class DebugMenu : public Engine::Component {
public:
    void OpenDebugMenu();
    void CloseDebugMenu();
    void ToggleDebugMenu();
    void OnTabClick(int type) { SwitchTab(static_cast<DebugMenuTab::Type>(type)); }
    void SwitchTab(DebugMenuTab::Type tabToActivateType);

    void FloodMemory();              // twice as much each time, without an end
    void TriggerLowMemoryWarning();
    void ClearCache();
    void ShowDebugConsole();
    void FinishCitySouveniers();     // of the city that the player has reached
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
    bool hasBeenInitialized = false;
    std::string memoryFiller = "wurstbrot";
};

}  // namespace Corvex

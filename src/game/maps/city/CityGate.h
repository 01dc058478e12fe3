#pragma once

#include <vector>

#include "game/foundation/settings/Setting.h"
#include "engine/scene/Component.h"

namespace Engine {
class Button;
}

namespace Corvex {

class InterfaceTicketUi;
class WorldSetting;

// Stands across the road behind twenty levels, and opens for a ticket. The last gate of a city leads to the next one.
class CityGate : public Engine::Component {
public:
    void Init(int newWorldIndex, int newGateIndex, Engine::Handle<InterfaceTicketUi> newTicketUi);

    int GetGateIndex() const { return gateIndex; }
    bool IsClaimed() const;
    Engine::Transform& GetAvatarAnchor() const { return *avatarAnchor; }

    void SetActiveAnimationMode(bool active);   // it looks closed until its ticket has flown in

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    void OnProgressChanged(const SettingTexts&) { UpdateLockState(); }
    void UpdateLockState();
    void OnButtonPressed();

    Engine::Handle<Engine::Button> button;
    Engine::Handle<Engine::SceneObject> ticket;                             // what a claimed gate shows
    std::vector<Engine::Handle<Engine::SceneObject>> tickets, ticketsButtons;   // one look for each gate: open and closed
    Engine::Handle<Engine::Transform> avatarAnchor;

    Engine::Handle<InterfaceTicketUi> ticketUi;
    int worldIndex = 0, gateIndex = 0;
    bool animationMode = false;
};

}  // namespace Corvex

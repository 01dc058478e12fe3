#pragma once

#include <vector>

#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/foundation/settings/Setting.h"

namespace Engine {
class Button;
class Graphic;
}

namespace Corvex {

class WorldSetting;

// A gate on the road, which opens for a ticket. There is one after every 20 levels. The last gate of
// a city leads to the next city.
class CityGate : public Engine::Component {
public:
    void Init(int newWorldIndex, int newGateIndex);
    Engine::Event<> tapped;   // the player has tapped the gate; InterfaceTicketUi treats this as a tap on the ticket

    bool IsClaimed() const;
    Engine::Transform& GetAvatarAnchor() const { return *avatarAnchor; }

    void SetMustLookClosed(bool newMustLookClosed);   // even if the gate is open
    CommandLibrary::CommandEnumerator Open();         // lets the door disappear softly

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    void OnProgressChanged(const SettingTexts&) { ShowWhetherOpen(); }
    void ShowWhetherOpen();
    void OnButtonPressed();

    Engine::Handle<Engine::Button> button;
    Engine::Handle<Engine::SceneObject> ticket;                             // shown when the gate is claimed
    std::vector<Engine::Handle<Engine::SceneObject>> tickets, ticketsButtons;   // pictures on open and closed gates, by gate index
    Engine::Handle<Engine::Transform> avatarAnchor;
    Engine::Handle<Engine::Graphic> openGate;

    int worldIndex = 0, gateIndex = 0;
    bool mustLookClosed = false;
};

}  // namespace Corvex

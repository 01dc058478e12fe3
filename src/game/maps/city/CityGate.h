#pragma once

#include <vector>

#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "game/foundation/settings/Setting.h"

namespace Engine {
class Button;
}

namespace Corvex {

class WorldSetting;

// Stands across the road behind twenty levels, and opens for a ticket. The last gate of a city leads to the next one.
class CityGate : public Engine::Component {
public:
    void Init(int newWorldIndex, int newGateIndex);
    Engine::Event<> ticketWanted;               // a tap, as if on the ticket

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

    int worldIndex = 0, gateIndex = 0;
    bool animationMode = false;
};

}  // namespace Corvex

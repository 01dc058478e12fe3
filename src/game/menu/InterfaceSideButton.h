#pragma once

#include <vector>

#include "engine/core/Event.h"
#include "engine/scene/Transform.h"

namespace Corvex {

// A button of the column beside the map. It may show and hide its own object.
class InterfaceSideButton : public Engine::Component {
public:
    Engine::Event<> activationStateChanged;

    float GetSlotHeight() const { return slotHeight; }   // what it takes of the column

    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override { activationStateChanged(); }
    void OnDisable() override { activationStateChanged(); }

private:
    float slotHeight = 120;
};

// The column. It closes the gaps of hidden buttons.
class InterfaceSideButtonContainer : public Engine::Component {
public:
    void AddButton(InterfaceSideButton& button);   // below the others

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnStart() override { PlaceButtons(); }

private:
    void PlaceButtons();

    std::vector<Engine::Handle<InterfaceSideButton>> sceneButtons;
};

}  // namespace Corvex

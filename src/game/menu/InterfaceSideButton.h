#pragma once

#include <vector>

#include "engine/core/Event.h"
#include "engine/scene/Transform.h"
#include "game/foundation/settings/Setting.h"
#include "game/widgets/layout/IResizable.h"

namespace Corvex {

// A button of the column beside the map. It may show and hide its own object, or only what is seen of it.
class InterfaceSideButton : public Engine::Component {
public:
    Engine::Event<> activationStateChanged;

    float GetSlotHeight() const { return slotHeight + footerHeight; }   // what it takes of the column
    void SetFooterHeight(float height);                                 // of a line below it; 0: it has none
    bool IsSeen() const;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override { activationStateChanged(); }
    void OnDisable() override { activationStateChanged(); }
    void OnLateUpdate() override;   // in the same frame, or it would be seen in another one's place

private:
    void OnProgressChanged(const SettingTexts&);

    float slotHeight = 120, footerHeight = 0;
    int fromLevel = 1;                          // for newcomers it isn't there
    Engine::Handle<Engine::SceneObject> look;   // what is seen of it, if that hides while the button goes on
    bool wasSeen = false;
};

// The column. It closes the gaps of hidden buttons, and moves the others together when they are more than fit: the first
// stands at its upper edge, and the last no lower than at the other one. A column without a height lets them all have their room.
// When one comes or goes, the others glide to their new places.
class InterfaceSideButtonContainer : public Engine::Component, public Zuzivaz::IResizable {
public:
    void AddButton(InterfaceSideButton& button);   // below the others

    void ResizeUI() override;   // away from notch and system bar
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnStart() override;

private:
    void PlaceButtons(bool glides);
    void Rearrange() { PlaceButtons(GetObject().IsActive()); }

    std::vector<Engine::Handle<InterfaceSideButton>> sceneButtons;
    std::vector<Engine::Handle<InterfaceSideButton>> placed;   // those that were seen before
    Engine::RunningRoutine gliding;
};

}  // namespace Corvex

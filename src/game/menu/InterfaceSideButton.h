#pragma once

#include <vector>

#include "engine/core/Event.h"
#include "engine/scene/Transform.h"
#include "game/foundation/settings/Setting.h"
#include "game/widgets/layout/IResizable.h"

namespace Corvex {

// A button in the column beside the map. To hide the button, deactivate its object. If its components must keep running,
// only deactivate `look`.
class InterfaceSideButton : public Engine::Component {
public:
    Engine::Event<> activationStateChanged;

    float GetSlotHeight() const { return slotHeight; }       // height that the button needs in the column, without its footer
    float GetFooterHeight() const { return footerHeight; }   // height of the text below the button; 0 if there is none
    void SetFooterHeight(float height);
    bool IsSeen() const;
    bool GrowsByItself() const { return growsByItself; }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override { activationStateChanged(); }
    void OnDisable() override { activationStateChanged(); }
    void OnLateUpdate() override;   // closes the gap of a hidden button before the frame is drawn

private:
    void OnProgressChanged(const SettingTexts&);

    float slotHeight = 120, footerHeight = 0;
    int fromLevel = 1;                          // newcomers only see the button after they have reached this level
    // The visible part of the button. If only this is hidden, the button's components stay active.
    Engine::Handle<Engine::SceneObject> look;
    bool growsByItself = false;                 // the button has its own animation for this, so the column doesn't scale it
    bool wasSeen = false;
};

// The column of buttons beside the map. It leaves no gaps for hidden buttons. If the buttons need more room than the column
// has, they move closer together, but without covering the texts below them. A column with a height of 0 has unlimited room. New
// buttons grow, and the others glide to their new places.
class InterfaceSideButtonContainer : public Engine::Component, public Zuzivaz::IResizable {
public:
    void AddButton(InterfaceSideButton& button);   // below the existing buttons

    void ResizeUI() override;
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnStart() override;

private:
    struct Move {
        Engine::Handle<InterfaceSideButton> button;
        Engine::Vector2 start, end;
        float startScale;   // 0 for new buttons
    };
    void PlaceButtons(bool isAnimated);
    void Rearrange() { PlaceButtons(GetObject().IsActive()); }
    static Move MakeMove(InterfaceSideButton& button, float y, bool isNew);
    float GetSlotScale() const;
    Engine::Routine Glide(std::vector<Move> moves);
    static void Show(const std::vector<Move>& moves, double progress);

    std::vector<Engine::Handle<InterfaceSideButton>> sceneButtons;
    std::vector<Engine::Handle<InterfaceSideButton>> visibleButtons;   // the buttons that were visible in the last PlaceButtons()
    Engine::RunningRoutine gliding;
};

}  // namespace Corvex

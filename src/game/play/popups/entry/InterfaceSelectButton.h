#pragma once

#include "engine/core/Event.h"
#include "engine/ui/Button.h"

namespace Corvex::Zuzivaz {

// A button that can be selected. It doesn't select itself: the code that handles its clicks has to do that.
class InterfaceSelectButton : public Engine::Component {
public:
    Engine::Event<> selectionChanged;

    void Select(bool isFromVideo);
    void Deselect(bool invokeCallBack);

    bool IsSelected() const { return isSelected; }
    bool IsSelectedWithAds() const { return isSelectedWithAds; }   // selected because the player has watched a video
    void ForgetAds() { isSelectedWithAds = false; }
    Engine::Button& GetButton() const { return *button; }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::Handle<Engine::Button> button;
    bool deselectByClickAgain = true;   // if false, the button ignores taps while it is selected
    bool isSelected = false, isSelectedWithAds = false;
};

}  // namespace Corvex::Zuzivaz

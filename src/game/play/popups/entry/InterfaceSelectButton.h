#pragma once

#include "engine/core/Event.h"
#include "engine/ui/Button.h"

namespace Corvex::Zuzivaz {

// A button that can be chosen. Whoever listens to its taps decides whether one chooses it.
class InterfaceSelectButton : public Engine::Component {
public:
    Engine::Event<> selectionChanged;

    void Select(bool selectedWithAds);
    void Deselect(bool invokeCallBack);

    bool IsSelected() const { return isSelected; }
    bool IsSelectedWithAds() const { return isSelectedWithAds; }   // for a video that was watched
    void ForgetAds() { isSelectedWithAds = false; }
    Engine::Button& GetButton() const { return *button; }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::Handle<Engine::Button> button;
    bool deselectByClickAgain = true;   // else it takes no taps while it is chosen
    bool isSelected = false, isSelectedWithAds = false;
};

}  // namespace Corvex::Zuzivaz

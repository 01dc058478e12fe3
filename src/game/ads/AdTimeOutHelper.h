#pragma once

#include <set>

#include "engine/ui/Button.h"
#include "game/popups/framework/IBackButtonListener.h"

namespace Corvex {

// Lets the player continue if an ad disappears without reporting that it has been closed. While an ad is open, there is a button
// behind it, which the player can only tap if the ad has disappeared. Pointers to ads are only used as IDs.
class AdTimeOutHelper : public Engine::Component, public IBackButtonListener {
public:
    void StartListeningForTimeOut(const void* ad);
    bool TimeOutReached(const void* ad) const { return !activeTimeOuts.contains(ad); }
    void Deactivate(const void* ad);

    bool OnGoogleBackButtonPressed() override;
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnStart() override;

private:
    void ReleaseAll();

    Engine::Handle<Engine::SceneObject> timeOutCanvas;
    Engine::Handle<Engine::Button> timeOutButton;
    std::set<const void*> activeTimeOuts;
};

}  // namespace Corvex

#pragma once

#include <set>

#include "engine/ui/Button.h"
#include "game/popups/framework/IBackButtonListener.h"

namespace Corvex {

// The way out when an ad has gone and never says so: a button that lies below each ad while it is seen. Ads are told apart
// by their address.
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

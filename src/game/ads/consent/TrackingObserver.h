#pragma once

#include "engine/scene/Component.h"

namespace Corvex {

// Shows the system's question about tracking as soon as the configuration requires it. Whenever the player returns to the game,
// checks if they have changed their answer in the phone's settings.
class TrackingObserver : public Engine::Component {
protected:
    void OnCreate() override;
    void OnFocus(bool hasFocus) override;

private:
    void AskAtOnce();

    bool hasAsked = false;   // prevents a second question when the configuration is loaded again
};

}  // namespace Corvex

#pragma once

#include "engine/scene/Component.h"

namespace Corvex {

// Has the system ask whether the player may be tracked as soon as the configuration wants it, and looks whenever he comes back
// whether he has changed his mind.
class TrackingObserver : public Engine::Component {
protected:
    void OnCreate() override;
    void OnFocus(bool hasFocus) override;

private:
    void AskAtOnce();

    bool hasAsked = false;   // configurations come again and again
};

}  // namespace Corvex

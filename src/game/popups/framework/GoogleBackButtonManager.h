#pragma once

#include <map>
#include <vector>

#include "engine/scene/Component.h"
#include "game/popups/framework/IBackButtonListener.h"

namespace Corvex {

// Offers each press of the device's back button to one listener after another, until a listener handles it.
class GoogleBackButtonManager : public Engine::Component {
public:
    void RegisterListener(Engine::Handle<IBackButtonListener> listener, BackButtonListener type);
    void RemoveListener(BackButtonListener type) { listenerDict.erase(type); }

    void InvokeBackButtonEvent();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnUpdate() override;

private:
    std::vector<BackButtonListener> listeners;   // in the order in which the listeners are asked to handle a press
    std::map<BackButtonListener, Engine::Handle<IBackButtonListener>> listenerDict;
};

}  // namespace Corvex

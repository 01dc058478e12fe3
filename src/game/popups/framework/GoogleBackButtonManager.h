#pragma once

#include <map>
#include <vector>

#include "engine/scene/Component.h"
#include "game/popups/framework/IBackButtonListener.h"

namespace Corvex {

// Asks one listener after another what the phone's back button does, until one has used up the press.
class GoogleBackButtonManager : public Engine::Component {
public:
    void RegisterListener(Engine::Handle<IBackButtonListener> listener, BackButtonListener type);
    void RemoveListener(BackButtonListener type) { listenerDict.erase(type); }

    void InvokeBackButtonEvent();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnUpdate() override;

private:
    std::vector<BackButtonListener> listeners;   // in the order in which they are asked
    std::map<BackButtonListener, Engine::Handle<IBackButtonListener>> listenerDict;
};

}  // namespace Corvex

#pragma once

#include "engine/scene/Component.h"

namespace Corvex {

// The first thing that the player sees: it starts the hub, and goes on to the menu once the player's state is there.
class GameLoadingBehaviour : public Engine::Component {
protected:
    void OnStart() override { StartRoutine(Load()); }

private:
    Engine::Routine Load();
};

}  // namespace Corvex

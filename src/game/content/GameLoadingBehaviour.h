#pragma once

#include "game/content/LoadingBar.h"

namespace Corvex {

// The first thing that the player sees: it starts the hub, and hands its picture over to the menu once the player's
// state is there.
class GameLoadingBehaviour : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnStart() override { StartRoutine(Load()); }

private:
    Engine::Routine Load();
    Engine::Routine ShowProgress();
    void HandOver();

    Engine::Handle<LoadingBar> loadingBar;
    Engine::Handle<Engine::SceneObject> transferObj;   // the picture
};

}  // namespace Corvex

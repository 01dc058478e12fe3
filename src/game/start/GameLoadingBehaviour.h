#pragma once

#include <string>

#include "engine/text/Text.h"
#include "game/start/LoadingBar.h"

namespace Corvex {

// The first thing that the player sees: it starts the hub and loads the menu behind a bar, and hands the bar's value and
// its picture over to the title screen.
class GameLoadingBehaviour : public Engine::Component {
public:
    // There are no translations yet when the bar shows, so it brings its own.
    static std::string GetLoadingBarTranslation();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnStart() override { StartRoutine(Load()); }

private:
    Engine::Routine Load();
    Engine::Routine PrepareAhead();   // what would hold up a later frame
    Engine::Routine PrewarmPool();
    Engine::Routine LoadMenu();

    Engine::Handle<LoadingBar> loadingBar;
    Engine::Handle<Engine::Text> loadingBarText;
    Engine::Handle<Engine::SceneObject> transferObj;   // the picture
};

}  // namespace Corvex

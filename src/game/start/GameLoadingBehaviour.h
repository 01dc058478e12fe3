#pragma once

#include <string>

#include "engine/text/Text.h"
#include "game/start/LoadingBar.h"

namespace Corvex {

// The loading screen. Starts the hub, and loads the menu while a bar shows the progress. Then passes the picture
// and the bar's value to the title screen.
class GameLoadingBehaviour : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnStart() override { StartRoutine(Load()); }

private:
    // This text has its own translations, because the bar appears before the game's texts are loaded.
    static std::string GetLoadingBarTranslation();

    Engine::Routine Load();
    Engine::Routine PreloadPicturesAndAudio();   // slow work, which would otherwise delay a later frame
    Engine::Routine PrewarmPool();
    Engine::Routine LoadMenu();

    Engine::Handle<LoadingBar> loadingBar;
    Engine::Handle<Engine::Text> loadingBarText;
    Engine::Handle<Engine::SceneObject> titlePicture;   // the picture that the title screen takes over
};

}  // namespace Corvex

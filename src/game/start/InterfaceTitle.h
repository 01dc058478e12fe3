#pragma once

#include "game/popups/framework/IBackButtonListener.h"
#include "game/start/LoadingBar.h"
#include "game/widgets/buttons/Button.h"

namespace Corvex {

class TitleTransition;

// The title screen. It goes on with the bar and the picture of the loading screen, fetches the player's city, waits for what
// has to be known before he can play, and then offers to play.
class InterfaceTitle : public Engine::Component, public IBackButtonListener {
public:
    void TransferGameSceneLoadingTime(double seconds) { gameSceneLoadingTime = seconds; }
    void PassObjects(const LoadingBar& oldBar, Engine::SceneObject& transferObj);

    bool OnGoogleBackButtonPressed() override;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    Engine::Routine Load();
    Engine::Routine LoadCityContent();
    Engine::Routine WaitForConfiguration();
    Engine::Routine AskWhileLoading();
    Engine::Routine AskForTerms();
    Engine::Routine AskForTracking();
    void OnTitleButton();
    void OnGoogleButton();
    void OnFBButton();
    void OnFBHint();   // what it is good for
    void OnLoggedIn();
    Engine::Routine EnterOnceLoggedIn();
    void ShowLoginButtons();

    Engine::Handle<TitleTransition> titleTransition;
    Engine::Handle<LoadingBar> loadingBar;
    Engine::Handle<UI::Button> playButton, googleButton, facebookButton, facebookHint;

    Engine::Handle<Engine::SceneObject> titleObject;   // the picture
    double gameSceneLoadingTime = 0;                   // seconds
};

}  // namespace Corvex

#pragma once

#include "game/popups/framework/IBackButtonListener.h"
#include "game/start/LoadingBar.h"
#include "game/widgets/buttons/Button.h"

namespace Corvex {

class TitleTransition;

// The title screen. Continues the progress bar of the loading screen, while it downloads the player's city and waits for the
// configuration. Then shows the play button.
class InterfaceTitle : public Engine::Component, public IBackButtonListener {
public:
    void TransferGameSceneLoadingTime(double seconds) { gameSceneLoadingTime = seconds; }
    void TakeOverScreen(const LoadingBar& oldBar, Engine::SceneObject& titlePicture);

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
    void OnFBHint();   // explains the advantages of a login
    void OnLoggedIn();
    Engine::Routine EnterWhenLoggedIn();
    void UpdateLoginButtons();

    Engine::Handle<TitleTransition> titleTransition;
    Engine::Handle<LoadingBar> loadingBar;
    Engine::Handle<UI::Button> playButton, googleButton, facebookButton, facebookHint;

    Engine::Handle<Engine::SceneObject> titleObject;   // picture from the loading screen
    double gameSceneLoadingTime = 0;                   // seconds
};

}  // namespace Corvex

#pragma once

#include "game/popups/framework/PopupBase.h"

namespace Engine {
class Toggle;
}

namespace Corvex::Zuzivaz {

class GameController;

struct PausePUData : PopupDataBase {
    Engine::Handle<GameController> gameController;
};

// The menu of a paused level. The level continues when the popup has closed. The toggles change the player's settings.
class PopupPause : public PopupBase {
public:
    ErrorType CheckOpenConditions(const PopupData& data) override;
    void ClosePopup() override;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnDisable() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    Engine::Handle<Engine::Button> quitButton;
    Engine::Handle<Engine::Toggle> musicToggle, soundToggle, autoZoomToggle;
    Engine::Handle<GameController> gameController;
    bool isOpen = false;
};

}  // namespace Corvex::Zuzivaz

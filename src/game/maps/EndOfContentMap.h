#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "engine/core/Event.h"
#include "game/menu/BottomUiElement.h"

namespace Corvex {

class InterfaceQuickStartButton;

namespace Zuzivaz {
class LevelData;
}

// The Lantern Festival, which opens when the player has finished the last city. Its only button starts a random level from any
// city. These levels count for a weekly tournament.
class EndOfContentMap : public Engine::Component {
public:
    void SetShown(bool isShown);
    void LoadLevel(std::function<void()> onFinished);   // calls onFinished() even if no level could be loaded
    void Play(bool force);                              // starts the loaded level; if there is none, loads one first
    Engine::Event<> nextCityFound;                      // the player can go on to a new city
    static bool IsOpen();                               // true after the last city, until the game can load a new one

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    void OnLevelLoaded(std::shared_ptr<Zuzivaz::LevelData> newLevel, const std::function<void()>& onFinished);
    void ShowButton();
    static void EnterNewTournament();
    void ExplainNewTournament();
    void PlayLevel(bool force);
    bool GoToNewCity();

    Engine::Handle<Engine::SceneObject> eocContentGO;
    std::vector<Engine::Handle<Engine::SceneObject>> cityWidgets;   // hidden while the festival is shown
    Engine::Handle<InterfaceQuickStartButton> eocPlayButton;
    BottomUiElement::IconSprites mapIconSprites, eocIconSprites;   // for the map's button in the bottom bar

    std::shared_ptr<Zuzivaz::LevelData> level;          // null if it couldn't be loaded
    bool isLoading = false;
};

}  // namespace Corvex

#pragma once

#include <memory>
#include <vector>

#include "engine/graphics/Canvas.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

class LevelMapBehaviour;

// The flight from the title into the player's city. A city that isn't on the device is downloaded behind the clouds; over
// mobile data the player is asked first. When it can't be had, he lands in the one before it. Who was asked stays on the
// title at first, since he may want to find a network; if his next try fails, too, he can play there.
class TitleTransition : public Engine::Component {
public:
    void PlayTitleTransition(int cityIndex);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    struct Opening;   // the attempt at one city

    CommandLibrary::CommandEnumerator Fly(int ownCity);
    std::shared_ptr<Opening> SelectCity(int cityIndex);
    CommandLibrary::CommandEnumerator AskForDownload(std::shared_ptr<Opening> opening);
    CommandLibrary::CommandEnumerator LoadCity(std::shared_ptr<Opening> opening);
    CommandLibrary::CommandEnumerator OpenMap(std::shared_ptr<Opening> opening);
    void ShowMenu(bool isShown);
    void Land();
    void StayOnTitle();

    Engine::Handle<Engine::CanvasGroup> title;                  // takes no touches during the flight
    std::vector<Engine::Handle<Engine::SceneObject>> menu;      // hidden until the city opens
    Engine::Handle<LevelMapBehaviour> levelMapMenu;
    Engine::RunningRoutine flight;
    bool isFlying = false;
    bool hasStayed = false;                                     // for want of his city
    int timeout = 60;                                           // seconds for a city; each failure gives the next more
};

}  // namespace Corvex

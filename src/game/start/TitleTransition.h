#pragma once

#include <memory>
#include <vector>

#include "engine/graphics/Canvas.h"
#include "game/config/records/ContentContainer.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

class LevelMapBehaviour;

// Leads the player from the title screen to their city. If the city isn't on the device, downloads it while clouds cover the
// screen. Asks the player before using mobile data.
//
// If the city can't be loaded, opens the previous city instead. But if the player was asked about mobile data, the first failure
// leads back to the title screen, so that the player can look for another network.
class TitleTransition : public Engine::Component {
public:
    void PlayTitleTransition(int cityIndex);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    struct Opening;   // an attempt to open a city

    CommandLibrary::CommandEnumerator LeaveTitle(int ownCity);
    std::shared_ptr<Opening> SelectCity(int cityIndex);
    CommandLibrary::CommandEnumerator AskForDownload(std::shared_ptr<Opening> opening);
    CommandLibrary::CommandEnumerator LoadCity(std::shared_ptr<Opening> opening);
    CommandLibrary::CommandEnumerator OpenMap(std::shared_ptr<Opening> opening);
    const ContentContainer::City* SelectCityAfterFailure(int failedCity, bool isDownloadGivenUp);
    void ShowMenu(bool isShown);
    void FinishTransition();
    void ReturnToTitle();

    Engine::Handle<Engine::CanvasGroup> title;                  // ignores touches during the transition
    std::vector<Engine::Handle<Engine::SceneObject>> menu;
    Engine::Handle<LevelMapBehaviour> levelMapMenu;
    Engine::RunningRoutine transition;
    bool isInTransition = false;
    bool hasReturnedToTitle = false;                            // whether a failure has already led back to the title screen
    int timeout = 60;                                           // seconds for loading a city; longer after each failure
};

}  // namespace Corvex

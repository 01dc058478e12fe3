#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "engine/core/Event.h"
#include "game/content/BaseAddressable.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/foundation/commands/Holders.h"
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
    void GoToNewCityOrElse(std::function<void()> stay);
    CommandLibrary::CommandEnumerator Leave(int cityId, std::function<void()> stay);
    static CommandLibrary::CommandDelegate CheckOnDevice(Addressable city, std::shared_ptr<bool> isOnDevice);
    CommandLibrary::CommandDelegate AskForDownload();
    CommandLibrary::CommandEnumerator Download(Addressable city);

    Engine::Handle<Engine::SceneObject> eocContentGO;
    std::vector<Engine::Handle<Engine::SceneObject>> cityWidgets;   // hidden while the festival is shown
    Engine::Handle<InterfaceQuickStartButton> eocPlayButton;
    BottomUiElement::IconSprites mapIconSprites, eocIconSprites;   // for the map's button in the bottom bar

    std::shared_ptr<Zuzivaz::LevelData> level;          // null if it couldn't be loaded
    bool isLoading = false;
    CommandLibrary::Holders leaving;                    // held while the game looks for a new city
    std::optional<bool> mayDownload;   // whether the player allows the download over mobile data; empty until they were asked
    bool hasWaited = false;                             // whether the player has already waited for a download
};

}  // namespace Corvex

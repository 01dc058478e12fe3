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

// Behind the last city: one screen with one button, and each time another level drawn from all cities. It belongs to a
// weekly tournament, whose ranking is a tap away.
class EndOfContentMap : public Engine::Component {
public:
    void SetShown(bool isShown);
    void LoadLevel(std::function<void()> onFinished);   // also if there is none
    void Play();                                        // first loads the level, if that has failed before
    Engine::Event<> nextCityFound;                      // its way doesn't end here any more
    static bool IsOpen();                               // he plays here, or can't have the city that has come out

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    void TakeLevel(std::shared_ptr<Zuzivaz::LevelData> newLevel, const std::function<void()>& onFinished);
    void ShowButton();
    void PlayLevel();
    void LeaveForNextCity(std::function<void()> stay);
    CommandLibrary::CommandEnumerator Leave(int cityId, std::function<void()> stay);
    static CommandLibrary::CommandDelegate Look(Addressable city, std::shared_ptr<bool> isThere);
    CommandLibrary::CommandEnumerator Fetch(Addressable city);

    Engine::Handle<Engine::SceneObject> eocContentGO;
    std::vector<Engine::Handle<Engine::SceneObject>> cityWidgets;   // of no use here
    Engine::Handle<InterfaceQuickStartButton> eocPlayButton;
    BottomUiElement::IconSprites mapIconSprites, eocIconSprites;   // of the map's button in the bar: in a city, and here

    std::shared_ptr<Zuzivaz::LevelData> level;          // none: it couldn't be loaded
    bool isLoading = false;
    CommandLibrary::Holders leaving;                    // until it is known whether he does
    std::optional<bool> mayDownload;                    // the next city, over mobile data; for as long as the game runs
    bool hasWaited = false;                             // for it
};

}  // namespace Corvex

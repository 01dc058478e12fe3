#pragma once

#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

class LevelMapBehaviour;

// What waits for the player when he comes to the map: for the first time in a run of the game, from the world map, or back
// from another page. Events, offers and tutorials have their turns one after another, in the order of the tables.
class MapEvents : public Engine::Component {
public:
    void AfterFirstLoad();
    void LevelMapEntered();
    void TryShowEvents(bool force);       // else only if some were due while another page was in view
    void RefreshEvents();                 // the player is back in the game, or an event is over

    CommandLibrary::CommandEnumerator TryReloadCity();   // asks, if newer content was found

protected:
    void OnCreate() override;
    void OnFocus(bool hasFocus) override;

private:
    LevelMapBehaviour& GetMap() const;
    bool CanShowEvents() const;
    void OnServerConfigurationLoaded();
    void OnDifferentWorldProgressLoaded();
    CommandLibrary::CommandEnumerator FirstLoadCommands();
    CommandLibrary::CommandEnumerator ShowEvents();

    bool tryShowEventsOnNextScrollIn = false;
};

}  // namespace Corvex

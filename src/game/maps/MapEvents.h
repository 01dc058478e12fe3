#pragma once

#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

class LevelMapBehaviour;
struct MapVisit;

// What waits for the player when he comes to the map: for the first time in a run of the game, from the world map, or back
// from another page. Events, offers and lessons have their turns then: MapTurns.
class MapEvents : public Engine::Component {
public:
    void AfterFirstLoad();
    void LevelMapEntered();
    void TryShowEvents(bool force);       // else only if some were due while another page was in view
    void RefreshEvents();                 // the player is back in the game, or an event is over

    void CheckContentAhead();                            // while the map has something to show
    CommandLibrary::CommandEnumerator TryReloadCity();   // asks, if newer content was found

protected:
    void OnCreate() override;
    void OnFocus(bool hasFocus) override;

private:
    LevelMapBehaviour& GetMap() const;
    bool CanShowEvents() const;
    void OnServerConfigurationLoaded();
    void OnDifferentWorldProgressLoaded();
    CommandLibrary::CommandEnumerator FirstLoadCommands(std::shared_ptr<MapVisit> visit);

    bool tryShowEventsOnNextScrollIn = false;
    bool isCheckedAhead = false;
};

}  // namespace Corvex

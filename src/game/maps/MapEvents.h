#pragma once

#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/foundation/commands/Holders.h"

namespace Corvex {

class LevelMapBehaviour;
struct MapVisit;

// What waits for the player when he comes to the map: for the first time in a run of the game, from the world map, or back
// from another page. Events, offers and lessons have their turns then: MapTurns.
class MapEvents : public Engine::Component {
public:
    void AfterFirstLoad();
    void LevelMapEntered();
    void TryShowEvents(bool force);       // they are due, as when he is back in the game or an event is over; else those that were

    void CheckContentAhead();                            // while the map has something to show
    CommandLibrary::CommandEnumerator TryReloadCity();   // asks, if newer content was found

protected:
    void OnCreate() override;
    void OnFocus(bool hasFocus) override;
    void OnUpdate() override { TryShowEvents(false); }

private:
    LevelMapBehaviour& GetMap() const;
    bool CanShowEvents() const;
    void OnServerConfigurationLoaded();
    void OnDifferentWorldProgressLoaded();
    CommandLibrary::CommandEnumerator FirstLoadCommands(std::shared_ptr<MapVisit> visit);

    bool areEventsDue = false;
    CommandLibrary::Holders reload;   // somebody looks for newer content, or asks
    bool isCheckedAhead = false;
};

}  // namespace Corvex

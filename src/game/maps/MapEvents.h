#pragma once

#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

class LevelMapBehaviour;

// What waits for the player when he comes to the map: for the first time in a run of the game, from the world map, or back
// from another page.
class MapEvents : public Engine::Component {
public:
    void AfterFirstLoad();
    void LevelMapEntered();
    void TryShowEvents(bool force);

private:
    LevelMapBehaviour& GetMap() const;
    CommandLibrary::CommandEnumerator FirstLoadCommands();
};

}  // namespace Corvex

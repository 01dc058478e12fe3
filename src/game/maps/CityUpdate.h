#pragma once

#include "engine/scene/Component.h"
#include "game/content/RuntimeAddressables.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

// Reloads the city on the map if newer content is available, or if an experiment has assigned a shorter version of the city. A
// popup tells the player first. Also opens the world map if the player has reached another city on a different device.
class CityUpdate : public Engine::Component {
public:
    CommandLibrary::CommandEnumerator TryReloadCity();   // tells the player if the city has changed, and reloads it

protected:
    void OnCreate() override;

private:
    bool IsCityShown() const;
    static CommandLibrary::CommandEnumerator DownloadNewerContent(Engine::Handle<CityUpdate> self, CityAddressable city);
    CommandLibrary::CommandEnumerator ShowLoadedProgress();
};

}  // namespace Corvex

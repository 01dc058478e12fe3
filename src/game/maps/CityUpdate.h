#pragma once

#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/foundation/commands/Holders.h"

namespace Corvex {

class CityAddressable;

// Reloads the city on the map if newer content is available, or if an experiment has assigned a shorter version of the city. A
// popup tells the player first. Also opens the world map if the player has reached another city on a different device.
class CityUpdate : public Engine::Component {
public:
    void PrefetchContent();                              // starts checking for updates early, so that TryReloadCity() needn't wait
    CommandLibrary::CommandEnumerator TryReloadCity();    // tells the player if the city has changed, and reloads it

protected:
    void OnCreate() override;

private:
    bool IsCityShown() const;
    void StartCheckForNewerContent();
    void DownloadInBackground(const CityAddressable& city);
    CommandLibrary::CommandEnumerator ShowLoadedProgress();

    CommandLibrary::Holders checking;   // held while TryReloadCity() runs
    bool hasPrefetchAskedServer = false;   // PrefetchContent() has already started the next check for newer content
};

}  // namespace Corvex

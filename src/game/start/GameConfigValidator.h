#pragma once

#include "engine/scene/Component.h"
#include "game/backend/GameConfigLoader.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

// Shows a popup if the game is under maintenance or has a newer version. On the title screen, the popup opens at once. On
// the map, it waits until the player isn't busy. Recommends an update only once.
class GameConfigValidator : public Engine::Component {
protected:
    void OnStart() override;

private:
    void CheckUpdate();
    bool IsPopupDue() const;
    CommandLibrary::CommandEnumerator ShowOnFreeMap();
    void Show();
    void ShowMaintenance();
    void ShowNewVersion(GameConfigLoader::VersionStatus status);

    bool wasUpdateRecommended = false;
};

}  // namespace Corvex

#pragma once

#include "engine/scene/Component.h"
#include "game/backend/GameConfigLoader.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

// Announces maintenance and newer versions: on the title screen at once, later as soon as the map is free. Recommends an
// update only once.
class GameConfigValidator : public Engine::Component {
protected:
    void OnStart() override;

private:
    void CheckUpdate();
    bool HasNews() const;
    CommandLibrary::CommandEnumerator ShowOnFreeMap();
    void Show();

    bool hasRecommendedUpdate = false;
};

}  // namespace Corvex

#include "game/state/trees/UserNonPersistent.h"

#include "game/foundation/hub/ManagersToCome.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

UserNonPersistent::UserNonPersistent(Engine::Handle<GameConfigBehaviour> gameConfig) : gameConfig(gameConfig) {
    Assertions::Assert::IsNotNull(gameConfig);
    SetName("nonPersistent");
    AddSettings(worldIndex, levelIndex);
}

}  // namespace Corvex

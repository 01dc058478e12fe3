#include "game/state/trees/UserNonPersistent.h"

namespace Corvex {

UserNonPersistent::UserNonPersistent() {
    SetName("nonPersistent");
    AddSettings(worldIndex, levelIndex);
}

}  // namespace Corvex

#include "game/backend/records/Profiles.h"

#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex {

bool UserProfile::IsMine() const {
    const auto config = DataFramework::Find<GameConfigBehaviour>();
    const auto* document = config ? config->GetGameConfiguration() : nullptr;
    return document && userId == document->myLinkedCognitoId;
}

}  // namespace Corvex

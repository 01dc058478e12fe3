#include "game/accounts/maker/CcpaHelper.h"

#include "engine/scene/ComponentTypes.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/logins/FBHandler.h"
#include "sdk/ccpa/CcpaService.h"

namespace Corvex {

using Vantor::CcpaSdk::CcpaService;

REGISTER_COMPONENT(CcpaHelper)

namespace {

// Returns the player's IDs on Facebook and on the game's server. The service already knows the IDs of the device.
CcpaService::Ids FindIds() {
    CcpaService::Ids ids = {DataFramework::Get<FBHandler>()->GetUserId()};
    const auto* document = DataFramework::Get<GameConfigBehaviour>()->GetGameConfiguration();
    if (document) ids.insert(document->myLinkedCognitoId);
    ids.erase("");
    return ids;
}

}  // namespace

void CcpaHelper::OnStart() {
    CcpaService::Init(FindIds());
    isStarted = true;
    const auto update = [](auto&&...) { CcpaService::GetService().SetIds(FindIds()); };
    DataFramework::Get<FBHandler>()->loggedInChanged.Add(*this, update);
    DataFramework::Get<GameConfigBehaviour>()->documentsReplaced.Add(*this, update);
}

bool CcpaHelper::ShouldShowPersonalizedAds() const { return isStarted && CcpaService::GetService().ShouldShowAds(); }

}  // namespace Corvex

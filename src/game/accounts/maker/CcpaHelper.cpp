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

// Starts the service that tells whether the player may see personalized ads. CCPA is a Californian law about personal data. The
// service needs the player's IDs, which change when they log in to Facebook or when a new configuration arrives.
void CcpaHelper::OnStart() {
    CcpaService::Init(FindIds());
    isStarted = true;
    const auto updateIds = [](auto&&...) { CcpaService::GetService().SetIds(FindIds()); };
    DataFramework::Get<FBHandler>()->loggedInChanged.Add(*this, updateIds);
    DataFramework::Get<GameConfigBehaviour>()->documentsReplaced.Add(*this, updateIds);
}

bool CcpaHelper::ShouldShowPersonalizedAds() const { return isStarted && CcpaService::GetService().AllowsDataSharing(); }

}  // namespace Corvex

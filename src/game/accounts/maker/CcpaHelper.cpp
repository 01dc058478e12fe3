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

// A law of California (CCPA) restricts ads that are chosen with the player's data. A web service knows whether this player may see
// such ads. It recognizes them by their IDs, for example on Facebook.
void CcpaHelper::OnStart() {
    CcpaService::Init(FindIds());
    isStarted = true;
    // The player gets another ID when they log in to Facebook, and the configuration can contain a new one.
    const auto updateIds = [](auto&&...) { CcpaService::GetService().SetIds(FindIds()); };
    DataFramework::Get<FBHandler>()->loggedInChanged.Add(*this, updateIds);
    DataFramework::Get<GameConfigBehaviour>()->documentsReplaced.Add(*this, updateIds);
}

bool CcpaHelper::ShouldShowPersonalizedAds() const { return isStarted && CcpaService::GetService().AllowsDataSharing(); }

}  // namespace Corvex

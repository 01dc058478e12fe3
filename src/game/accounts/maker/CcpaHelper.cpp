#include "game/accounts/maker/CcpaHelper.h"

#include "engine/scene/ComponentTypes.h"
#include "game/ads/IAdProvider.h"
#include "game/ads/IInterstitialAdIntegration.h"
#include "game/ads/IRewardedAdIntegration.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/logins/FBHandler.h"
#include "sdk/ccpa/CcpaService.h"

namespace Corvex {

using Vantor::CcpaSdk::CcpaService;

REGISTER_COMPONENT(CcpaHelper)

namespace {

// Those that were loaded before it was known that the player may not be shown them.
void DropLoadedAds(bool showAds) {
    const auto provider = DataFramework::Find<Ads::IAdProvider>();
    if (showAds || !provider || !provider->IsInitialized()) return;
    provider->GetInterstitial().DestroyLoadedAds();
    provider->GetRewarded().DestroyLoadedAds();
}

// Those of the device are known anyway.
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
    DataFramework::Get<FBHandler>()->loggedInChanged.Add(
        *this, [](bool, bool, bool) { CcpaService::GetService().SetIds(FindIds()); });
    CcpaService::GetService().ccpaStateChange.Add(*this, DropLoadedAds);
}

bool CcpaHelper::ShouldShowPersonalizedAds() const { return isStarted && CcpaService::GetService().ShouldShowAds(); }

}  // namespace Corvex

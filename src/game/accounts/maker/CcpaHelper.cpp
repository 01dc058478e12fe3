#include "game/accounts/maker/CcpaHelper.h"

#include "engine/scene/ComponentTypes.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/hub/DataFramework.h"
#include "sdk/ccpa/CcpaService.h"

namespace Corvex {

using Vantor::CcpaSdk::CcpaService;

REGISTER_COMPONENT(CcpaHelper)

void CcpaHelper::OnStart() {
    CcpaService::Ids ids;   // those of the device are known anyway
    const auto* document = DataFramework::Get<GameConfigBehaviour>()->GetGameConfiguration();
    if (document && !document->myLinkedCognitoId.empty()) ids.insert(document->myLinkedCognitoId);
    CcpaService::Init(ids);
    isStarted = true;
}

bool CcpaHelper::ShouldShowPersonalizedAds() const { return isStarted && CcpaService::GetService().ShouldShowAds(); }

}  // namespace Corvex

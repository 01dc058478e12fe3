#include "game/backend/PlayerIdHelper.h"

#include "engine/platform/Preferences.h"
#include "engine/scene/ComponentTypes.h"
#include "game/foundation/credentials/CredentialsObject.h"
#include "sdk/orbix/OrbixService.h"

namespace Corvex {

using Engine::Preferences;
using Vantor::OrbixSdk::OrbixService;

REGISTER_COMPONENT(PlayerIdHelper)

std::string PlayerIdHelper::GetIdentityPoolId() const { return CredentialsObject::GetData().cognitoIdentityPoolId; }
std::string PlayerIdHelper::GetNamespacedKey(const std::string& key) const { return key + ':' + GetIdentityPoolId(); }

std::string PlayerIdHelper::GetPlayerId() const {
    return Preferences::GetText(GetNamespacedKey(GetIdentityPoolId()), OrbixService::GetService().GetOrbix());
}

bool PlayerIdHelper::IsUsingOrbix() const { return GetPlayerId() == OrbixService::GetService().GetOrbix(); }

void PlayerIdHelper::ClearPlayerId() {
    Preferences::Delete(GetNamespacedKey(GetIdentityPoolId()));
    Preferences::Flush();
}

}  // namespace Corvex

#include "game/logins/FBConnectButtonHider.h"

#include "engine/scene/ComponentTypes.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/logins/FBHandler.h"

namespace Corvex {

REGISTER_COMPONENT(FBConnectButtonHider)

void FBConnectButtonHider::OnCreate() {
    GetObject().SetActive(!FBHandler::IsLoggedIn());
    DataFramework::Get<FBHandler>()->loggedInChanged.Add(
        *this, [this](bool isLoggedIn, bool, bool) { GetObject().SetActive(!isLoggedIn); });
}

}  // namespace Corvex

#include "game/logins/FBConnectButtonHider.h"

#include "engine/scene/ComponentTypes.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/logins/FBHandler.h"

namespace Corvex {

REGISTER_COMPONENT(FBConnectButtonHider)

void FBConnectButtonHider::OnCreate() {
    GetObject().SetActive(!FBHandler::IsLoggedIn());
    DataFramework::Get<FBHandler>()->loggedInChanged.Add(
        *this, [this](const LoginChange& change) { GetObject().SetActive(!change.isLoggedIn); });
}

}  // namespace Corvex

#include "game/maps/friends/InterfaceFbMapButton.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/backend/ErrorCodes.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/logins/FBHandler.h"
#include "game/popups/framework/PopupManager.h"

namespace Corvex {

REGISTER_COMPONENT(InterfaceFbMapButton)

void InterfaceFbMapButton::Describe(Engine::Fields& fields) { AUTHORED(fields, button); }

void InterfaceFbMapButton::OnCreate() { button->clicked.Add(*this, &InterfaceFbMapButton::OnClick); }

void InterfaceFbMapButton::OnClick() {
    const auto tellNetworkError = [] {
        Popup::PopupManager::GetInstance().ShowServerUnreachablePU(ErrorCodes::facebookIsUnreacheable);
    };
    DataFramework::Get<FBHandler>()->Login([] {}, tellNetworkError, [] {});
}

}  // namespace Corvex

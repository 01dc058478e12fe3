#include "game/popups/messages/PopupNoInternet.h"

#include "engine/scene/ComponentTypes.h"
#include "game/device/NetworkReachabilityChecker.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupNoInternet)

void PopupNoInternet::OnEnable() {
    PopupBase::OnEnable();
    DataFramework::Get<NetworkReachabilityChecker>()->networkReachabilityChanged.Add(
        this, &PopupNoInternet::OnNetworkReachabilityChanged);
}

void PopupNoInternet::OnDisable() {
    if (const auto checker = DataFramework::Get<NetworkReachabilityChecker>()) {
        checker->networkReachabilityChanged.Remove(this, &PopupNoInternet::OnNetworkReachabilityChanged);
    }
    PopupBase::OnDisable();
}

void PopupNoInternet::OnNetworkReachabilityChanged(const NetworkReachabilityChangedEventArgs& args) {
    if (args.networkReachability != Engine::NetworkReachability::NotReachable) ClosePopup();
}

}  // namespace Corvex::Zuzivaz

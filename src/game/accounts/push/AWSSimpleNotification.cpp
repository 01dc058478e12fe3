#include "game/accounts/push/AWSSimpleNotification.h"

#include "engine/scene/ComponentTypes.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/hub/ScreenObserver.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex {

REGISTER_COMPONENT(AWSSimpleNotification)

void AWSSimpleNotification::OnStart() {
    if (!DataFramework::Get<UserDataBehaviour>()->GetSettings().GetPushPermissionLevelReached()) return;
    if (Engine::Platform::IsNetworkReachable()) {
        RegisterService();
    } else {
        DataFramework::Get<NetworkReachabilityChecker>()->networkReachabilityChanged.Add(
            this, &AWSSimpleNotification::OnReachabilityChanged);
    }
}

void AWSSimpleNotification::OnReachabilityChanged(const NetworkReachabilityChangedEventArgs& e) {
    if (e.networkReachability == Engine::NetworkReachability::NotReachable) return;
    DataFramework::Get<NetworkReachabilityChecker>()->networkReachabilityChanged.Remove(
        this, &AWSSimpleNotification::OnReachabilityChanged);
    RegisterService();
}

void AWSSimpleNotification::RegisterService() {
    if (DataFramework::Get<ScreenObserver>()->GetCurrentSceneName() == "ZuzivazScene") return;   // nobody is asked in a level
    if (DataFramework::Get<UserDataBehaviour>()->GetSettings().GetNotificationsEnabled()) Register();
}

void AWSSimpleNotification::Register() {
    if (!std::exchange(isRegistering, true)) StartRoutine(AskForPermission());
}

// The platform always gives it, one frame later.
Engine::Routine AWSSimpleNotification::AskForPermission() {
    co_await Engine::NextFrame{};
    isRegistering = false;
    const std::string& token = DataFramework::Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>()->fullToken;
    if (!token.empty()) DataFramework::Get<AWSCognitoLambda>()->SendSNSTokenAsync(token, {});   // or else at the next start
}

}  // namespace Corvex

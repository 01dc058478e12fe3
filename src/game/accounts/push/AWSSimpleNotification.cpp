#include "game/accounts/push/AWSSimpleNotification.h"

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/hub/ScreenObserver.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/device/AndroidPermissionsManager.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Logger.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {

REGISTER_COMPONENT(AWSSimpleNotification)

namespace {

constexpr double registrationTimeout = 30;   // seconds to wait for the permission and the push token

}  // namespace

// Registers for push messages as soon as there is a network. New players aren't asked for permission yet, see RegisterAfterLevel().
void AWSSimpleNotification::OnStart() {
    if (!GetPlayer().GetSettings().GetPushPermissionLevelReached()) return;
    if (Engine::Platform::IsNetworkReachable()) {
        RegisterIfEnabled();
    } else {
        DataFramework::Get<NetworkReachabilityChecker>()->networkReachabilityChanged.Add(
            this, &AWSSimpleNotification::OnReachabilityChanged);
    }
}

// Registers for push messages when the phone is online for the first time since the start of the game.
void AWSSimpleNotification::OnReachabilityChanged(const NetworkReachabilityChangedEventArgs& e) {
    if (e.networkReachability == Engine::NetworkReachability::NotReachable) return;
    DataFramework::Get<NetworkReachabilityChecker>()->networkReachabilityChanged.Remove(
        this, &AWSSimpleNotification::OnReachabilityChanged);
    RegisterIfEnabled();
}

void AWSSimpleNotification::RegisterIfEnabled() {
    const bool isInLevel = DataFramework::Get<ScreenObserver>()->GetCurrentSceneName() == "ZuzivazScene";
    if (isInLevel) return;   // the system's question would interrupt the player
    if (GetPlayer().GetSettings().GetNotificationsEnabled()) Register();
}

// Asks for permission to send push messages, when the player has reached the configured level for the first time.
void AWSSimpleNotification::RegisterAfterLevel(WorldLevelIndex level) {
    UserSettings& settings = GetPlayer().GetSettings();
    if (settings.GetPushPermissionLevelReached() || !settings.GetNotificationsEnabled()) return;
    if (level < DataFramework::Get<GameConfigBehaviour>()->GetGameParameters().pushPermissionRequestLevel) return;
    settings.SetPushPermissionLevelReached(true);
    Register();
}

void AWSSimpleNotification::Register() {
    if (isRegistering) return;
    isRegistering = true;
    StartRoutine(AskForPermission());
}

// Asks the player to allow push messages. Then sends the phone's token to the game's server. The token is the address to which the
// server sends these messages.
Engine::Routine AWSSimpleNotification::AskForPermission() {
    const auto hasAnswered = std::make_shared<bool>(false);
    const auto onGranted = [hasAnswered](const std::string&) { *hasAnswered = true; };
    const auto onRefused = onGranted;   // the player may still allow messages later, in the phone's settings, so go on
    AndroidPermissionsManager::RequestPermission({AndroidPermissionsManager::NOTIFICATIONS_PERMISSION}, {onGranted, onRefused});

    // Waits up to 30 seconds for the player's answer and the token. The token is empty until the phone's messaging service has sent
    // it.
    const std::string& token = DataFramework::Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>()->fullToken;
    const double deadline = Engine::Clock::GetUnscaledTime() + registrationTimeout;
    co_await Engine::Until{[&token, hasAnswered, deadline] {
        const bool isReady = *hasAnswered && !token.empty();
        return isReady || Engine::Clock::GetUnscaledTime() >= deadline;
    }};
    isRegistering = false;   // Register() can start another attempt from now on
    if (token.empty()) {     // the game tries again at its next start
        Logger::Log(Logger::LogCode::AWSSimpleNotificationFailedToRegister, "FullToken is null or white space");
    } else {
        DataFramework::Get<AWSCognitoLambda>()->SendSNSTokenAsync(token, {});
    }
}

}  // namespace Corvex

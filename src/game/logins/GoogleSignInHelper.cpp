#include "game/logins/GoogleSignInHelper.h"

#include "engine/platform/Platform.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/ComponentTypes.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/ServiceRecords.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex {

using AnalyticsDataDispatching::AnalyticsDataDispatcher;
using AnalyticsDataDispatching::AnalyticsLoginData;
using Engine::Preferences;

REGISTER_COMPONENT(GoogleSignInHelper)

namespace {

constexpr double pauseBetweenTries = 10;   // seconds

AnalyticsDataDispatcher& GetAnalytics() { return *DataFramework::Get<AnalyticsDataDispatcher>(); }
AnalyticsLoginData DescribeLogin() {
    return AnalyticsLoginData().SetThirdPartyLoginType("SignInWithGoogle").SetAutoLogin(false);
}

const std::string& GetWebClientId() {
    return DataFramework::Get<GameConfigBehaviour>()->GetGameParameters().googleWebClientId;
}

}  // namespace

bool GoogleSignInHelper::IsSupported() {
    return IGoogleSignIn::instance && Engine::Platform::GetStore() == "com.android.vending";
}

std::string GoogleSignInHelper::GetUserId() const { return Preferences::GetText(GoogleUserIdKey); }

void GoogleSignInHelper::OnStart() { StartRoutine(Restore()); }

// Logs in again after a restart. Without a network, tries again every 10 seconds.
Engine::Routine GoogleSignInHelper::Restore() {
    while (IsSupported() && !signedIn && !GetUserId().empty()) {
        const auto result = std::make_shared<std::optional<SignInResult>>();
        SignIn([result](SignInResult its) { *result = its; }, true, true);
        co_await Engine::Until{[result] { return result->has_value(); }};
        if (*result != SignInResult::NetworkError) co_return;
        co_await Engine::RealSeconds{pauseBetweenTries};
    }
}

void GoogleSignInHelper::SignIn(Callback callback, bool interruptOnFirstFail, bool autoLogin) {
    if (!IsSupported()) return callback(SignInResult::Error);
    if (!Engine::Platform::IsNetworkReachable()) return callback(SignInResult::NetworkError);
    // Cancel if the player is already being asked to log in.
    if (!interruptOnFirstFail && std::exchange(isAsking, true)) return callback(SignInResult::Cancelled);
    GetAnalytics().FireThirdPartyLoginAttempting(DescribeLogin());
    GetCredential(interruptOnFirstFail, [=, this](const Answer& answer) {
        if (!interruptOnFirstFail) isAsking = false;
        OnCredential(answer, autoLogin);
        callback(answer.result);
    });
}

void GoogleSignInHelper::Confirm(Callback callback) {
    if (!IsSupported()) return callback(SignInResult::Error);
    if (!Engine::Platform::IsNetworkReachable()) return callback(SignInResult::NetworkError);
    IGoogleSignIn::instance->SignIn(GetWebClientId(), [=, this, self = Engine::Hold(this)](const Answer& answer) {
        const bool isOther = answer.result == SignInResult::Success && signedIn && answer.userId != GetUserId();
        if (isOther) SignOut();   // otherwise the game would use the other account after a restart
        if (!signedIn) IGoogleSignIn::instance->SignOut();
        callback(isOther ? SignInResult::Error : answer.result);
    });
}

void GoogleSignInHelper::GetCredential(bool interruptOnFirstFail, std::function<void(const Answer&)> answered) {
    IGoogleSignIn::instance->SignInSilently(GetWebClientId(), [=, self = Engine::Hold(this)](const Answer& answer) {
        if (answer.result == SignInResult::Success || interruptOnFirstFail) return answered(answer);
        IGoogleSignIn::instance->SignIn(GetWebClientId(), [self, answered](const Answer& asked) { answered(asked); });
    });
}

void GoogleSignInHelper::OnCredential(const Answer& answer, bool autoLogin) {
    switch (answer.result) {
        case SignInResult::Success:
            GetAnalytics().FireThirdPartyLoginSucceeded(
                DescribeLogin().SetThirdPartyLoginId(answer.userId).SetAutoLogin(true));
            Preferences::SetText(GoogleUserIdKey, answer.userId);
            token = answer.token;
            signedIn = true;
            loggedInChanged(true, false, autoLogin);
            break;
        case SignInResult::Cancelled: GetAnalytics().FireThirdPartyLoginCancelled(DescribeLogin()); break;
        case SignInResult::Error:
            GetAnalytics().FireThirdPartyLoginFailed(DescribeLogin().SetErrorCode(answer.error));
            break;
        case SignInResult::NetworkError: break;
    }
}

void GoogleSignInHelper::SignOut() {
    if (!IsSupported()) return;
    IGoogleSignIn::instance->SignOut();
    signedIn = false;
    token.clear();
    Preferences::Delete(GoogleUserIdKey);
    loggedInChanged(false, false, true);
}

}  // namespace Corvex

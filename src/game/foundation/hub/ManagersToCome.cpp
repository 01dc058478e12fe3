#include "game/foundation/hub/ManagersToCome.h"

#include <nlohmann/json.hpp>

#include "engine/scene/ComponentTypes.h"

namespace Corvex {

REGISTER_COMPONENT(AWSCognitoLambda)
REGISTER_COMPONENT(AWSSimpleNotification)
REGISTER_COMPONENT(AdTimeOutHelper)
REGISTER_COMPONENT(AppleSignInHelper)
REGISTER_COMPONENT(AutoPopupLogic)
REGISTER_COMPONENT(BattlePassManager)
REGISTER_COMPONENT(ComplianceHelper)
REGISTER_COMPONENT(CredentialsObject)
REGISTER_COMPONENT(DeeplinkHelper)
REGISTER_COMPONENT(EventManager)
REGISTER_COMPONENT(FBHandler)
REGISTER_COMPONENT(GoogleSignInHelper)
REGISTER_COMPONENT(HelpshiftBehaviour)
REGISTER_COMPONENT(IAPHandler)
REGISTER_COMPONENT(InboxHelper)
REGISTER_COMPONENT(LeaderboardBehaviour)
REGISTER_COMPONENT(LocalizationInitializer)
REGISTER_COMPONENT(LuckyStreakManager)
REGISTER_COMPONENT(MiniTournamentManager)
REGISTER_COMPONENT(NetworkReachabilityChecker)
REGISTER_COMPONENT(OOMWithExtraBoosterManager)
REGISTER_COMPONENT(OfferBundleLayoutProvider)
REGISTER_COMPONENT(OnlineLogger)
REGISTER_COMPONENT(PiggyBankManager)
REGISTER_COMPONENT(PlayerIdHelper)
REGISTER_COMPONENT(ProfileObserver)
REGISTER_COMPONENT(ShopProductManager)
REGISTER_COMPONENT(ThemeManager)
REGISTER_COMPONENT(TriggerManager)
REGISTER_COMPONENT(WelcomeWagonManager)
REGISTER_COMPONENT(ZuzivazAddressableManager)

void AWSCognitoLambda::GetConfigurationAsync(bool, bool, const Handler&, const Handler& onError, const ExceptionHandler&) {
    onError({{"errorType", "no Internet Connection Error"},
             {"errorMessage", "The internet is currently not reachable."}});
}

void AWSCognitoLambda::SyncUserAsync(const Engine::Json&, const std::vector<LevelScore>&, bool, bool,
                                     std::function<void(const SyncProgressResult&)>, Handler onError,
                                     std::function<void(const CloudFrontException&)>, const Engine::Json&) {
    onError({{"identifier", 1}});
}

void AWSCognitoLambda::ThirdPartyLoginAsync(ThirdPartyLoginTypes, const std::string&, const std::string&, bool,
                                            std::function<void(const ThirdPartyLoginResult&)>, Handler onError,
                                            std::function<void(const CloudFrontException&)>) {
    onError({{"identifier", 1}});
}

namespace AnalyticsDataDispatching {
REGISTER_COMPONENT(AnalyticsDataDispatcher)
}

namespace LNS {
REGISTER_COMPONENT(LocalNotificationHandler)
}

namespace Zuzivaz {
REGISTER_COMPONENT(Challenges)
REGISTER_COMPONENT(FreeGoldAdManager)
}

}  // namespace Corvex

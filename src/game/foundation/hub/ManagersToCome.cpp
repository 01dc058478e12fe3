#include "game/foundation/hub/ManagersToCome.h"

#include <nlohmann/json.hpp>

#include "engine/scene/ComponentTypes.h"

namespace Corvex {

REGISTER_COMPONENT(AWSSimpleNotification)
REGISTER_COMPONENT(AdTimeOutHelper)
REGISTER_COMPONENT(AppleSignInHelper)
REGISTER_COMPONENT(AutoPopupLogic)
REGISTER_COMPONENT(BattlePassManager)
REGISTER_COMPONENT(ComplianceHelper)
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
REGISTER_COMPONENT(PiggyBankManager)
REGISTER_COMPONENT(ProfileObserver)
REGISTER_COMPONENT(ShopProductManager)
REGISTER_COMPONENT(ThemeManager)
REGISTER_COMPONENT(TriggerManager)
REGISTER_COMPONENT(WelcomeWagonManager)

namespace LNS {
REGISTER_COMPONENT(LocalNotificationHandler)
}

namespace Zuzivaz {
REGISTER_COMPONENT(Challenges)
REGISTER_COMPONENT(FreeGoldAdManager)
}

}  // namespace Corvex

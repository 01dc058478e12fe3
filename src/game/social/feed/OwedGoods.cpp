#include "game/social/feed/OwedGoods.h"

#include "game/backend/ComposedErrorCode.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex::Zuzivaz {

using namespace AnalyticsDataDispatching;

namespace {

ClubSettings& GetClubs() { return GetPlayer().GetSettings().GetClubSettings(); }

constexpr int firstServerErrorCode = 100;

}  // namespace

OwedGoods::OwedGoods(std::string actionId) : actionId(std::move(actionId)), wasOwed(IsOwed(this->actionId)) {
    GetClubs().SetOwed(this->actionId, true);
    GetPlayer().StartSaving();
}

bool OwedGoods::IsOwed(const std::string& actionId) { return GetClubs().IsOwed(actionId); }

// The player gets goods for some actions in their club, for example for helping another member. This is called when the server has
// confirmed such an action. The goods are "owed" from the moment when the player acts until they receive them.
void OwedGoods::Grant(ItemReceivedReason reason, Bundle goods, ItemAction action) const {
    if (!IsOwed(actionId)) return;   // the player has already received them
    GetPlayer().GetConsumables().UpdateVirtualGoods({action, reason, ItemReceivedReasonGroup::Clubs}, &goods);
    GetClubs().SetOwed(actionId, false);
    // If the game has just requested the club's latest data, the response may not contain the player's action yet. So ignore it.
    GetClubs().InvalidatePendingRequests();
    GetPlayer().StartSaving();   // saves the goods together with the fact that they aren't owed any more
}

void OwedGoods::GrantGold(ItemReceivedReason reason, int gold) const {
    Bundle goods;
    goods.Set(GoodType::Gold, gold);
    Grant(reason, std::move(goods));
}

// Call this if the request has failed. The goods stay owed if the server may have handled it nevertheless. This is possible if
// there was no response, or if the game has refused to send the request again after an earlier attempt.
void OwedGoods::CancelIfRefused(const ComposedErrorCode& failure) const {
    if (failure.errorType != LambdaErrorType::Error) return;
    if (!wasOwed || failure.errorCode >= firstServerErrorCode) GetClubs().SetOwed(actionId, false);
}

}  // namespace Corvex::Zuzivaz

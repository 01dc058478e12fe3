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

// Grants the goods for an action, unless an earlier response has already done so. The goods and the note that they aren't owed any
// more are saved together. So the player gets them exactly once, even if the game ends before that.
void OwedGoods::Grant(ItemReceivedReason reason, Bundle goods, ItemAction action) const {
    if (!IsOwed(actionId)) return;
    GetPlayer().GetConsumables().UpdateVirtualGoods({action, reason, ItemReceivedReasonGroup::Clubs}, &goods);
    GetClubs().SetOwed(actionId, false);
    GetClubs().InvalidatePendingRequests();   // responses to earlier requests don't contain this change yet
    GetPlayer().StartSaving();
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

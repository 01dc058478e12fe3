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

constexpr int firstCodeOfBackend = 100;

}  // namespace

OwedGoods::OwedGoods(std::string deed) : deed(std::move(deed)), wasOwed(IsOwed(this->deed)) {
    GetClubs().SetOwed(this->deed, true);
    GetPlayer().BeginSaving();
}

bool OwedGoods::IsOwed(const std::string& deed) { return GetClubs().IsOwed(deed); }

void OwedGoods::Grant(ItemReceivedReason reason, Bundle goods, ItemAction action) const {
    if (!IsOwed(deed)) return;
    GetPlayer().GetConsumables().UpdateVirtualGoods({action, reason, ItemReceivedReasonGroup::Clubs}, &goods);
    GetClubs().SetOwed(deed, false);
    GetClubs().DropEarlierAnswers();   // which don't know of it
    GetPlayer().BeginSaving();
}

void OwedGoods::GrantGold(ItemReceivedReason reason, int gold) const {
    Bundle goods;
    goods.Set(GoodType::Gold, gold);
    Grant(reason, std::move(goods));
}

// Silence decides nothing, and what the game itself refuses to send says nothing of an earlier call.
void OwedGoods::Refuse(const ComposedErrorCode& failure) const {
    if (failure.errorType != LambdaErrorType::Error) return;
    if (!wasOwed || failure.errorCode >= firstCodeOfBackend) GetClubs().SetOwed(deed, false);
}

}  // namespace Corvex::Zuzivaz

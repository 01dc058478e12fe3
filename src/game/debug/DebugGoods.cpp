#include "game/debug/DebugGoods.h"

#include <algorithm>

#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex {

using namespace AnalyticsDataDispatching;

namespace {

// Returns how many goods the player has. For goods that last for some time, returns the seconds that are left.
double GetHeld(GoodType type) {
    UserConsumables& goods = GetPlayer().GetConsumables();
    return UserConsumables::IsUnlimitedTimeType(type) ? goods.GetUnlimitedTimeLeft(type) : goods.GetGoodSetting(type)->GetValue();
}

}  // namespace

void GrantFromDebugMenu(Bundle& bundle, const UserConsumables::Goods& debits) {
    GetPlayer().GetConsumables().UpdateVirtualGoods(
        {ItemAction::Bonus, ItemReceivedReason::DebugMenu, ItemReceivedReasonGroup::DebugMenu}, &bundle, debits);
}

// Returns how many more of a good the player needs until they have `amount`. The result is negative if they have too many. Some
// goods last for a time instead of being counted. For these, `amount` and the result are in minutes, and `held` is in seconds.
int GetMissingGoods(GoodType type, int amount, double held) {
    const double wanted = std::max(amount, 0);
    if (!UserConsumables::IsUnlimitedTimeType(type)) return static_cast<int>(wanted - held);
    const double wantedSeconds = wanted * 60;
    const double remainingSeconds = std::max(held, 0.0);   // `held` is negative if the time is already over
    return static_cast<int>((wantedSeconds - remainingSeconds) / 60);
}

// Gives goods to the player or takes them away, so that they have `amount` of them. Goods that last for some time are in minutes.
void SetGoodAmount(GoodType type, int amount) {
    UserConsumables& goods = GetPlayer().GetConsumables();
    const bool canPlayerOwnIt = UserConsumables::IsUnlimitedTimeType(type) || goods.GetGoodSetting(type);
    if (!canPlayerOwnIt) return;   // The player's saved data has no number for this good.
    const int missing = GetMissingGoods(type, amount, GetHeld(type));
    const bool isFull = type == GoodType::Heart && goods.HasMaxHearts();
    // Start the time until the next heart now. Otherwise, the removed hearts would come back at once.
    if (isFull) goods.SetLastHeartAt(Engine::Clock::GetUtc());
    Bundle bundle;
    if (missing > 0) bundle.Set(type, missing);
    GrantFromDebugMenu(bundle, missing < 0 ? UserConsumables::Goods{{type, -missing}} : UserConsumables::Goods{});
}

}  // namespace Corvex

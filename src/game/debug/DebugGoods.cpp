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

// A tester has typed how many of a good the player should have, for example 500 gold. Returns how many the game must add for that.
// The result is negative if the player has too many. `held` is what they have now.
//
// Some goods are a time, for example an hour of unlimited lives. For them, `held` is in seconds, but `amount` and the result are in
// minutes.
int GetMissingGoods(GoodType type, int amount, double held) {
    const double wanted = std::max(amount, 0);   // testers may type a negative number
    const bool isTime = UserConsumables::IsUnlimitedTimeType(type);
    if (!isTime) return static_cast<int>(wanted - held);
    const double secondsLeft = std::max(held, 0.0);   // `held` is negative if the time is already over
    return static_cast<int>((wanted * 60 - secondsLeft) / 60);
}

// Called when a tester changes a good in the debug menu. Adds or removes some of it, so that the player has `amount`. For goods
// that are a time, such as an hour of unlimited lives, `amount` is in minutes.
void SetGoodAmount(GoodType type, int amount) {
    UserConsumables& goods = GetPlayer().GetConsumables();
    const bool canPlayerOwnIt = UserConsumables::IsUnlimitedTimeType(type) || goods.GetGoodSetting(type);
    if (!canPlayerOwnIt) return;   // some types aren't saved with the player
    const int missing = GetMissingGoods(type, amount, GetHeld(type));

    // The player gets a new life (heart) some time after the last one. If they have all lives, the last one can be long ago. Then
    // the lives that are removed here would come back at once. So the time until the next life starts now.
    const bool hasAllLives = type == GoodType::Heart && goods.HasMaxHearts();
    if (hasAllLives) goods.SetLastHeartAt(Engine::Clock::GetUtc());

    Bundle added;
    UserConsumables::Goods removed;
    if (missing > 0) added.Set(type, missing);
    if (missing < 0) removed[type] = -missing;
    GrantFromDebugMenu(added, removed);
}

}  // namespace Corvex

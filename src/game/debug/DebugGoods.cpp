#include "game/debug/DebugGoods.h"

#include <algorithm>

#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex {

using namespace AnalyticsDataDispatching;

void GrantFromDebugMenu(Bundle& bundle, const UserConsumables::Goods& debits) {
    GetPlayer().GetConsumables().UpdateVirtualGoods(
        {ItemAction::Bonus, ItemReceivedReason::DebugMenu, ItemReceivedReasonGroup::DebugMenu}, &bundle, debits);
}

int GetMissingGoods(GoodType type, int amount, double held) {
    const double wanted = std::max(amount, 0);
    if (!UserConsumables::IsUnlimitedTimeType(type)) return static_cast<int>(wanted - held);
    return static_cast<int>((wanted * 60 - std::max(held, 0.0)) / 60);
}

}  // namespace Corvex

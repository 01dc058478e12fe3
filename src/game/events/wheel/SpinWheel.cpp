#include "game/events/wheel/SpinWheel.h"

#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/logging/Assert.h"
#include "game/state/events/LuckyWheelSetting.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex {

using namespace AnalyticsDataDispatching;
using Assertions::Assert;

namespace {

LuckyWheelSetting& GetWheel() { return GetPlayer().GetProgress().GetLuckyWheelSettings(); }

Bundle Grant(const std::string& bundleId, float multiplier, ItemReceivedReason reason) {
    const auto found = GetConfiguration().GetBundleById(bundleId);
    Assert::IsTrue(found.has_value(), bundleId);
    Bundle prize;
    if (!found) return prize;
    prize.id = found->id;
    for (const auto& [type, amount] : found->goods) prize.goods[type] = static_cast<int>(multiplier * static_cast<float>(amount));
    GetPlayer().GetConsumables().UpdateVirtualGoods({ItemAction::Bonus, reason, ItemReceivedReasonGroup::Spin}, &prize);
    return prize;
}

}  // namespace

Bundle SpinWheel::GrantFreePrize(const std::string& bundleId) {
    GetWheel().ClaimNormalSpin(bundleId);
    return Grant(bundleId, 1, ItemReceivedReason::Spin);
}

Bundle SpinWheel::GrantGoldenPrize(const std::string& bundleId, float multiplier) {
    GetWheel().ClaimGoldenSpin(bundleId);
    return Grant(bundleId, multiplier, ItemReceivedReason::GoldenSpin);
}

}  // namespace Corvex

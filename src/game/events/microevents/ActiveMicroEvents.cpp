#include "game/events/microevents/ActiveMicroEvents.h"

#include <algorithm>
#include <cmath>

#include "game/config/records/Bundle.h"
#include "game/config/records/Product.h"
#include "game/events/TriggerManager.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/liveops/MicroEventsSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {
namespace {

using Effect = MicroEvent::Effect;
using LevelFilter = MicroEvent::LevelFilter;

constexpr std::pair<GoodType, Effect> discounts[] = {
    {GoodType::PowerUpHint, Effect::DiscountHint},       {GoodType::PowerUpBomb, Effect::DiscountBomb},
    {GoodType::PowerUpShuffle, Effect::DiscountShuffle}, {GoodType::PowerUpTime, Effect::DiscountTime},
    {GoodType::BoostHighlight, Effect::DiscountHighlight},
};

// These filters match all levels whose number is divisible by the given value.
constexpr std::pair<LevelFilter, int> divisors[] = {
    {LevelFilter::None, 1},  {LevelFilter::Even, 2},   {LevelFilter::_5th, 5},   {LevelFilter::_10th, 10},
    {LevelFilter::_25th, 25}, {LevelFilter::_50th, 50}, {LevelFilter::_100th, 100},
};

}  // namespace

const std::map<std::string, std::string>& ActiveMicroEventData::GetBonusBundle(const MicroEventSetting& setting) const {
    return setting.GetIsUpgraded() ? upgradedBonusBundles : bonusBundles;
}

ActiveMicroEvents::Effects ActiveMicroEvents::GetActiveMicroEvents(std::span<const Effect> effects) {
    Effects found;
    const auto triggers = DataFramework::Find<TriggerManager>();
    if (!triggers) return found;
    for (const auto& [microEvent, setting] : triggers->GetMicroEventsManager().GetActive()) {
        for (const auto& entry : microEvent->effects) {
            if (!entry.effect || std::ranges::find(effects, *entry.effect) == effects.end()) continue;
            found.try_emplace(*entry.effect, ActiveMicroEventData{entry, setting->GetEndTimestamp(*microEvent)}, setting);
        }
    }
    return found;
}

float ActiveMicroEvents::GetDiscount(const Effects& active, Effect effect) {
    const auto entry = active.find(effect);
    if (entry == active.end() || !GetLevelFilter(entry->second.first)) return 1;
    return 1 - entry->second.first.GetEffectValue(*entry->second.second);
}

float ActiveMicroEvents::GetDiscount(GoodType good) {
    const auto discount = std::ranges::find(discounts, good, &std::pair<GoodType, Effect>::first);
    return discount == std::end(discounts) ? 1 : GetDiscount(GetActiveMicroEvents({&discount->second, 1}), discount->second);
}

bool ActiveMicroEvents::GetLevelFilter(const ActiveMicroEventData& activeMicroEvent, std::optional<int> levelNumber) {
    const int level = levelNumber ? *levelNumber : GetPlayer().GetProgress().GetCurrentLevelNumber();
    if (activeMicroEvent.levelFilter == LevelFilter::Odd) return level % 2 != 0;
    const auto divisor = std::ranges::find(divisors, activeMicroEvent.levelFilter, &std::pair<LevelFilter, int>::first);
    return divisor != std::end(divisors) && level % divisor->second == 0;
}

int ActiveMicroEvents::GetPrice(const Bundle& bundle, const Price& price, bool isOnQuickSale) {
    const int lowest = price.GetGold(isOnQuickSale);
    const auto discount = std::ranges::find_if(discounts, [&](const auto& each) { return bundle[each.first] > 0; });
    if (discount == std::end(discounts)) return lowest;
    const float factor = GetDiscount(discount->first);
    return std::min(lowest, static_cast<int>(std::lround(static_cast<float>(price.gold) * factor)));
}

}  // namespace Corvex

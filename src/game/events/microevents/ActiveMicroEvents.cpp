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

// Events can make certain goods cheaper. A bundle that contains such a good gets the good's discount. Returns this good. If there
// are several, only the first one counts.
std::optional<GoodType> FindGoodWithDiscounts(const Bundle& bundle) {
    for (const auto& [good, effect] : discounts) {
        if (bundle[good] > 0) return good;
    }
    return {};
}

}  // namespace

const std::map<std::string, std::string>& ActiveMicroEventData::GetBonusBundle(const MicroEventSetting& setting) const {
    return setting.GetIsUpgraded() ? upgradedBonusBundles : bonusBundles;
}

// Returns those of the given effects that an active event has at the moment, for example a discount for hints. If several
// events have the same effect, only the first one counts.
ActiveMicroEvents::Effects ActiveMicroEvents::FindActiveEffects(std::span<const Effect> effects) {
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

// Returns the factor by which the effect changes prices: 0.7 for a discount of 30 %, or 1 if there is no discount at the moment.
// Some discounts only apply to certain levels.
float ActiveMicroEvents::GetPriceFactor(const Effects& active, Effect effect) {
    const auto found = active.find(effect);
    if (found == active.end()) return 1;
    const auto& [event, setting] = found->second;
    return AppliesToLevel(event) ? 1 - event.GetEffectValue(*setting) : 1;
}

// Returns the factor by which active events change the price of a power-up or booster. It is 1 if there is no discount.
float ActiveMicroEvents::GetPriceFactor(GoodType good) {
    const auto discount = std::ranges::find(discounts, good, &std::pair<GoodType, Effect>::first);
    if (discount == std::end(discounts)) return 1;   // this good never gets a discount
    const Effect effect = discount->second;
    return GetPriceFactor(FindActiveEffects({&effect, 1}), effect);
}

// Some effects only apply to certain levels, for example to every fifth one. The filter `None` has the divisor 1, so it
// accepts all levels.
bool ActiveMicroEvents::AppliesToLevel(const ActiveMicroEventData& activeMicroEvent, std::optional<int> levelNumber) {
    const int level = levelNumber ? *levelNumber : GetPlayer().GetProgress().GetCurrentLevelNumber();
    if (activeMicroEvent.levelFilter == LevelFilter::Odd) return level % 2 != 0;
    const auto divisor = std::ranges::find(divisors, activeMicroEvent.levelFilter, &std::pair<LevelFilter, int>::first);
    return divisor != std::end(divisors) && level % divisor->second == 0;
}

// Returns how much gold a bundle costs now. Two things can make it cheaper: a quick sale, and an event with a discount for a good
// in the bundle. The player gets the lower of the two prices.
int ActiveMicroEvents::GetPrice(const Bundle& bundle, const Price& price, bool isOnQuickSale) {
    const int priceWithoutEvent = price.GetGold(isOnQuickSale);
    const std::optional<GoodType> good = FindGoodWithDiscounts(bundle);
    if (!good) return priceWithoutEvent;
    const float factor = GetPriceFactor(*good);   // 1 if there is no such event at the moment
    const long eventPrice = std::lround(static_cast<float>(price.gold) * factor);
    return std::min(priceWithoutEvent, static_cast<int>(eventPrice));
}

}  // namespace Corvex

#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <utility>

#include "game/config/liveops/MicroEvent.h"
#include "game/words/GoodType.h"

namespace Corvex {

class MicroEventSetting;
struct Bundle;
struct Price;

// An effect of an active micro event, with the time when the event ends.
struct ActiveMicroEventData : MicroEvent::EffectConfig {
    std::int64_t endTimestamp = 0;

    const std::map<std::string, std::string>& GetBonusBundle(const MicroEventSetting& setting) const;
};

// Finds the effects of all active micro events, and calculates discounts.
class ActiveMicroEvents {
public:
    using Effect = MicroEvent::Effect;
    using Effects = std::map<Effect, std::pair<ActiveMicroEventData, const MicroEventSetting*>>;

    static Effects FindActiveEffects(std::span<const Effect> effects);
    static float GetPriceFactor(const Effects& active, Effect effect);   // 1 if there is no discount
    static float GetPriceFactor(GoodType good);                          // a factor for the price, too
    // Returns true if the effect applies to the level. By default, that is the level that the player plays next.
    static bool AppliesToLevel(const ActiveMicroEventData& activeMicroEvent, std::optional<int> levelNumber = {});

    // Returns the current price of a bundle with power-ups, in gold. If there are several discounts, only the best one counts.
    static int GetPrice(const Bundle& bundle, const Price& price, bool isOnQuickSale = false);
};

}  // namespace Corvex

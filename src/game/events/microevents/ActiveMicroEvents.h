#pragma once

#include <map>
#include <optional>
#include <span>
#include <utility>

#include "game/config/liveops/MicroEvent.h"
#include "game/words/GoodType.h"

namespace Corvex {

class MicroEventSetting;
struct Bundle;
struct Price;

// An effect that some micro event has now.
struct ActiveMicroEventData : MicroEvent::EffectConfig {
    std::int64_t endTimestamp = 0;

    const std::map<std::string, std::string>& GetBonusBundle(const MicroEventSetting& setting) const;
};

// What bargains change.
class ActiveMicroEvents {
public:
    using Effect = MicroEvent::Effect;
    using Effects = std::map<Effect, std::pair<ActiveMicroEventData, const MicroEventSetting*>>;

    static Effects GetActiveMicroEvents(std::span<const Effect> effects);
    static float GetDiscount(const Effects& active, Effect effect);   // a factor for prices
    static float GetDiscount(GoodType good);
    static bool GetLevelFilter(const ActiveMicroEventData& activeMicroEvent, std::optional<int> levelNumber = {});   // the current

    // What a bundle of power-ups costs now, in gold. Of several bargains the best holds.
    static int GetPrice(const Bundle& bundle, const Price& price, bool isOnQuickSale = false);
};

}  // namespace Corvex

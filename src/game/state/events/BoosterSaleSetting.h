#pragma once

#include "game/state/liveops/EventSetting.h"

namespace Corvex {

// Its rules are still to come: it is saved, and does nothing.
struct BoosterSaleSetting : EventSetting {
    explicit BoosterSaleSetting(UserProgress& progress)
        : EventSetting(progress, "boosterSale", CorvexEvent::EventTypes::BoosterSale) {}
    bool IsActive() const { return false; }
};

}  // namespace Corvex

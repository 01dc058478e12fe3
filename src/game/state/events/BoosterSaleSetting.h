#pragma once

#include "game/state/liveops/EventSetting.h"

namespace Corvex {

// While it runs, power-ups and boosters are sold in cheaper bundles.
struct BoosterSaleSetting : EventSetting {
    explicit BoosterSaleSetting(UserProgress& progress)
        : EventSetting(progress, "boosterSale", CorvexEvent::EventTypes::BoosterSale) {}

    const BoosterSale* GetCurrentConfig() const { return dynamic_cast<const BoosterSale*>(GetRecord()); }
    bool IsActive() const { return IsConfigurableActive() && GetRecord(); }
};

}  // namespace Corvex

#pragma once

#include "game/state/liveops/EventSetting.h"
#include "game/words/TileTypes.h"

namespace Corvex {

// Its rules are still to come: it is saved, and does nothing.
struct BoostersQuickSalesSetting : EventSetting {
    explicit BoostersQuickSalesSetting(UserProgress& progress)
        : EventSetting(progress, "boostersQuickSale", CorvexEvent::EventTypes::BoostersQuickSale) {}
    bool IsSaleActive(Zuzivaz::SpecialType type) const { return false; }
};

}  // namespace Corvex

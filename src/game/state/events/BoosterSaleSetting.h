#pragma once

#include "game/state/liveops/EventSetting.h"

namespace Corvex {

// An event during which power-ups and boosters are sold in cheaper bundles.
struct BoosterSaleSetting : EventSettingOf<BoosterSale> {
    explicit BoosterSaleSetting(UserProgress& progress)
        : EventSettingOf(progress, "boosterSale") {}

    bool IsActive() const { return IsConfigurableActive() && GetRecord(); }
};

}  // namespace Corvex

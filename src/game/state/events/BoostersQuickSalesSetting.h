#pragma once

#include "game/state/liveops/EventSetting.h"
#include "game/words/TileTypes.h"

namespace Corvex {

// An event during which some power-ups in the bar below the board are cheaper, for a short time.
struct BoostersQuickSalesSetting : EventSettingOf<BoostersQuickSale> {
    explicit BoostersQuickSalesSetting(UserProgress& progress)
        : EventSettingOf(progress, "boostersQuickSale") {}

    bool IsActive() const { return IsConfigurableActive() && GetRecord(); }
    // Returns true if this power-up is cheaper at the moment. ILB means in-level booster, another name for power-ups.
    bool IsSaleActive(Zuzivaz::SpecialType type) const {
        const BoostersQuickSale* sale = IsActive() ? GetCurrentConfig() : nullptr;
        if (!sale) return false;
        switch (type) {
            case Zuzivaz::SpecialType::Bomb: return sale->ILBBombSale;
            case Zuzivaz::SpecialType::Hint: return sale->ILBHintSale;
            case Zuzivaz::SpecialType::Undo: return sale->ILBUndoSale;
            case Zuzivaz::SpecialType::Dart: return sale->ILBDartSale;
            default: return false;
        }
    }
};

}  // namespace Corvex

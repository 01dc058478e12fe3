#pragma once

#include "game/state/liveops/EventSetting.h"
#include "game/words/TileTypes.h"

namespace Corvex {

// For a short time some power-ups of the bar below the board cost less.
struct BoostersQuickSalesSetting : EventSettingOf<BoostersQuickSale> {
    explicit BoostersQuickSalesSetting(UserProgress& progress)
        : EventSettingOf(progress, "boostersQuickSale") {}

    bool IsActive() const { return IsConfigurableActive() && GetRecord(); }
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

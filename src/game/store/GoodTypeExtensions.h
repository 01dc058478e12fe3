#pragma once

#include "engine/core/Enum.h"
#include "game/state/GoodType.h"
#include "game/store/PopupShopReason.h"

namespace Corvex {

class GoodTypeExtensions {
public:
    static PopupShopReason ToPopupShopReason(GoodType good) {
        return Engine::FromName<PopupShopReason>(Engine::ToName(good)).value_or(PopupShopReason::Unknown);
    }
};

}  // namespace Corvex

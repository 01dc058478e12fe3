#pragma once

#include "engine/core/Enum.h"
#include "game/words/GoodType.h"
#include "game/words/PopupShopReason.h"

namespace Corvex {

class GoodTypeExtensions {
public:
    static PopupShopReason ToPopupShopReason(GoodType good) {
        return Engine::FromName<PopupShopReason>(Engine::ToName(good)).value_or(PopupShopReason::Unknown);
    }
};

}  // namespace Corvex

#pragma once

#include <functional>

#include "game/words/PopupShopReason.h"

namespace Corvex::Popup {

// Opens the shop for popups in which the player can't afford something.
class IShop {
public:
    virtual ~IShop() = default;
    // Calls afterAction when the shop closes.
    virtual void ShowShopPopup(PopupShopReason reason, std::function<void()> afterAction) = 0;
};

}  // namespace Corvex::Popup

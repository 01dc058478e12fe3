#pragma once

#include <functional>

#include "game/words/PopupShopReason.h"

namespace Corvex::Popup {

// Where a popup sends who lacks something.
class IShop {
public:
    virtual ~IShop() = default;
    virtual void ShowShopPopup(PopupShopReason reason, std::function<void()> afterAction) = 0;   // called when it closes
};

}  // namespace Corvex::Popup

#pragma once

#include "game/menu/UIPageBase.h"

namespace Corvex {

// The page with the shop. It is never locked.
class PageStore : public UIPageBase {
public:
    // What the player lacks: the shop shows it first when the page comes into view.
    bool focausHearts = false, focausCoins = false;

    int GetMinAbsLevel() const override { return -1; }
    void OnScreenScrolledIn() override { focausHearts = focausCoins = false; }
};

}  // namespace Corvex

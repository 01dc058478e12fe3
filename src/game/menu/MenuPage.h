#pragma once

#include "game/menu/UIPageBase.h"

namespace Corvex {

// A page whose feature is still to come.
class MenuPage : public UIPageBase {};

}  // namespace Corvex

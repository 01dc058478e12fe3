#pragma once

#include "game/foundation/settings/Setting.h"

namespace Corvex {

// Its rules are still to come: it is saved, and does nothing.
struct DeeplinkSetting : Setting<> {
    DeeplinkSetting() { SetName("deeplink"); }
};

}  // namespace Corvex

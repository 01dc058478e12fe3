#pragma once

#include "game/foundation/settings/SettingsDict.h"

namespace Corvex {

// The gifts of links that the player has taken.
class DeeplinkSetting : public Setting<> {
public:
    DeeplinkSetting() {
        SetName("deeplink");
        AddSyncedSettings(claimedGiftIds);
    }

    SettingsDict<Setting<bool>>& GetClaimedGiftIds() { return claimedGiftIds; }

private:
    SettingsDict<Setting<bool>> claimedGiftIds{"ClaimedGiftIds"};
};

}  // namespace Corvex

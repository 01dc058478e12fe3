#pragma once

#include "game/foundation/settings/SettingsDict.h"

namespace Corvex {

// Remembers the gifts that the player has received by opening links.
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

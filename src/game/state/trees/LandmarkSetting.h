#pragma once

#include "game/foundation/settings/Setting.h"

namespace Corvex {

class LandmarkSetting : public IndexedSetting {
public:
    LandmarkSetting() {
        AddSetting(unlocked);
        AddSyncedSetting(claimed);
    }

    bool GetUnlocked() {
        if (GetClaimed()) SetUnlocked(true);   // `unlocked` isn't synced between devices, but `claimed` is
        return unlocked.GetValue();
    }
    void SetUnlocked(bool isUnlocked) { unlocked.SetValue(isUnlocked); }
    PROPERTY(bool, Claimed, claimed)

private:
    Setting<bool> unlocked{"unlocked", false};
    Setting<bool> claimed{"claimed", false};
};

}  // namespace Corvex

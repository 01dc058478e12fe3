#pragma once

#include "game/foundation/settings/Setting.h"

namespace Corvex {

// Its rules are still to come: it is saved, and does nothing.
struct TileSetEventSetting : Setting<> {
    TileSetEventSetting() { SetName("tileSetEvent"); }
    void SetNewTileSetUnlocked(bool isNew) {}
    int GetLevelsPlayedInSession() const { return 0; }
    void SetTileSetWon(int index, bool isWon) {}
};

}  // namespace Corvex

#pragma once

#include "game/foundation/settings/Setting.h"

namespace Corvex {

// The score of a level in a tournament.
class TournametScoreSetting : public IndexedSetting {
public:
    TournametScoreSetting() { AddSyncedSettings(id, score); }

    PROPERTY(int, Id, id)
    PROPERTY(int, Score, score)

private:
    Setting<int> id{"id", -1};   // ID of the tournament
    Setting<int> score{"score", 0};
};

}  // namespace Corvex

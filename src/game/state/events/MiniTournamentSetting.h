#pragma once

#include "game/state/liveops/EventSetting.h"

namespace Corvex {

// Its rules are still to come: it is saved, and does nothing.
struct MiniTournamentSetting : EventSetting {
    explicit MiniTournamentSetting(UserProgress& progress)
        : EventSetting(progress, "MiniTournament", CorvexEvent::EventTypes::MiniTournament) {}
    bool IsActive() const { return false; }
    void HandleLevelStart(auto&&...) {}
    void HandleLevelQuit(auto&&...) {}
};

}  // namespace Corvex

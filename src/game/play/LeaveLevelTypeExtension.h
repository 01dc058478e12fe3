#pragma once

#include <optional>

#include "game/config/liveops/CorvexConfigurable.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

class LeaveLevelTypeExtension {
public:
    // Converts the way in which a level ended into the type that offers and events use. Returns an empty value if
    // no level was played.
    static constexpr std::optional<LevelEndgameState> ToEndgameState(std::optional<LeaveLevelType> leaveLevelType) {
        if (!leaveLevelType) return {};
        switch (*leaveLevelType) {
            case LeaveLevelType::Win: return LevelEndgameState::Won;
            case LeaveLevelType::Lose: return LevelEndgameState::Lost;
            case LeaveLevelType::AbortNoMoves:   // the player has lost, and has no lives left for another try
            case LeaveLevelType::AbortFromMap:   // the level never started
                return LevelEndgameState::Abort;
        }
        return {};
    }
};

}  // namespace Corvex

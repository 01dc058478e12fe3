#pragma once

#include <optional>

#include "game/config/liveops/CorvexConfigurable.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

class LeaveLevelTypeExtension {
public:
    // How a level ended, as offers and events know it. None when there was no level.
    static constexpr std::optional<LevelEndgameState> ToEndgameState(std::optional<LeaveLevelType> leaveLevelType) {
        if (!leaveLevelType) return {};
        switch (*leaveLevelType) {
            case LeaveLevelType::Win: return LevelEndgameState::Won;
            case LeaveLevelType::Lose: return LevelEndgameState::Lost;
            case LeaveLevelType::AbortNoMoves:
            case LeaveLevelType::AbortFromMap: return LevelEndgameState::Abort;
        }
        return {};
    }
};

}  // namespace Corvex

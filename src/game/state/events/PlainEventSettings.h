#pragma once

#include "game/state/liveops/EventSetting.h"

namespace Corvex {

// Events of which no more is saved than of all.
struct DifficultyParamsSetting : EventSetting {
    explicit DifficultyParamsSetting(UserProgress& progress)
        : EventSetting(progress, "difficultyParams", CorvexEvent::EventTypes::DifficultyParamsEvent) {}
};

struct LevelDifficultyABTestSetting : EventSetting {
    explicit LevelDifficultyABTestSetting(UserProgress& progress)
        : EventSetting(progress, "levelDifficultyABTest", CorvexEvent::EventTypes::LevelDifficultyABTestEvent) {}
};

}  // namespace Corvex

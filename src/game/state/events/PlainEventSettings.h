#pragma once

#include "game/state/liveops/EventSetting.h"

namespace Corvex {

// Events without additional settings
struct DifficultyParamsSetting : EventSettingOf<DifficultyParamsEvent> {
    explicit DifficultyParamsSetting(UserProgress& progress)
        : EventSettingOf(progress, "difficultyParams") {}
};

struct LevelDifficultyABTestSetting : EventSettingOf<LevelDifficultyABTest> {
    explicit LevelDifficultyABTestSetting(UserProgress& progress)
        : EventSettingOf(progress, "levelDifficultyABTest") {}
};

}  // namespace Corvex

#pragma once

#include <set>
#include <utility>

#include "game/state/liveops/EventSetting.h"
#include "game/words/RewardedVideoType.h"

namespace Corvex {

// Remembers for which levels the player has watched a video to get a booster. Not saved.
struct PLBAdsSetting : EventSettingOf<PLBAdsEvent> {
    explicit PLBAdsSetting(UserProgress& progress) : EventSettingOf(progress, "plbAds") {}

    void AddWatched(int level, RewardedVideoType video) { watched.emplace(level, video); }
    bool IsWatched(int level, RewardedVideoType video) const { return watched.contains({level, video}); }
    void Forget(int level) {
        std::erase_if(watched, [level](const auto& each) { return each.first == level; });
    }

private:
    std::set<std::pair<int, RewardedVideoType>> watched;
};

}  // namespace Corvex

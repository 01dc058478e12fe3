#pragma once

#include "game/state/liveops/EventSetting.h"
#include "game/words/WorldLevelIndex.h"

namespace Corvex {

// Its rules are still to come: it is saved, and does nothing.
struct DogChallengeSetting : EventSetting {
    explicit DogChallengeSetting(UserProgress& progress)
        : EventSetting(progress, "dogChallenge", CorvexEvent::EventTypes::DogChallenge) {}
    WorldLevelIndex GetLevel() const { return {}; }
    void HandleLevelQuit(auto&&...) {}
};

}  // namespace Corvex

#pragma once

#include "game/state/liveops/EventSetting.h"

namespace Corvex {

// Its rules are still to come: it is saved, and does nothing.
class WelcomeWeekSetting : public EventSetting {
public:
    explicit WelcomeWeekSetting(UserProgress& progress)
        : EventSetting(progress, "welcomeweek", CorvexEvent::EventTypes::WelcomeWeek) {}
    int GetCurrentClaimIndex() const { return 0; }
};

}  // namespace Corvex

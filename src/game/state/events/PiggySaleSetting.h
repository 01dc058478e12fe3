#pragma once

#include "game/state/liveops/EventSetting.h"

namespace Corvex {

// A time in which the piggy bank holds more than was put in. Its rules are still to come.
class PiggySaleSetting : public EventSetting {
public:
    explicit PiggySaleSetting(UserProgress& progress) : EventSetting(progress, "piggySale", CorvexEvent::EventTypes::PiggySale) {}
};

}  // namespace Corvex

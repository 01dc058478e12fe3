#pragma once

#include "game/state/liveops/EventSetting.h"

namespace Corvex {

// A ladder of gifts for who comes back. Its rules are still to come.
class ComebackSetting : public EventSetting {
public:
    explicit ComebackSetting(UserProgress& progress) : EventSetting(progress, "comeback", CorvexEvent::EventTypes::Comeback) {}
};

}  // namespace Corvex

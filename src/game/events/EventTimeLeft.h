#pragma once

#include "engine/scene/Component.h"
#include "game/config/liveops/CorvexEvent.h"

namespace Corvex {

// A text that tells how long an event still lasts, or that it is over.
class EventTimeLeft : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override { OnUpdate(); }
    void OnUpdate() override;

private:
    CorvexEvent::EventTypes type = CorvexEvent::EventTypes::StreakEvent;
};

}  // namespace Corvex

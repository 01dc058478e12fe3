#pragma once

#include "engine/scene/Component.h"
#include "game/config/liveops/CorvexEvent.h"

namespace Corvex {

// Shows how long an event still lasts, or that it has ended. Needs a Text on the same object.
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

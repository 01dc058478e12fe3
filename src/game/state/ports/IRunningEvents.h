#pragma once

#include <memory>
#include <vector>

namespace Corvex {

class CorvexEvent;
class EventSetting;
enum class Placements;

// What the player's state asks of the calendar.
class IRunningEvents {
public:
    virtual ~IRunningEvents() = default;
    virtual const std::vector<std::shared_ptr<const CorvexEvent>>& GetParsedCorvexEvents() const = 0;   // as configured
    virtual const CorvexEvent* GetCurrentRecord(const EventSetting& setting) const = 0;   // to which the state belongs, or null
    virtual std::vector<const CorvexEvent*> GetFutureActiveEvent() const = 0;   // by their start

    // Ends what is over. Tells whether the state is free.
    virtual bool TryDisableEvent(EventSetting& setting, Placements placement) = 0;
};

}  // namespace Corvex

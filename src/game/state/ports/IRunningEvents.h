#pragma once

#include <memory>
#include <vector>

namespace Corvex {

class CorvexEvent;
class EventSetting;
enum class Placements;

// Gives the player's state access to the event calendar.
class IRunningEvents {
public:
    virtual ~IRunningEvents() = default;
    // All events in the configuration.
    virtual const std::vector<std::shared_ptr<const CorvexEvent>>& GetParsedCorvexEvents() const = 0;
    // The event that `setting` belongs to, or null.
    virtual const CorvexEvent* GetCurrentRecord(const EventSetting& setting) const = 0;
    virtual std::vector<const CorvexEvent*> GetFutureEvents() const = 0;   // sorted by start date

    // Ends the event of this setting if its time is up. Returns false while an event is running, and during the cooldown after it.
    virtual bool EndIfOver(EventSetting& setting, Placements placement) = 0;
};

}  // namespace Corvex

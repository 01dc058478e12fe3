#pragma once

#include <memory>
#include <utility>
#include <vector>

namespace Corvex {

class MicroEvent;
class MicroEventSetting;
enum class ItemEndReason;

// Gives the player's state access to the active micro events.
class IMicroEvents {
public:
    using ItemAndSetting = std::pair<std::shared_ptr<const MicroEvent>, MicroEventSetting*>;

    virtual ~IMicroEvents() = default;
    virtual const MicroEvent* GetFutureActiveEvent() const = 0;
    virtual std::vector<ItemAndSetting> GetActive() = 0;
    // The event's position in its chain; `total` is the length of the chain.
    virtual int GetStep(const MicroEvent& microEvent, int& total) const = 0;
    virtual void MicroEventUpdatedSignal() = 0;
};

// Gives the player's state access to TriggerManager, which decides when offers and micro events appear.
class ITriggers {
public:
    virtual ~ITriggers() = default;
    virtual IMicroEvents& GetMicroEvents() = 0;
    virtual void EndItems(ItemEndReason endReason) = 0;
};

}  // namespace Corvex

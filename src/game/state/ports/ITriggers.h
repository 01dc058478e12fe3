#pragma once

#include <memory>
#include <utility>
#include <vector>

namespace Corvex {

class MicroEvent;
class MicroEventSetting;
enum class ItemEndReason;

// What the player's state asks and tells the micro events that run.
class IMicroEvents {
public:
    using ItemAndSetting = std::pair<std::shared_ptr<const MicroEvent>, MicroEventSetting*>;

    virtual ~IMicroEvents() = default;
    virtual const MicroEvent* GetFutureActiveEvent() const = 0;
    virtual std::vector<ItemAndSetting> GetActive() = 0;
    virtual int GetStep(const MicroEvent& microEvent, int& total) const = 0;   // of its chain
    virtual void MicroEventUpdatedSignal() = 0;
};

// What it tells whoever decides when offers and micro events appear.
class ITriggers {
public:
    virtual ~ITriggers() = default;
    virtual IMicroEvents& GetMicroEvents() = 0;
    virtual void EndItems(ItemEndReason endReason) = 0;
};

}  // namespace Corvex

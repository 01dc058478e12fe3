#pragma once

#include <memory>
#include <vector>

namespace Corvex {

class MicroEvent;
class MicroEventSetting;
enum class ItemEndReason;

// An offer or micro event, and the player's state for it. The shared pointer stays valid when the configuration is reloaded.
template <class TConfig, class TSetting>
struct ItemAndSetting {
    std::shared_ptr<const TConfig> config;
    TSetting* setting = nullptr;
};

// Events can form a chain, in which each step unlocks the next.
struct ChainStep {
    int number = 1;   // counted from 1
    int stepCount = 1;
};

// Gives the player's state access to the active micro events.
class IMicroEvents {
public:
    virtual ~IMicroEvents() = default;
    virtual const MicroEvent* GetNextEvent() const = 0;
    virtual std::vector<ItemAndSetting<MicroEvent, MicroEventSetting>> GetActive() = 0;
    virtual ChainStep GetStep(const MicroEvent& microEvent) const = 0;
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

#pragma once

#include <vector>

namespace Corvex {

class CorvexEvent;
class EventSetting;
enum class Placements;
struct BattlePass;
struct DogChallenge;
struct LuckyWheel;

// What the player's state asks of the calendar: the records of events that run now, or null.
class IRunningEvents {
public:
    virtual ~IRunningEvents() = default;
    virtual const CorvexEvent* GetCurrentRecord(const EventSetting& setting) const = 0;   // to which the state belongs
    virtual const BattlePass* GetCurrentBattlePass() const = 0;
    virtual const DogChallenge* GetCurrentDogChallenge() const = 0;
    virtual const LuckyWheel* GetCurrentLuckyWheel() const = 0;
    virtual const LuckyWheel* GetGoldenLuckyWheel() const = 0;   // that follows the current one
    virtual std::vector<const CorvexEvent*> GetFutureActiveEvent() const = 0;   // by their start

    // Ends what is over. Tells whether the state is free.
    virtual bool TryDisableEvent(EventSetting& setting, Placements placement) = 0;
};

}  // namespace Corvex

#pragma once

#include <vector>

namespace Corvex {

class CorvexEvent;
struct BattlePass;
struct DogChallenge;
struct LuckyWheel;

// What the player's state asks of the calendar: the records of events that run now, or null.
class IRunningEvents {
public:
    virtual ~IRunningEvents() = default;
    virtual const BattlePass* GetCurrentBattlePass() const = 0;
    virtual const DogChallenge* GetCurrentDogChallenge() const = 0;
    virtual const LuckyWheel* GetCurrentLuckyWheel() const = 0;
    virtual std::vector<const CorvexEvent*> GetFutureActiveEvent() const = 0;   // by their start
};

}  // namespace Corvex

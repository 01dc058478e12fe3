#pragma once

#include "engine/core/Event.h"

namespace Corvex {

// Two popups, and the map is the player's. What else has begun tells him after his next level, and has its button beside the
// road until then. Nor does news come over what he has opened himself. What he has earned or paid for never waits.
class Calm {
public:
    using CanWait = bool (*)();   // asked when it is a step's turn; a step without it never waits

    explicit Calm(int popups);   // that he has seen before
    ~Calm();
    Calm(const Calm&) = delete;
    Calm& operator=(const Calm&) = delete;

    bool HasRoomFor(CanWait canWait) const;
    int CountPopups() const { return popups; }

private:
    static constexpr int mostPopups = 2;

    int popups;
    Engine::Event<>::Token token;
};

// Whether all that a step has to show now is news. Events also tell of what the player has reached in them.
namespace News {
inline bool Always() { return true; }   // tournaments, offers, sales, requests
bool Lighthouse();
bool SuperBooster();
bool Regatta();
bool CityPass();
}  // namespace News

}  // namespace Corvex

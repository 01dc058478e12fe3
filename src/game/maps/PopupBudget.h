#pragma once

#include "engine/core/Event.h"

namespace Corvex {

// Limits how many popups open by themselves during one visit to the map. After two popups, or while the player is busy, popups
// that only announce something are skipped. They get another chance after the next level. Popups that give the player
// something they have earned or paid for always open.
class PopupBudget {
public:
    explicit PopupBudget(int popups);   // how many popups the player has already seen during this visit
    ~PopupBudget();
    PopupBudget(const PopupBudget&) = delete;
    PopupBudget& operator=(const PopupBudget&) = delete;

    bool HasRoom() const;   // whether a popup can open that only announces something
    int CountPopups() const { return popups; }

private:
    static constexpr int maxPopups = 2;

    int popups;
    Engine::Event<>::Token token;
};

// Whether an event's popup can be skipped for now. These functions return true if the popup would only announce the event, and
// false if it may also show rewards or progress.
namespace CanWait {
inline bool Always() { return true; }   // for offers and other popups that never show rewards
bool Lighthouse();
bool SuperBooster();
bool Regatta();
bool CityPass();
}  // namespace CanWait

}  // namespace Corvex

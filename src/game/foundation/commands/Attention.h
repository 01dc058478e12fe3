#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "game/foundation/commands/Holders.h"

namespace Corvex {

// Tells whether something may start on the map, or has to wait because the player is busy.
//
// Code that reacts to the player, for example to a tapped button, calls TakeFromOthers(). Code that starts by itself, such as a
// lesson, calls IfPlayerIsFree(). Both return an Attention, which can be used like a bool. Check it again after each wait:
//
//     lessons.TryStartFTUE<ClubFTUE>(Attention::IfPlayerIsFree(), …);   // doesn't start if the player is busy
//
//     const Attention attention = Attention::TakeFromOthers();   // the player has tapped a button
//     co_yield Commands::WaitForSeconds(1);
//     if (attention) Show();                                     // doesn't show if the player has tapped something else since
//
// The result of TakeFromOthers() is true until the player turns to something else. The result of IfPlayerIsFree() is only true
// while the player isn't busy. An Attention ends when its last copy is destroyed, so nobody has to release it.
//
// Functions that start a tutorial on the map, or that mark levels, scroll or close the map, should take an Attention as a
// parameter. Then their callers can't forget to check it.
class Attention {
public:
    Attention() = default;               // always false
    static Attention IfPlayerIsFree();
    static Attention TakeFromOthers();   // ends every other Attention; until this one ends, the player counts as busy
    static void Drop();                  // call this when the player opens another page: ends the attention from TakeFromOthers()

    explicit operator bool() const;
    bool IsOver() const;       // true if a later TakeFromOthers() or Drop() has ended this attention

    // Keeps a token until the attention is over, for example the token that locks the map.
    void KeepUntilOver(CommandLibrary::Token token) const;
    void ReleaseTokens() const;   // releases the tokens from KeepUntilOver() before the attention is over

    static inline std::function<bool()> isPlayerFree;   // set by PopupManager

private:
    struct Activity;

    explicit Attention(std::shared_ptr<Activity> activity) : activity(std::move(activity)) {}
    static Attention Begin(Activity newActivity);
    static void End(bool onAllPages);
    static bool IsTaken();

    static inline std::vector<std::weak_ptr<Activity>> activities;
    std::shared_ptr<Activity> activity;
};

}  // namespace Corvex

#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "game/foundation/commands/Holders.h"

namespace Corvex {

// The player's attention. What he does himself takes it; whatever begins by itself can only ask for it, and has it while he
// is free. So what teaches on the map, marks it, moves it or closes it wants to be handed one, and looks at it in the very
// moment in which it begins:
//
//     lessons.TryStartFTUE<ClubFTUE>(Attention::Ask(), …);   // nobody has asked for it: not while he is busy
//
//     const Attention attention = Attention::Take();         // a tap has, but it comes a second later:
//     co_yield Commands::WaitForSeconds(1);
//     if (attention) Show();                                 // not if he has turned to something else by then
//
// It is over with its last copy, so that a routine or component that keeps it can't forget to give it back.
class Attention {
public:
    Attention() = default;               // nobody's
    static Attention Ask();
    static Attention Take();             // all others are over, and nothing begins by itself until it has gone
    static Attention TakeOnAllPages();   // the same, wherever he looks meanwhile
    static void Drop();                  // he looks elsewhere: what he had taken it for on that page is over, and news goes on

    explicit operator bool() const;
    bool IsOver() const;       // he has turned to something of his own since

    // What is taken with it, such as the map's touches: given back when it is over.
    void Keep(CommandLibrary::Token taken) const;
    void GiveBack() const;     // before that

    static inline std::function<bool()> isPlayerFree;   // the map knows

private:
    struct Hold;

    explicit Attention(std::shared_ptr<Hold> hold) : hold(std::move(hold)) {}
    static Attention Begin(Hold its);
    static void End(bool onAllPages);
    static bool IsTaken();

    static inline std::vector<std::weak_ptr<Hold>> holds;
    std::shared_ptr<Hold> hold;
};

}  // namespace Corvex

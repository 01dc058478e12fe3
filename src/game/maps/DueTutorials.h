#pragma once

#include <vector>

#include "game/foundation/commands/Attention.h"

namespace Corvex {

class GenericSign;
class LevelMapBehaviour;
struct MapVisit;

// Which tutorials the map may start, since their time has come.
class DueTutorials {
public:
    using Start = bool (*)(LevelMapBehaviour& map, const Attention& attention);   // false: what it points at can't be touched now
    using Starts = std::vector<Start>;

    static Starts GetDue(const MapVisit& visit);   // the first that starts is the one

    // By what the player does
    static void ShowTicket(const Attention& attention);   // he wants to go on, and has all that the gate asks for
    static void ShowOpenGate();                           // he has just found the last of it
    static void ShowNewCity(const GenericSign& sign);
};

}  // namespace Corvex

#pragma once

#include <vector>

#include "game/foundation/commands/Attention.h"

namespace Corvex {

class GenericSign;
class LevelMapBehaviour;
struct MapVisit;

// Decides which tutorials can start on the map.
class DueTutorials {
public:
    using Start = bool (*)(LevelMapBehaviour& map, const Attention& attention);   // returns false if the tutorial can't start now
    using Starts = std::vector<Start>;

    static Starts GetDue(const MapVisit& visit);   // functions that start tutorials; call them in order until one returns true

    // Each of these functions starts a tutorial after something that the player has done.
    static void ShowTicket(const Attention& attention);   // after trying to pass a gate whose ticket is complete
    static void ShowOpenGate();                           // after closing the souvenir panel while the ticket is complete
    static void ShowNewCity(const GenericSign& sign);
};

}  // namespace Corvex

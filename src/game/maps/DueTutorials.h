#pragma once

#include "game/foundation/commands/Attention.h"

namespace Corvex {

class GenericSign;
class LevelMapBehaviour;
struct ProgressStruct;

// Which tutorial the map starts, of those whose time has come. None is chosen that can't start.
class DueTutorials {
public:
    using Start = void (*)(LevelMapBehaviour& map, const Attention& attention);   // none: nothing is due

    static Start ChooseAtStart(LevelMapBehaviour& map);
    static Start ChooseAfter(const ProgressStruct& progress, LevelMapBehaviour& map, bool hasRoomForNews);

    // By what the player does
    static void ShowTicket(const Attention& attention);   // he wants to go on, and has all that the gate asks for
    static void ShowOpenGate();                           // he has just found the last of it
    static void ShowNewCity(const GenericSign& sign);
};

}  // namespace Corvex

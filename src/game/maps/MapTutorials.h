#pragma once

#include <functional>

#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

class GenericSign;
class LevelMapBehaviour;
enum class LeaveLevelType;
struct MapVisit;
struct ProgressStruct;

// Which tutorial the map starts, of those whose time has come. None is chosen that can't start.
class MapTutorials {
public:
    using Start = std::function<void()>;   // none: nothing is due

    static Start ChooseAtStart(LevelMapBehaviour& map);
    static Start ChooseAfter(const ProgressStruct& progress, LevelMapBehaviour& map, bool hasRoomForNews);
    static CommandLibrary::CommandEnumerator Run(Start tutorial, MapVisit& visit);

    // By what the player does
    static void ShowTicket(LevelMapBehaviour& map);      // he wants to go on, and has all that the gate asks for
    static void ShowOpenGate(LevelMapBehaviour& map);    // he has just found the last of it
    static void ShowNewCity(const GenericSign& sign);
};

}  // namespace Corvex

#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "game/foundation/commands/CommandDelegate.h"
#include "game/foundation/commands/Holders.h"
#include "game/state/trees/ProgressStruct.h"

namespace Corvex {

class LevelMapBehaviour;
enum class LeaveLevelType;

// When events, offers and lessons may show what they have to say on the map.
enum class MapOccasion {
    FirstLoad,       // the game was started
    LevelReturn,
    Later,           // back in the game or from another page, or an event is over
    TileSetReturn,   // from a level of a tile set, to the page of events
};

// One such occasion, as it goes on.
struct MapVisit {
    MapVisit(LevelMapBehaviour& map, MapOccasion occasion);

    LevelMapBehaviour& map;
    MapOccasion occasion;
    std::optional<LeaveLevelType> leaveType = {};   // of the level from which the player comes
    ProgressStruct progress = {};                   // what that has changed

    CommandLibrary::Token lock;      // on the map; a lesson gives it back meanwhile
    bool hasRoomForNews = true;
    bool mayGoOn = true;             // to the next level by itself

    bool HasLeft() const;            // he is on his way elsewhere: the rest tells him on his next visit
    void End() { lock = turns = nullptr; }

private:
    CommandLibrary::Token turns;
    int departures;
};

// Gives each of them its turn, in the order of the one table that names them all.
class MapTurns {
public:
    using TakeTurn = std::function<CommandLibrary::CommandDelegate(const char* name, CommandLibrary::CommandFactory show)>;

    static CommandLibrary::CommandEnumerator Take(std::shared_ptr<MapVisit> visit, TakeTurn take);
};

}  // namespace Corvex

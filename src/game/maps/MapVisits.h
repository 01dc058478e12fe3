#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "engine/scene/Component.h"
#include "game/foundation/commands/Attention.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/popups/framework/ILevelMap.h"
#include "game/state/trees/ProgressStruct.h"

namespace Engine {
class Button;
}

namespace Corvex {

class LevelMapBehaviour;
enum class LeaveLevelType;

// When events, offers and lessons may show what they have to say on the map.
enum class MapOccasion {
    FirstLoad,       // the game was started
    LevelReturn,
    Later,           // back in the game or from another page, or an event is over
    TileSetReturn,   // from a level of a tile set, to the page of events
    Meanwhile,       // he is there already when its time comes
};

// One such occasion, as it goes on.
struct MapVisit {
    LevelMapBehaviour& map;
    MapOccasion occasion;
    Attention attention = {};                       // with the map's touches; once it is over, the rest tells him on his next visit
    std::optional<LeaveLevelType> leaveType = {};   // of the level from which the player comes
    ProgressStruct progress = {};                   // what that has changed
    bool hasRoomForNews = true;
    bool mayGoOn = true;                            // to the next level by itself

    void LetOthersAsk();   // from here on it is news, and not what he has won
};

// What waits for the player when he comes to the map: for the first time in a run of the game, from a level, or back from
// another page. Events, offers and lessons have their turns then, in the order of one table.
class MapVisits : public Engine::Component, public Popup::ILevelMap {
public:
    using Visit = std::shared_ptr<MapVisit>;
    using Steps = CommandLibrary::CommandEnumerator;
    using TakeTurn = std::function<CommandLibrary::CommandDelegate(const char* name, CommandLibrary::CommandFactory show)>;

    void AfterFirstLoad();
    // Forced, they are due anew, as when he is back in the game or an event is over; else those come that were due.
    void TryShowEvents(bool force) override;
    void TryShowLatecomers() override { areLatecomersDue = true; }
    bool isGiftOverdue = false;                // that of the day, until the backend has answered

    Visit Begin(MapOccasion occasion);         // no other one begins by itself as long as somebody keeps it
    CommandLibrary::CommandDelegate GiveTurns(Visit visit, TakeTurn take = {});
    bool IsVisited() const { return !last.expired(); }
    bool IsLatest(const Visit& visit) const { return last.lock() == visit; }

    // What popups ask of the map
    bool PlayCurrentLevel() override;
    [[nodiscard]] CommandLibrary::Token Lock() override;
    bool IsInView() const override;
    bool IsMapPageSelected() const override;
    void ReloadCity() override;
    void RefreshDog() override;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnFocus(bool hasFocus) override;
    void OnUpdate() override;

private:
    LevelMapBehaviour& GetMap() const;
    bool CanShowEvents() const;
    void Show(MapOccasion occasion);
    Steps ShowFirst(Visit visit, CommandLibrary::Token way);
    Steps TakeTurns(Visit visit, TakeTurn take);

    Engine::Handle<Engine::Button> worldButton;
    CommandLibrary::Token gameNotEntered;   // until he has seen what waits at the start, no page is dragged
    std::weak_ptr<const MapVisit> last;
    bool areEventsDue = false, areLatecomersDue = false;
    int popupsSeen = 0;   // since he came to the map
};

}  // namespace Corvex

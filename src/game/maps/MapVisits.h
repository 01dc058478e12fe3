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

// Occasions on which events, offers and tutorials can appear on the map.
enum class MapOccasion {
    GameStart,
    LevelReturn,
    MapReturn,       // the player returns to the game or to the map's page, an event has ended, or a tester has started one
    TileSetReturn,   // the player returns from a tile set level to the events page
    NewsOnMap,       // something becomes available while the player is already on the map
};

// State of one visit to the map.
struct MapVisit {
    LevelMapBehaviour& map;
    MapOccasion occasion;
    // Locks the map while events are shown. When the player does something else, `attention` ends, and the remaining events wait.
    Attention attention = {};
    std::optional<LeaveLevelType> leaveType = {};   // how the last level ended; empty if there was none
    ProgressStruct progress = {};                   // what the last level has changed
    bool mayAnnounceNews = true;                    // false if the player is busy, or has already seen several popups
    bool mayOpenNextLevel = true;                   // whether the popup of the next level can open by itself

    void LetOtherPopupsOpen();   // call this after showing the results of a level; until then, no other popup opens by itself
};

// Shows events, offers and tutorials when the player comes to the map, one after another.
// MapVisits.cpp lists their order for each occasion.
class MapVisits : public Engine::Component, public Popup::ILevelMap {
public:
    using Visit = std::shared_ptr<MapVisit>;
    using Steps = CommandLibrary::CommandEnumerator;
    using RunEvent = std::function<CommandLibrary::CommandDelegate(const char* name, CommandLibrary::CommandFactory show)>;

    void AfterFirstLoad();
    // Shows events as soon as the player isn't busy. Without `force`, only shows
    // events that are still waiting from an earlier call.
    void TryShowEvents(bool force) override;
    void ScheduleNews() override { isNewsDue = true; }

    Visit BeginVisit(MapOccasion occasion);         // no other visit starts by itself as long as the returned visit exists
    // `runEvent` runs one event. By default, events are skipped if they fail or take too long.
    CommandLibrary::CommandDelegate ShowEvents(Visit visit, RunEvent runEvent = {});
    bool IsVisited() const { return !latestVisit.expired(); }
    bool IsLatest(const Visit& visit) const { return latestVisit.lock() == visit; }

    // Called by popups.
    bool PlayCurrentLevel() override;
    [[nodiscard]] CommandLibrary::Token Lock() override;
    bool IsInView() const override;
    bool IsMapPageSelected() const override;
    void ShowCity() override;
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
    Steps OpenCurtainAndShowEvents(Visit visit, CommandLibrary::Token sceneChange);
    Steps ShowEventsInOrder(Visit visit, RunEvent runEvent);

    Engine::Handle<Engine::Button> worldButton;
    CommandLibrary::Token gameNotEntered;   // the player can't drag to another page until the first popups have been shown
    std::weak_ptr<const MapVisit> latestVisit;
    bool isArrivalDue = false;   // the player has come to the map, but events weren't shown yet, or not all of them
    bool isNewsDue = false;      // something has become available since the player came to the map

    // After two popups, those that only announce something are skipped. They get another chance after the next level. Popups that
    // give the player something they have earned or paid for always open.
    static constexpr int maxPopups = 2;
    int popupsSeen = 0;   // during the visits since the game has started, or since the last level
};

}  // namespace Corvex

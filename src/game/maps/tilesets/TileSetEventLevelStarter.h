#pragma once

#include <memory>

#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "game/foundation/commands/Attention.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/play/popups/ILevelStartLocation.h"
#include "game/words/WorldLevelIndex.h"

namespace Corvex {
class LevelEntry;
class LevelMapBehaviour;
}

namespace Corvex::Zuzivaz {

struct TileSetLevelContext;
struct WorldData;

// The way into a level of the tile-set event, and back to the page where it was asked for. The level comes from any city,
// by its chance to be won, and is played with the tile set that can be collected there.
//
// A level that was offered and not played is offered again. One that has started counts as played, however it ends.
class TileSetEventLevelStarter : public Engine::Component, public ILevelStartLocation {
public:
    struct SetupData {
        int selectedTileSetId = 0;
        bool isHard = false, isMarkedHard = false;
        float winChance = 1;
    };
    void StartLevel(const SetupData& setupData);
    Engine::Event<bool> finish;   // the player is back, and has won or not
    bool LevelIsRunning() const { return levelIsRunning; }
    [[nodiscard]] CommandLibrary::Token HoldEvents() { return events.Hold(); }   // for who knows that another lesson follows

    void ShowPlayPU(std::shared_ptr<LevelData> level, std::shared_ptr<LevelContext> context, bool force) override;
    void LeaveLevel(LeaveLevelType leaveType, const ProgressStruct& progress) override;

private:
    using Steps = CommandLibrary::CommandEnumerator;
    using LevelRef = std::shared_ptr<LevelData>;
    using ContextRef = std::shared_ptr<LevelContext>;

    static WorldLevelIndex ChooseLevel(float winChance);
    void OnCityLoaded(const WorldData& city, WorldLevelIndex index, const SetupData& setupData);
    static void OnCityMissing();
    static void GiveUp();                         // no level is played, and the day's draw may change

    Steps Enter(LevelRef level, ContextRef context, Attention way);
    Steps ComeBack(bool hasWon, CommandLibrary::Token lock);
    Steps ShowMap();
    Steps ShowEvents();

    LevelMapBehaviour& GetMap() const;
    LevelEntry& GetEntry() const;

    bool levelIsRunning = false;
    CommandLibrary::Holders events;
};

}  // namespace Corvex::Zuzivaz

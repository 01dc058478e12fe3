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

// Starts the levels of the tile set event, and returns to the events page afterwards. Chooses a level from any city, depending on
// the chance of winning. The player plays it with the tile set that they can win.
//
// If the player doesn't play the chosen level, they get the same level next time. A level counts as
// played as soon as it has started.
class TileSetEventLevelStarter : public Engine::Component, public ILevelStartLocation {
public:
    struct SetupData {
        int selectedTileSetId = 0;
        bool isHard = false, isMarkedHard = false;
        float winChance = 1;
    };
    void StartLevel(const SetupData& setupData);
    Engine::Event<bool> finish;   // called on the events page; the parameter tells whether the player has won
    bool LevelIsRunning() const { return levelIsRunning; }
    // Delays the events that follow a level, for example until another tutorial has ended.
    [[nodiscard]] CommandLibrary::Token HoldEvents() { return eventDelay.Hold(); }

    void ShowPlayPopup(std::shared_ptr<LevelData> level, std::shared_ptr<LevelContext> context, bool force) override;
    void LeaveLevel(LeaveLevelType leaveType, const ProgressStruct& progress) override;

private:
    using Steps = CommandLibrary::CommandEnumerator;
    using LevelRef = std::shared_ptr<LevelData>;
    using ContextRef = std::shared_ptr<LevelContext>;

    static WorldLevelIndex ChooseLevel(float winChance);
    void OnCityLoaded(const WorldData& city, WorldLevelIndex index, const SetupData& setupData);
    static void OnCityMissing();
    static void ResetIsInLevel();   // call this if no level was started; the event can then change its levels again

    void ShowMissingHearts(LevelRef level, ContextRef context);
    Steps Enter(LevelRef level, ContextRef context, Attention attention);
    static void SelectTileSetToWin(const LevelContext& context);
    Steps ComeBack(bool hasWon, CommandLibrary::Token mapLock);
    void UpdateGoldCounters();
    Steps ShowMap();
    Steps ShowEvents();

    LevelMapBehaviour& GetMap() const;
    LevelEntry& GetEntry() const;

    bool levelIsRunning = false;
    CommandLibrary::Holders eventDelay;   // see HoldEvents()
};

}  // namespace Corvex::Zuzivaz

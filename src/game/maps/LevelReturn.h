#pragma once

#include <optional>
#include <vector>

#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandQueue.h"
#include "game/maps/MapVisits.h"
#include "game/play/popups/ILevelStartLocation.h"
#include "game/popups/framework/PopupData.h"
#include "game/state/trees/ProgressStruct.h"

namespace Engine {
class Image;
}

namespace Corvex {

class LevelMapBehaviour;
enum class LeaveLevelType;

// Shows on the map what a level, a gate or a landmark has changed: rewards fly in, stars land, gates open, the figure walks
// on. The player has all of it already. Each step looks at the progress and does its part, or nothing. Then events have their
// turns (MapVisits), and the next level is offered. A step that fails is left behind, and at the end the map takes touches
// again. StarLanding and AvatarWalk stand beside it.
class LevelReturn : public Engine::Component, public Zuzivaz::ILevelStartLocation {
public:
    void ShowPlayPU(std::shared_ptr<Zuzivaz::LevelData> level, std::shared_ptr<Zuzivaz::LevelContext> context, bool force) override;
    void LeaveLevel(LeaveLevelType type, const ProgressStruct& newProgress) override;
    void ApplyProgress(const ProgressStruct& newProgress, std::optional<LeaveLevelType> type = {});

protected:
    using Steps = CommandLibrary::CommandEnumerator;
    using Show = CommandLibrary::CommandFactory;

    virtual CommandLibrary::CommandDelegate Begin(const char*, const Show& step) { return step(); }   // a test breaks some
    void OnCreate() override;
    void OnDestroy() override { runs = {}; }   // each holds this component

private:
    struct Step {
        const char* name;
        Steps (LevelReturn::*show)();
    };
    static const Step changes[], ends[];

    Steps ComeBack(LeaveLevelType type, ProgressStruct newProgress, CommandLibrary::Token lock);
    Steps ShowAll(std::shared_ptr<MapVisit> newVisit, CommandLibrary::Token way);
    void EndVisit();
    CommandLibrary::CommandDelegate Take(const char* name, Show step);
    CommandLibrary::CommandDelegate Take(const Step& step);

    void Prepare();
    void ClaimLandmark();

    Steps ShowRewards();
    Steps ShowPiggyBank();
    Steps ShowLandmark();
    Steps LeaveLandmark(float wayOn);
    Steps ShowGate();
    Steps ShowUnlocked();
    Steps GetWorldUnlockCommands(Attention attention, ProgressStruct unlocked);
    Steps ShowClosedGate();
    Steps Settle();
    Steps CheckForReloadCity();
    Steps CheckForForceRestart();
    Steps OpenNextLevel();

    Steps FlyTicket(int gate);
    Steps LiftTicket(Engine::Image& ticket);
    Steps StampSign();

    LevelMapBehaviour& GetMap() const;
    const ProgressStruct& GetProgress() const { return visit->progress; }
    bool IsOnCityMap() const { return !GetProgress().isEOCLevel; }

    CommandLibrary::CommandQueue runs;              // one after another
    Engine::RunningRoutine runner;
    std::shared_ptr<MapVisit> visit;                // the present one; without a level if it was claimed on the map
    Zuzivaz::PopupData landmarkGift;                // the player has it, but it is still to be shown
};

}  // namespace Corvex

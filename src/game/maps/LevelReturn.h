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

class Landmark;
class LevelMapBehaviour;
struct Bundle;
enum class LeaveLevelType;

// Shows on the map what a level, a landmark or a gate has changed: rewards fly to their counters, stars land, gates open,
// and the avatar walks on. All of this is only animation, because the player's state is already up to date. Afterwards,
// MapVisits shows events, and the next level is offered.
//
// Each step shows one kind of progress, if the player has made any. If a step fails, the next one follows. In
// the end, the map always accepts touches again.
class LevelReturn : public Engine::Component, public Zuzivaz::ILevelStartLocation {
public:
    void ShowPlayPopup(std::shared_ptr<Zuzivaz::LevelData> level, std::shared_ptr<Zuzivaz::LevelContext> context,
                       bool force) override;
    void LeaveLevel(LeaveLevelType type, const ProgressStruct& newProgress) override;
    void ApplyProgress(const ProgressStruct& newProgress, std::optional<LeaveLevelType> leaveType = {});

protected:
    using Steps = CommandLibrary::CommandEnumerator;

    // Tests override this.
    virtual CommandLibrary::CommandDelegate Begin(const char*, const CommandLibrary::CommandFactory& step) { return step(); }
    void OnCreate() override;
    void OnDestroy() override { visitQueue = {}; }   // the queued coroutines would keep this component in memory

private:
    struct Step {
        const char* name;
        Steps (LevelReturn::*show)();
    };
    static const Step progressSteps[], finalSteps[];

    Steps ComeBack(LeaveLevelType type, ProgressStruct newProgress, CommandLibrary::Token mapLock);
    void ShowMenuAgain();
    void ReplaceWorldMapWithCity();
    void OpenWorldMapInstead(const ProgressStruct& newProgress);
    std::shared_ptr<MapVisit> BeginVisit(const ProgressStruct& newProgress, std::optional<LeaveLevelType> leaveType);
    CommandLibrary::CommandDelegate TryToShowAll(std::shared_ptr<MapVisit> newVisit);
    Steps ShowAll(std::shared_ptr<MapVisit> newVisit, CommandLibrary::Token sceneChange);
    void EndVisit();
    CommandLibrary::CommandDelegate RunStep(const char* name, CommandLibrary::CommandFactory step);
    CommandLibrary::CommandDelegate RunStep(const Step& step);

    void Prepare();
    void PrepareCity();
    void HideLargeButton();
    void ClaimLandmark();
    void GrantLandmarkGift(Bundle goods);

    Steps ShowRewards();
    Steps ShowPiggyBank();
    Steps ShowLandmark();
    Steps ScrollToLandmark(const Landmark& landmark);
    Steps ShowGate();
    Steps ShowUnlocked();
    Steps OpenWorldMapForNewCity(Attention attention, ProgressStruct unlocked);
    Steps ShowClosedGate();
    void Settle();
    Steps CheckForReloadCity();
    Steps CheckForForceRestart();
    Steps OpenNextLevel();

    Steps FlyTicket(int gate);
    Steps LiftTicket(Engine::Image& ticket);
    Steps StampSign();

    LevelMapBehaviour& GetMap() const;
    const ProgressStruct& GetProgress() const { return visit->progress; }
    bool IsOnCityMap() const { return !GetProgress().isEOCLevel; }

    CommandLibrary::CommandQueue visitQueue;        // one ShowAll() for each visit to the map
    Engine::RunningRoutine visitRunner;
    std::shared_ptr<MapVisit> visit;                // the current visit
    Zuzivaz::PopupData landmarkGift;                // granted, but not shown yet; empty if there is none
};

}  // namespace Corvex

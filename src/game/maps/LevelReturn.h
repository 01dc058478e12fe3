#pragma once

#include <optional>
#include <vector>

#include "engine/scene/Component.h"
#include "game/config/records/Bundle.h"
#include "game/foundation/commands/CommandQueue.h"
#include "game/maps/Calm.h"
#include "game/state/trees/ProgressStruct.h"

namespace Engine {
class Image;
}

namespace Corvex {

class LevelMapBehaviour;
enum class LeaveLevelType;

// Shows on the map what a level, a gate or a landmark has changed: rewards fly in, stars land, gates open, the figure walks
// on. The player has all of it already. One table has the steps in their order; each looks at the progress and does its
// part, or nothing. A step that fails is left behind, and at the end the map takes touches again. StarLanding and AvatarWalk
// stand beside it.
class LevelReturn : public Engine::Component {
public:
    void LeaveLevel(LeaveLevelType type, const ProgressStruct& newProgress);
    void ApplyProgress(const ProgressStruct& newProgress, std::optional<LeaveLevelType> type);

    CommandLibrary::CommandEnumerator GetWorldUnlockCommands(bool reloadWorlds);

protected:
    using Steps = CommandLibrary::CommandEnumerator;

    struct Step {
        const char* name;
        Steps (*show)(LevelReturn& run);
        Calm::CanWait canWait = nullptr;
    };
    virtual Steps Show(const Step& step) { return step.show(*this); }   // a test breaks some
    void OnDestroy() override { runs = {}; }                            // each holds this component

private:
    static const Step steps[];

    Steps ComeBack(LeaveLevelType type, ProgressStruct newProgress);
    Steps ShowAll(ProgressStruct newProgress, std::optional<LeaveLevelType> type, int entryCount);

    void Prepare();
    void ClaimLandmark();
    void AskForReminders() const;

    Steps ShowRewards();
    Steps ShowSouvenirs();
    Steps ShowPiggyBank();
    Steps ShowLandmark();
    Steps ShowGate();
    Steps ShowUnlocked();
    Steps ShowClosedGate();
    Steps ShowOffers();
    Steps ShowTutorialOrPopups();
    Steps Settle();
    Steps CheckForReloadCity();
    Steps CheckForForceRestart();
    Steps OpenNextLevel();

    Steps FlyTicket(int gate);
    Steps LiftTicket(Engine::Image& ticket);
    Steps StampSign();

    LevelMapBehaviour& GetMap() const;
    bool IsOnCityMap() const { return !progress.isEOCLevel; }

    template <Steps (LevelReturn::*step)()>
    static Steps Own(LevelReturn& run) { return (run.*step)(); }

    CommandLibrary::CommandQueue runs;              // one after another
    Engine::RunningRoutine runner;
    ProgressStruct progress;                        // of the present one
    std::optional<LeaveLevelType> leaveType;        // none: claimed on the map
    bool autoOpenStartLevelPU = false;
    bool hasRoomForNews = true;
    std::optional<Bundle> landmarkGift;
};

}  // namespace Corvex

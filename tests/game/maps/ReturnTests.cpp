#include "engine/platform/Platform.h"
#include "game/foundation/commands/Commands.h"
#include "game/maps/LevelEntry.h"
#include "game/maps/MapTest.h"
#include "game/maps/Patience.h"
#include "game/play/popups/ILevelStartLocation.h"
#include "game/popups/framework/PopupManager.h"

namespace Corvex {

using CommandLibrary::CommandDelegate;
using CommandLibrary::CommandQueue;
using CommandLibrary::Commands;

TEST_F(MapTest, AStepThatFailsOrNeverEndsIsLeftBehind) {
    bool isOver = false;
    const CommandQueue queue;
    queue.Enqueue(WithPatience("First", []() -> CommandDelegate { throw std::runtime_error("on purpose"); }),
                  WithPatience("Second", [] { return Commands::Do([] { throw std::runtime_error("on purpose"); }); }),
                  WithPatience("Third", [] { return Commands::WaitWhile([] { return true; }); }, 1),
                  Commands::Do([&] { isOver = true; }));
    queue.Update(0.5);
    EXPECT_FALSE(isOver);
    queue.Update(0.6);
    EXPECT_TRUE(isOver);
    EXPECT_EQ(errors, (std::vector<std::string>{"First failed: on purpose", "Second failed: on purpose", "Third didn't end"}));
    errors.clear();
}

// The game asks how it is liked, but not after each level.
TEST_F(MapTest, APopupOpensByItselfAfterAWin) {
    Reach({0, 30});
    GetPlayer().GetSettings().SetPushPermissionLevelReached(true);
    OpenMap();
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
    const auto comeBack = [this] {
        map->GetComponent<LevelEntry>()->levelIndex = 29;
        map->ApplyProgress({.newLevelUnlocked = true}, LeaveLevelType::Win);
    };
    const auto isOpen = [](const char* popup) {
        return [popup] { return Popup::PopupManager::GetInstance().GetCurrentPopupName() == popup; };
    };
    comeBack();
    StepUntil(isOpen("PopupRateMe"));
    Step(1);
    TapPopup("Panel/CloseButton");
    StepUntil(isOpen("PopupPlay"));
    WaitForMap();
    comeBack();
    StepUntil(isOpen("PopupPlay"));
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::NotReachable);
    errors.clear();   // of all who looked for the network
}

// What the return from a level needs may be missing: the player goes on all the same.
class BrokenMapTest : public MapTest, public testing::WithParamInterface<const char*> {};

TEST_P(BrokenMapTest, TakesTouchesAgain) {
    Reach({0, 5});
    OpenMap();
    map->GetObject().Find(GetParam())->Destroy();
    Step();
    map->GetComponent<LevelEntry>()->levelIndex = 4;
    map->ApplyProgress({.newLevelUnlocked = true, .starCountNew = 3}, LeaveLevelType::Win);
    EXPECT_TRUE(map->IsInBlockingQueue());
    StepUntil([this] { return !map->IsInBlockingQueue(); }, 60);
    TapLevel(5);
    errors.clear();   // of all who miss it
}
INSTANTIATE_TEST_SUITE_P(Without, BrokenMapTest,
                         testing::Values("Star", "Controls/Left/Ticket", "Controls/Right/Landmark", "Controls/Play"));

}  // namespace Corvex

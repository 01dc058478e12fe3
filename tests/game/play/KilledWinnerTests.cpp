#include "engine/scene/World.h"
#include "game/Lives.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/LevelTest.h"
#include "game/state/storage/EncryptedJsonFileStorage.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex::Zuzivaz {
namespace {

// Plays a level up to its last match.
struct Winner : LevelTest {
    void TestBody() override {}
    void Win() {
        GetPlayer().GetProgress().SetMaxLevel(19);   // the level that Start() plays
        Start(DrawRow("aabb"));
        while (!IsOver() && !HasFailure()) {
            WaitForPlayer();
            PlayMove();
        }
    }
    using LevelTest::Step;
};

// Starts the game anew. Returns how often the level was won, plus 10 for each lost heart.
int ReadSavedWins() {
    DataFramework::GetInstance()->Init();
    UserDataBehaviour& player = GetPlayer();
    for (int frame = 0; frame < 1000 && !player.IsInitialized(); ++frame) Engine::World::Get().Step(0.02);
    Engine::World::Get().Step(0.02);
    const UserConsumables& consumables = player.GetConsumables();
    return player.GetProgress().GetLevel({0, 19}).GetWinCount() +
           10 * (consumables.GetMaxHearts() - consumables.GetHearts());
}

}  // namespace

// Kills the game some frames after the last match, while the win is still being celebrated. The tests run in forked processes, so
// this process itself must not have any threads.
class KilledWinnerTest : public testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(Frames, KilledWinnerTest, testing::Values(0, 30, 100, 250));

TEST_P(KilledWinnerTest, WinIsSavedOnceAndCostsNoHeart) {
    EXPECT_TRUE(RunUntilKilled([] {
        Winner winner;
        winner.Win();
        for (int frame = 0; frame < GetParam(); ++frame) Winner::Step();
        EncryptedJsonFileStorage::Wait();   // waits until the current save has ended
        raise(SIGKILL);
    }));
    EXPECT_EQ(RunInChildProcess(ReadSavedWins), 1);
}

}  // namespace Corvex::Zuzivaz

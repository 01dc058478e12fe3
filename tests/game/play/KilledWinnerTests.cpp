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

// A level as far as its last match.
struct Winner : LevelTest {
    void TestBody() override {}
    void Win() {
        GetPlayer().GetProgress().SetMaxLevel(19);   // which is the one that it plays
        Start(DrawRow("aabb"));
        while (!IsOver() && !HasFailure()) {
            WaitForPlayer();
            PlayMove();
        }
    }
    using LevelTest::Step;
};

// At the next start: how often the level was won, and ten for each life that is gone.
int Look() {
    DataFramework::GetInstance()->Init();
    UserDataBehaviour& player = GetPlayer();
    for (int frame = 0; frame < 1000 && !player.IsInitialized(); ++frame) Engine::World::Get().Step(0.02);
    Engine::World::Get().Step(0.02);
    const UserConsumables& consumables = player.GetConsumables();
    return player.GetProgress().GetLevel({0, 19}).GetWinCount() +
           10 * (consumables.GetMaxHearts() - consumables.GetHearts());
}

}  // namespace

// The game is killed so many frames after the last match, while the screen still celebrates. This process itself has no
// threads, which a fork would lose.
class KilledWinnerTest : public testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(Frames, KilledWinnerTest, testing::Values(0, 30, 100, 250));

TEST_P(KilledWinnerTest, HasWonOnceAndLostNoLife) {
    EXPECT_TRUE(LivesThrough([] {
        Winner winner;
        winner.Win();
        for (int frame = 0; frame < GetParam(); ++frame) Winner::Step();
        EncryptedJsonFileStorage::Wait();   // what was begun takes a moment
        raise(SIGKILL);
    }));
    EXPECT_EQ(RunApart(Look), 1);
}

}  // namespace Corvex::Zuzivaz

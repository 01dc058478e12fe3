#include "game/events/Challenges.h"
#include "game/events/tasks/InterfaceChallengeButton.h"
#include "game/maps/MapTest.h"

namespace Corvex {

TEST_F(MapTest, ATaskIsClaimedInTheListOfTheMap) {
    Reach({0, 20});
    OpenMap();
    const auto tasks = DataFramework::Get<Zuzivaz::Challenges>();
    const auto first = tasks->dailyChallenges.front();
    tasks->IncreaseProgress(first->GetType(), first->GetGoalAmount());
    tasks->ApplyDailyChallengeProgress();

    const int gold = GetPlayer().GetConsumables().GetGold();
    TapOn(*map->GetComponentInChildren<InterfaceChallengeButton>());
    Step(1);
    TapPopup("Panel/List/ChallengeItem/Claim");
    StepUntil([&] { return first->GetClaimed(); }, 2);
    EXPECT_GT(GetPlayer().GetConsumables().GetGold(), gold);
}

}  // namespace Corvex

#include "game/accounts/PhonesTest.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/records/ClubRecords.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "services/people/Crowd.h"

namespace Corvex {

// What can be had for nothing with an ordinary phone.
class PumpTest : public PhonesTest {
protected:
    // Rewards last week's best of each club.
    int RewardTheBest(int clubs) {
        Use("member");
        GetPlayer().GetProgress().SetMaxEngagedLevel(60);
        Win(59);
        int rewards = 0, posts = 0;
        const auto lambda = DataFramework::Get<AWSCognitoLambda>();
        for (const auto& club : Services::Crowd::Get().GetClubs()) {
            if (!club.data.clubIsPublic || clubs == 0) continue;
            lambda->JoinClub(club.id, {.onResult = [&](const Clubs::PrivateClubProfile& joined) {
                --clubs;
                for (const auto& stats : joined.weeklyStats) {
                    ++posts;
                    lambda->HandleWeeklyContribution(stats.messageId, Clubs::ClubWeeklyStatsUserType::topPlayer,
                                                     {.onResult = [&] { ++rewards; }});
                }
            }});
            Play::For(1);
            lambda->LeaveClub({});
            Play::For(0.5);
        }
        EXPECT_GT(posts, 0);
        return rewards * GetConfiguration().ui.club.contributeToWeeklyStat;
    }
};

TEST_F(PumpTest, NothingPaysMoreThanHonestPlay) {
    const struct {
        const char* name;
        std::function<int()> play;
        int honest;
    } cases[] = {
        {"club after club", [this] { return RewardTheBest(5); }, 0},
    };
    for (const auto& [name, play, honest] : cases) EXPECT_EQ(play(), honest) << name;
}

}  // namespace Corvex

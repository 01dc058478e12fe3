#include "game/accounts/popups/PopupProgressSelection.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/PopupTest.h"
#include "game/popups/messages/PopupYesNo.h"
#include "game/tournaments/LeaderboardBehaviour.h"

namespace Corvex::Zuzivaz {
namespace {

class ProgressSelectionTest : public Popup::PopupTest {
protected:
    void Ask(const ProgressData& local, const ProgressData& cloud) {
        const std::shared_ptr<void> question(nullptr, [this](void*) { heard += "gone "; });
        ProgressSelectPuData data;
        data.choice = {.local = local,
                       .cloud = cloud,
                       .onLocal = [this, question] { heard += "local "; },
                       .onCloud = [this, question] { heard += "cloud "; }};
        manager.ShowPopup<PopupProgressSelection>(Popup::OpenFlags::None, data);
        data = {};
        Wait(1);
    }
    template <class T>
    void Choose(std::string_view path) {
        ASSERT_TRUE(manager.GetPopup<T>());
        TapOn(*manager.GetPopup<T>(), path);
        Wait(2);
    }
    std::string Take() { return std::exchange(heard, {}); }

    std::string heard;
};

}  // namespace

TEST_F(ProgressSelectionTest, ChoosingTheLowerProgressMustBeConfirmed) {
    struct Case {
        ProgressData local, cloud;
        bool isTournament, asksForLocal, asksForCloud;
    };
    const Case cases[] = {
        {{0, 19, 500, 30}, {0, 19, 500, 40}, true, true, false},
        {{0, 19, 500, 30}, {0, 19, 500, 40}, false, false, false},
        {{0, 9, 900}, {0, 10, 5}, false, true, false},
        {{0, 9, 900, 50}, {0, 9, 899, 60}, true, false, true},
    };
    for (const auto& [local, cloud, isTournament, asksForLocal, asksForCloud] : cases) {
        TournamentData definition;
        // If `isTournament` is false, the last tournament is over, but the game still has its data.
        if (!isTournament) definition.endTimestamp = Engine::Clock::GetUnixMilliseconds() - 1;
        DataFramework::Get<LeaderboardBehaviour>()->GetTournament(TournamentTypes::UserBlueStar).UpdateTournamentData(&definition);
        for (const bool isLocal : {true, false}) {
            Ask(local, cloud);
            Choose<PopupProgressSelection>(isLocal ? "Panel/Local/Keep" : "Panel/Cloud/Keep");
            if (isLocal ? asksForLocal : asksForCloud) {
                EXPECT_EQ(Take(), "");
                Choose<PopupYesNo>("Panel/No");
                Choose<PopupProgressSelection>(isLocal ? "Panel/Local/Keep" : "Panel/Cloud/Keep");
                Choose<PopupYesNo>("Panel/Yes");
            }
            EXPECT_EQ(Take(), isLocal ? "local gone " : "cloud gone ");
            EXPECT_TRUE(manager.IsClear());
        }
    }
}

TEST_F(ProgressSelectionTest, ClearingAllPopupsDropsTheProgressQuestion) {
    Ask({}, {0, 5});
    manager.ClearAllStack();
    Wait(1);
    EXPECT_EQ(Take(), "gone ");

    Ask({}, {0, 5});
    Choose<PopupProgressSelection>("Panel/Local/Keep");
    EXPECT_EQ(Take(), "");
    manager.ClearAllStack();
    Wait(1);
    EXPECT_EQ(Take(), "gone ");
}

}  // namespace Corvex::Zuzivaz

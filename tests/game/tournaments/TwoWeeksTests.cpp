#include "engine/text/Text.h"
#include "game/Play.h"
#include "game/accounts/PhonesTest.h"
#include "game/accounts/inbox/InboxHelper.h"
#include "game/accounts/inbox/UnclaimedRequest.h"
#include "game/backend/BackendTroubles.h"
#include "game/foundation/commands/Commands.h"
#include "game/maps/EmptyMap.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/trees/TournamentSetting.h"
#include "game/tournaments/LeaderboardBehaviour.h"
#include "game/tournaments/popups/PopupLeaderboard.h"

namespace Corvex {

using CommandLibrary::Commands;
using Popup::PopupManager;
using namespace std::chrono_literals;

// The player wins more levels than all others, and opens the map whenever a tournament has started or ended. Between these
// visits, the game is sometimes closed, killed or offline.
class TwoWeeksTest : public PhonesTest {
protected:
    TwoWeeksTest() {
        Engine::Clock::SetLocalZone("Europe/Berlin");
        GoTo(5, 12h);   // a Thursday
        Use("phone");
        GetPlayer().GetProgress().SetMaxLevel(59);
        GetPlayer().GetProgress().SetMaxEngagedLevel(60);
        GetPlayer().GetProgress().UnlockProgressUpToMaxLevel();
        Sync();
    }
    ~TwoWeeksTest() override { BackendTroubles::Get() = {}; }

    static void GoTo(int dayOfMonth, std::chrono::hours local) {
        Engine::Clock::Stop(std::chrono::sys_days(std::chrono::year(2026) / 3 / 1) + std::chrono::days(dayOfMonth - 1) + local -
                            1h);
    }
    static LeaderboardBehaviour& GetTournaments() { return *DataFramework::Get<LeaderboardBehaviour>(); }
    static TournamentHandler& GetBlueStars() { return GetTournaments().GetTournament(TournamentTypes::UserBlueStar); }

    static void AskForNews() {
        GetTournaments().allowUpdate = true;
        bool isOver = false;
        DataFramework::Get<GameConfigLoader>()->TryToGetConfiguration([&](bool) { isOver = true; });
        StepUntil([&] { return isOver; });
        Play::For(2);
    }

    // Returns the popups about tournaments that the map shows. If `killsGame` is true, the first popup stays open.
    static std::string Look(bool killsGame = false) {
        std::string seen;
        EmptyMap::Show();
        const auto turn = Commands::RunOn(GetTournaments().ShowPusWhenAllowed(), PopupManager::GetInstance());
        StepUntil([&] {
            const auto popup = PopupManager::GetInstance().GetCurrentPopup();
            if (killsGame && !seen.empty()) return true;
            if (!popup || PopupManager::IsAnimating()) return !turn.IsRunning();
            seen += std::string(popup->GetTypeName()) + " ";
            const auto text = Play::Find("PopupTournamentEnd/Panel/Box/TournamentStatusBox/Text");
            if (text && !text->GetComponent<Engine::Text>()->GetText().empty()) seen += "with a gift ";
            if (!killsGame) PopupManager::GetInstance().ClosePopup();
            return false;
        });
        return seen;
    }
    static void WinLevels(int count) {
        for (int level = 41; level < 41 + count; ++level) {
            GetPlayer().GetProgress().GetLevel({level / 60, level % 60}).Won(9000, 3, level + 1, false);
        }
    }
    static int CountGifts() {
        DataFramework::Get<InboxHelper>()->FetchNewRequests();
        Play::For(1);
        return static_cast<int>(std::ranges::count_if(DataFramework::Get<InboxHelper>()->GetRequests(), [](const auto& request) {
            return std::dynamic_pointer_cast<TournamentRequest>(request) != nullptr;
        }));
    }
};

TEST_F(TwoWeeksTest, EachStartAndEndIsShownOnceWithItsGift) {
    enum Phone { Open, Closed, Killed, Offline };
    const struct {
        const char* name;
        int day;
        std::chrono::hours time;
        Phone phone;
        std::string popup;
        int gifts;   // number of gifts that the player has received, including this visit
    } visits[] = {
        {"blue stars begin", 5, 22h, Open, "PopupTournamentStart ", 0},
        {"blue stars end while the player is offline", 8, 12h, Offline, "PopupTournamentEnd with a gift ", 1},
        {"first wins begin", 8, 22h, Closed, "PopupTournamentStart ", 1},
        {"first wins end", 12, 12h, Killed, "PopupTournamentEnd ", 1},
        {"blue stars begin again", 12, 22h, Killed, "PopupTournamentStart ", 1},
        {"blue stars end again", 15, 12h, Closed, "PopupTournamentEnd with a gift ", 2},
    };
    int league = 0;
    for (const auto& [name, day, time, phone, popup, gifts] : visits) {
        SCOPED_TRACE(name);
        if (GetBlueStars().CanParticipate()) {
            BackendTroubles::Get().refused = phone == Offline;
            WinLevels(++league * 30);   // more levels than any other participant
            Sync();
        }
        GoTo(day, time);
        BackendTroubles::Get() = {};
        if (phone == Closed || phone == Killed) Use("phone");
        AskForNews();
        // As if the player had won a level of this tournament.
        GetBlueStars().GetTournamentSetting().SetLastParticipatedId(GetBlueStars().GetConfiguredId());
        EXPECT_EQ(Look(phone == Killed), popup);
        if (phone == Killed) {
            Use("phone");
            AskForNews();
        }
        EXPECT_EQ(Look(), phone == Killed ? popup : "") << "only popups that weren't closed may come again";
        EXPECT_EQ(Look(), "");
        EXPECT_EQ(CountGifts(), gifts);
        EXPECT_EQ(static_cast<int>(GetBlueStars().GetLeague()), league);
    }
}

TEST_F(TwoWeeksTest, RankingAppearsEvenIfTheServerDoesNotKnowTheFirstWinYet) {
    GoTo(5, 22h);
    AskForNews();
    EmptyMap::Show();
    WinLevels(1);   // doesn't send anything, as if the game had tried that in vain
    PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupLeaderboard>();
    Play::For(5);
    EXPECT_TRUE(Play::IsShown("PopupLeaderboard/Panel/Ranks"));
}

}  // namespace Corvex

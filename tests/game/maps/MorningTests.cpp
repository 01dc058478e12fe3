#include "engine/core/Clock.h"
#include "engine/input/Input.h"
#include "engine/platform/Platform.h"
#include "engine/scene/World.h"
#include "game/backend/GameConfigLoader.h"
#include "game/content/ContentTroubles.h"
#include "game/events/BattlePassManager.h"
#include "game/events/EventManager.h"
#include "game/events/pass/BattlePassEnterButton.h"
#include "game/events/streak/StreakEventContainer.h"
#include "game/foundation/commands/Attention.h"
#include "game/maps/LevelEntry.h"
#include "game/maps/LevelReturn.h"
#include "game/maps/MapTest.h"
#include "game/maps/hud/InterfaceQuickStartButton.h"
#include "game/popups/framework/PopupManager.h"
#include "game/start/TitleTransition.h"
#include "game/state/events/BattlePassSetting.h"
#include "game/state/events/MiniTournamentSetting.h"
#include "game/state/events/StreakEventSetting.h"
#include "game/state/events/SuperBoosterSetting.h"
#include "game/state/trees/TournamentSetting.h"
#include "game/state/trees/UserSettings.h"
#include "game/tournaments/LeaderboardBehaviour.h"
#include "services/Services.h"

namespace Corvex {

using Popup::PopupManager;
using namespace std::chrono_literals;

// A player who closes every popup that opens at startup.
class MorningTest : public MapTest {
protected:
    using Popups = std::vector<std::string>;

    MorningTest() {
        Reach({0, 44});
        GetProgress().SetMaxEngagedLevel(45);
    }

    static void GoTo(int month, int day) {
        Engine::Clock::Stop(std::chrono::sys_days(std::chrono::year(2024) / month / day) + 12h);
        GetPlayer().GetSettings().SaveSessionStop();   // the player must not count as someone who was away for long
    }
    void Open() {
        const auto loading = Engine::World::Get().LoadScene("MenuScene");
        StepUntil([&] { return loading->IsDone(); });
        StepUntil([this] { return static_cast<bool>(map = Engine::World::Get().FindComponent<LevelMapBehaviour>(true)); });
        Engine::World::Get().FindComponent<TitleTransition>()->PlayTitleTransition(0);
    }
    Popups Start() {
        Open();
        return ClosePopups();
    }
    // The player looks at another app for some time.
    static void LeaveGame(std::chrono::minutes duration) {
        Engine::World::Get().SetFocus(false);
        Engine::Clock::Stop(Engine::Clock::GetUtc() + duration);
        Engine::World::Get().SetFocus(true);
    }
    static bool IsOpen(std::string_view popup) {
        return PopupManager::GetInstance().GetCurrentPopupName() == popup && !PopupManager::IsAnimating();
    }
    Popups ComeBack(const ProgressStruct& progress = {.newLevelUnlocked = true}) {
        map->GetComponent<LevelEntry>()->levelIndex = 43;
        map->GetComponent<LevelReturn>()->ApplyProgress(progress, LeaveLevelType::Win);
        return ClosePopups();
    }
    Popups ClosePopups() {
        Popups popups;
        const auto isFree = [&] {
            const std::string popup = PopupManager::GetInstance().GetCurrentPopupName();
            if (!popup.empty()) {
                const bool isNew = popups.empty() || popups.back() != popup;   // some popups only close at the second tap
                if (isNew && popup != "PopupPlay") popups.push_back(popup);
                Step(1);
                Engine::Input::PressBack();
                Step(1);
            }
            return map && map->IsActivated() && !map->IsLocked() && !PopupManager::GetInstance().HasOpenPopup();
        };
        StepUntil(isFree, 120);
        errors.clear();   // ignores errors about missing pictures
        return popups;
    }
};

// The lighthouse event and the super booster have begun while the player was away, and a regatta has ended. Only two popups open at
// startup. The other news follows after the next levels.
TEST_F(MorningTest, StartShowsOnlySomeNewsAndTheRestAfterLevels) {
    GoTo(3, 19);
    GetProgress().GetEvent<MiniTournamentSetting>().showEndProcess = true;
    EXPECT_EQ(Start(), (Popups{"PopupStreakEventInfo", "PopupStreakEvent"}));
    LeaveGame(10min);
    Step(2);
    EXPECT_EQ(ClosePopups(), Popups()) << "the player hasn't played since the last popups";
    Popups next = ComeBack();
    std::ranges::copy(ComeBack(), std::back_inserter(next));
    for (const char* popup : {"SuperBoosterEventPopup", "MiniTournamentEndPU"}) {
        EXPECT_EQ(std::ranges::count(next, popup), 1) << popup;
    }
}

TEST_F(MorningTest, OpenGameShowsNewsAfterManyHours) {
    GoTo(3, 19);
    EXPECT_EQ(Start(), (Popups{"PopupStreakEventInfo", "PopupStreakEvent"}));
    LeaveGame(9h);
    Step(2);
    EXPECT_EQ(ClosePopups(), Popups{"SuperBoosterEventPopup"});
}

// The city pass has ended while the player was away, and gives its remaining rewards at startup. Other news, such as the end of a
// tournament, follows after the next levels.
TEST_F(MorningTest, NewsAfterAWeekAwayIsSpreadOverTheNextLevels) {
    GoTo(7, 30);
    const auto events = DataFramework::Get<EventManager>();
    const auto pass = events->GetEvent<BattlePass>([](auto&) { return true; });
    events->ActivateEvent(GetProgress().GetEvent<BattlePassSetting>(), *pass, Placements::DebugMenu, "", true);
    SuperBoosterSetting& bomb = GetProgress().GetEvent<SuperBoosterSetting>();
    events->ActivateEvent(bomb, *events->GetEvent<SuperBooster>([](auto&) { return true; }), Placements::DebugMenu, "", true);
    bomb.SetHasSeenIntro(true);
    BattlePassManager::GetInstance()->UpdateState();
    BattlePassManager::GetInstance()->AddCollectedPoints(12);

    GoTo(8, 6);
    EXPECT_EQ(Start(), (Popups{"PopupBattlePassExit", "GiftEffect"}));

    TournamentData blueStars;
    blueStars.tournamentInfo = {.type = TournamentTypes::UserBlueStar, .tournament = 3};
    blueStars.startTimestamp = Engine::Clock::GetUnixMilliseconds();
    blueStars.endTimestamp = blueStars.startTimestamp + 1;
    TournamentHandler& tournament = DataFramework::Get<LeaderboardBehaviour>()->GetTournament(TournamentTypes::UserBlueStar);
    tournament.UpdateTournamentData(&blueStars);
    tournament.GetTournamentSetting().GetEndPopupPending().SetValue(true);
    EXPECT_EQ(ComeBack(), (Popups{"PopupStreakEventInfo", "PopupStreakEvent"}));
    EXPECT_EQ(ComeBack(), (Popups{"SuperBoosterEventEnd", "PopupTournamentEnd"}));
}

TEST_F(MorningTest, MapShowsEventsAsSoonAsATesterStartsThem) {
    GoTo(3, 28);
    Start();
    const auto lighthouse = map->GetComponentInChildren<StreakEventContainer>(true);
    const auto pass = map->GetComponentInChildren<BattlePassEnterButton>(true);
    EXPECT_FALSE(lighthouse->GetObject().IsActive() || pass->GetObject().IsActive());
    const auto events = DataFramework::Get<EventManager>();
    const auto begin = [&](EventSetting& setting, const CorvexEvent& event) {
        events->ActivateEvent(setting, event, Placements::DebugMenu, "DebugMenu", true);
    };
    begin(GetProgress().GetEvent<StreakEventSetting>(), *events->GetEvent<StreakEvent>([](auto&) { return true; }));
    begin(GetProgress().GetEvent<BattlePassSetting>(), *events->GetEvent<BattlePass>([](auto&) { return true; }));
    StepUntil([] { return PopupManager::GetInstance().HasOpenPopup(); });
    EXPECT_EQ(ClosePopups(), (Popups{"PopupStreakEventInfo", "PopupStreakEvent"}));
    EXPECT_TRUE(lighthouse->GetObject().IsActive() && pass->GetObject().IsActive());
}

// At a closed gate, only news about events opens. Micro events and the rating popup wait until the next return to the map.
TEST_F(MorningTest, NoOfferOpensWhenThePlayerReachesAGate) {
    GoTo(3, 19);
    Start();
    GetPlayer().GetSettings().SetPushPermissionLevelReached(true);
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
    EXPECT_EQ(ComeBack({.newLevelUnlocked = true, .closedGateReachedJustNow = true}), Popups{"SuperBoosterEventPopup"});
    EXPECT_EQ(ComeBack(), (Popups{"PopupMicroEvent", "PopupRateMe"}));
}

// The survey is available for a week, because other popups leave no room for it on most days.
TEST_F(MorningTest, SurveyOpensOnceAMonthForDailyPlayers) {
    Reach({1, 4});
    GetProgress().SetMaxEngagedLevel(65);
    std::vector<int> days;
    for (int day = 10; day <= 15; ++day) {
        GoTo(3, day);
        if (std::ranges::count(Start(), "PopupSurvey") > 0) days.push_back(day);
        for (int level = 0; level < 2; ++level) ComeBack();
    }
    EXPECT_EQ(days, std::vector{12});
}

// The backend sends the calendar of events.
struct WithCalendar {
    WithCalendar() {
        ContentTroubles::Get().refused = 1;
        Services::Install();
    }
    ~WithCalendar() { ContentTroubles::Get() = {}; }
};
class OnlineMorningTest : WithCalendar, public MorningTest {};

// On Fridays, the daily gift and tournaments leave no room for the announcement. But the levels that the player wins must count.
TEST_F(OnlineMorningTest, CityPassStartsBeforeItIsAnnounced) {
    StepUntil([] { return DataFramework::Get<GameConfigLoader>()->GetServerConfigurationsReceived(); });
    GetProgress().SetPlayedFTUEs({"BattlePassFTUE"});
    GoTo(9, 6);
    EXPECT_EQ(std::ranges::count(Start(), "PopupBattlePassEnter"), 0);
    EXPECT_EQ(BattlePassManager::GetInstance()->GetBPState(), BattlePassState::Running);
}

// The first popup's button opens the next level. The remaining news must not cover the level's popup, but appear later.
TEST_F(MorningTest, RemainingNewsWaitsIfAPopupLeadsToALevel) {
    GoTo(3, 9);
    GetProgress().GetEvent<MiniTournamentSetting>().showEndProcess = true;
    Open();
    StepUntil([] { return IsOpen("SuperBoosterEventPopup"); });
    Step(1);
    TapPopup("Panel/Play");
    StepUntil([] { return IsOpen("PopupPlay"); });
    Step(10);
    EXPECT_TRUE(IsOpen("PopupPlay"));
    TapPopup("Panel/CloseButton");
    StepUntil([this] { return Attention::IfPlayerIsFree() && !map->IsLocked() && map->GetQuickStartButton()->IsShown(); }, 5);
    const Popups next = ComeBack();
    EXPECT_EQ(std::ranges::count(next, "MiniTournamentEndPU"), 1);
    EXPECT_EQ(std::ranges::count(next, "SuperBoosterEventPopup"), 0) << "the player has already used this popup";
}

// A tap ends the visit to the map, and what it hasn't shown yet is due again. But the player has already seen two popups.
TEST_F(MorningTest, TapAfterTwoPopupsBringsNoFurtherOnes) {
    GoTo(3, 19);
    GetProgress().GetEvent<MiniTournamentSetting>().showEndProcess = true;
    Open();
    StepUntil([] { return IsOpen("PopupStreakEventInfo"); });
    Step(1);
    Engine::Input::PressBack();
    StepUntil([] { return IsOpen("PopupStreakEvent"); });
    Step(1);
    Engine::Input::PressBack();
    StepUntil([] { return !PopupManager::GetInstance().HasOpenPopup(); });
    {
        const Attention tap = Attention::TakeFromOthers();   // before the map could go through the rest of the news
        Step(1);
    }
    Step(2);
    EXPECT_EQ(ClosePopups(), Popups());
}

TEST_F(MorningTest, EventIntroductionReopensUnlessThePlayerHasClosedIt) {
    GoTo(3, 9);
    Open();
    StepUntil([] { return IsOpen("SuperBoosterEventPopup"); });
    PopupManager::GetInstance().ClearAllStack();
    Step(1);
    EXPECT_EQ(std::ranges::count(ComeBack(), "SuperBoosterEventPopup"), 1);
    EXPECT_EQ(std::ranges::count(ComeBack(), "SuperBoosterEventPopup"), 0);
}

}  // namespace Corvex

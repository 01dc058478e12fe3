#include <gmock/gmock.h>

#include "engine/platform/Platform.h"
#include "game/Play.h"
#include "game/Prices.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/device/NetworkReachabilityChecker.h"
#include "game/events/EventManager.h"
#include "game/foundation/commands/Commands.h"
#include "game/maps/MapTest.h"
#include "game/maps/MapVisits.h"
#include "game/menu/BottomUi.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/state/events/MiniTournamentSetting.h"
#include "game/state/trees/UserConsumables.h"
#include "game/tournaments/mini/MiniTournamentManager.h"

namespace Corvex {

using Popup::PopupManager;

// The only event is a regatta (`MiniTournament`). One win is enough for the first race, and the other boat needs an hour
// for it.
class RegattaTest : public MapTest {
protected:
    ~RegattaTest() override {
        SetNetwork(Engine::NetworkReachability::NotReachable);
        std::erase_if(errors, [](const std::string& error) {   // ignores errors about the missing network
            return error.starts_with("ServiceLoggerWriter:") || error.starts_with("[logCode:AWSSimpleNotification") ||
                error.starts_with("[logCode:UserDataSelfRepair]") || error.starts_with("[logCode:HttpError]") ||
                error == "no catalog of content can be had";
        });
    }

    static void SetNetwork(Engine::NetworkReachability network) {
        Engine::Platform::SetNetworkReachability(network);
        DataFramework::Get<NetworkReachabilityChecker>()->SetBackendReached(true);   // this test has no backend
        DataFramework::Get<NetworkReachabilityChecker>()->ForceCheck();
    }
    void Begin(const char* end = "{}") {
        Reach({0, 30});
        OpenMap();
        Engine::Json event = Engine::Json::parse(R"({"type": "MiniTournament", "id": "regatta", "numericId": 19, "minLevel": 1,
            "bots": [{"botType": "Easy", "winMinTick": 60, "winMaxTick": 60, "loseMinTick": 60, "loseMaxTick": 60}],
            "stageConfigs": [{"rewardBundles": "regatta1", "numberOfWins": 1, "numberOfEasyBots": 1},
                             {"rewardBundles": "regatta2", "numberOfWins": 5, "numberOfEasyBots": 1}]})");
        event["end"] = Engine::Json::parse(end);
        GetConfiguration().events = {event};
        DataFramework::Get<EventManager>()->ParseEvents();
        const auto network = DataFramework::Get<NetworkReachabilityChecker>();
        network->networkReachabilityChanged.Add(*map, [network](const auto&) { network->SetBackendReached(true); });
        SetNetwork(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
        map->GetComponent<MapVisits>()->TryShowEvents(true);
    }
    void TapWhenThere(const std::string& popup, const std::string& button) {
        ASSERT_TRUE(Play::Until([&] { return PopupManager::GetInstance().GetCurrentPopupName() == popup; })) << popup;
        Play::For(1);
        Play::Tap(popup + "/Panel/" + button);
        Play::For(1);
    }

    MiniTournamentSetting& race = GetProgress().GetEvent<MiniTournamentSetting>();
};

TEST_F(RegattaTest, RaceIsExplainedAndWonAndTheNextOneFollows) {
    Begin();
    TapWhenThere("MiniTournamentIntroPU", "Go");
    TapWhenThere("MiniTournamentHelpPU", "OkCloseButton");
    TapWhenThere("MiniTournamentEventPU", "CloseButton");
    EXPECT_FALSE(PopupManager::GetInstance().HasOpenPopup());
    for (const auto network :
         {Engine::NetworkReachability::NotReachable, Engine::NetworkReachability::ReachableViaLocalAreaNetwork}) {
        SetNetwork(network);
        Play::For(1.1);
        EXPECT_EQ(Play::IsShown("Regatta"), network != Engine::NetworkReachability::NotReachable);
    }

    TapLevel(30);
    for (PlayToEnd(); GetModel().GetGameState() == Zuzivaz::GameState::Lost && !HasFailure(); PlayToEnd()) TryAgain();
    LeaveWonLevel();
    TapWhenThere("MiniTournamentEventPU", "CloseButton");   // the player closes the popup early
    Play::Until([] { return PopupManager::GetInstance().GetCurrentPopupName() == "GiftEffect"; }, 2);
    EXPECT_EQ(race.GetPlayerCurrentStage(), 1);
    EXPECT_EQ(GetShownGold(), GetPlayer().GetConsumables().GetGold() - GetGoldIn("regatta1")) << "the gift box hasn't opened yet";
    Play::For(4);
    Play::Until([] {
        if (PopupManager::GetInstance().GetCurrentPopupName() != "GiftEffect") return true;
        PopupManager::GetInstance().ClosePopup();
        return false;
    });
    TapWhenThere("MiniTournamentIntroPU", "Go");
    TapWhenThere("MiniTournamentEventPU", "CloseButton");
    EXPECT_EQ(race.GetPlayerCurrentStreak(), 0);
}

// The other boat reaches the finish after the end of the event. So the map must show the end of the event, and neither a
// lost race nor a new race.
TEST_F(RegattaTest, EventEndIsShownOnceAndNoRaceFollows) {
    Begin(R"({"durationInMs": 1800000})");
    TapWhenThere("MiniTournamentIntroPU", "Go");
    TapWhenThere("MiniTournamentHelpPU", "OkCloseButton");
    TapWhenThere("MiniTournamentEventPU", "CloseButton");
    Engine::Clock::Advance(2 * 3600);
    TapWhenThere("MiniTournamentEndPU", "CloseButton");
    Play::For(5);
    EXPECT_FALSE(PopupManager::GetInstance().HasOpenPopup());
    EXPECT_FALSE(race.IsConfigurableActive());
}

TEST_F(RegattaTest, OpenRacePopupIsReplacedAtTheEndOfTheEvent) {
    Begin(R"({"durationInMs": 1800000})");
    TapWhenThere("MiniTournamentIntroPU", "Go");
    TapWhenThere("MiniTournamentHelpPU", "OkCloseButton");
    Play::Until([] { return PopupManager::GetInstance().GetCurrentPopupName() == "MiniTournamentEventPU"; });
    Engine::Clock::Advance(1800);
    TapWhenThere("MiniTournamentEndPU", "CloseButton");
}

// Another popup, such as the daily gift, may open between the end of a race and the next race.
TEST_F(RegattaTest, LostRaceIsShownBeforeTheNextOneDespiteOtherPopups) {
    Begin();
    TapWhenThere("MiniTournamentIntroPU", "Go");
    TapWhenThere("MiniTournamentHelpPU", "OkCloseButton");
    TapWhenThere("MiniTournamentEventPU", "CloseButton");
    Engine::Clock::Advance(2 * 3600);
    Play::For(0.5);
    Zuzivaz::ShowNotice("Good morning!");
    Play::For(5);
    TapWhenThere("PopupMessage", "OkCloseButton");
    std::vector<std::string> seen;
    Play::Until([&] {
        const std::string popup = PopupManager::GetInstance().GetCurrentPopupName();
        if (!popup.empty() && (seen.empty() || seen.back() != popup)) seen.push_back(popup);
        if (popup == "MiniTournamentLostPU") PopupManager::GetInstance().ClosePopup();
        return popup == "MiniTournamentIntroPU";
    });
    EXPECT_THAT(seen, testing::ElementsAre("MiniTournamentEventPU", "MiniTournamentLostPU", "MiniTournamentIntroPU"));
}

TEST_F(RegattaTest, RaceThatEndsWhileReadingTheHelpIsShownAfterwards) {
    Begin();
    TapWhenThere("MiniTournamentIntroPU", "Go");
    TapWhenThere("MiniTournamentHelpPU", "OkCloseButton");
    ASSERT_TRUE(Play::Until([] { return PopupManager::GetInstance().GetCurrentPopupName() == "MiniTournamentEventPU"; }));
    Engine::Clock::Advance(2 * 3600);
    Play::For(3);
    Play::Tap("MiniTournamentEventPU/Panel/Info");
    TapWhenThere("MiniTournamentHelpPU", "OkCloseButton");
    TapWhenThere("MiniTournamentLostPU", "CloseButton");
    TapWhenThere("MiniTournamentIntroPU", "Go");
}

TEST_F(RegattaTest, RaceThatEndsOnAnotherPageIsShownBackOnTheMap) {
    Begin();
    TapWhenThere("MiniTournamentIntroPU", "Go");
    TapWhenThere("MiniTournamentHelpPU", "OkCloseButton");
    TapWhenThere("MiniTournamentEventPU", "CloseButton");
    race.canRaceEnd = false;   // as if other popups came first
    Engine::Clock::Advance(2 * 3600);
    map->GetComponent<MapVisits>()->TryShowEvents(true);
    ASSERT_TRUE(Play::Until([&] { return !race.GetHasSeenIntro(); }));
    BottomUi::GetInstance()->SelectElement(BottomUi::GetInstance()->GetIndex<PageStore>());
    Play::For(25);   // longer than the map waits for any popup
    EXPECT_FALSE(PopupManager::GetInstance().HasOpenPopup());
    BottomUi::GetInstance()->SelectElement(BottomUi::GetInstance()->GetIndex<PageMaps>());
    TapWhenThere("MiniTournamentEventPU", "CloseButton");
    TapWhenThere("MiniTournamentLostPU", "CloseButton");
    TapWhenThere("MiniTournamentIntroPU", "Go");
}

// A new configuration without races arrives while the popup about the lost race is open.
TEST_F(RegattaTest, LostRacePopupClosesIfNoOtherRaceIsConfigured) {
    Begin();
    TapWhenThere("MiniTournamentIntroPU", "Go");
    TapWhenThere("MiniTournamentHelpPU", "OkCloseButton");
    TapWhenThere("MiniTournamentEventPU", "CloseButton");
    race.SetPlayerCurrentStage(1);
    race.SetPlayerCurrentStreak(2);
    const auto races = DataFramework::Get<MiniTournamentManager>();
    const auto end = CommandLibrary::Commands::RunOn(races->LoseInLevel(), *races);
    ASSERT_TRUE(Play::Until([] { return PopupManager::GetInstance().GetCurrentPopupName() == "MiniTournamentRaceLostPU"; }));
    GetConfiguration().events = Engine::Json::array();
    DataFramework::Get<EventManager>()->ParseEvents();
    TapWhenThere("MiniTournamentRaceLostPU", "CloseButton");
    EXPECT_FALSE(end.IsRunning());
    EXPECT_FALSE(PopupManager::GetInstance().HasOpenPopup());
}

TEST_F(RegattaTest, PlayersCanStillJoinTheRaceAfterOptingOut) {
    Begin();
    TapWhenThere("MiniTournamentIntroPU", "CloseButton");
    EXPECT_TRUE(race.GetOptOut());
    EXPECT_FALSE(PopupManager::GetInstance().HasOpenPopup());
    Play::Tap("Regatta/Look");
    TapWhenThere("MiniTournamentIntroPU", "Go");
    EXPECT_FALSE(race.GetOptOut());
}

}  // namespace Corvex

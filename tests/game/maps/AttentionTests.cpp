#include "engine/graphics/Image.h"
#include "engine/graphics/Screen.h"
#include "engine/input/Input.h"
#include "engine/platform/Platform.h"
#include "engine/ui/Button.h"
#include "game/backend/GameConfigLoader.h"
#include "game/events/TriggerManager.h"
#include "game/foundation/commands/Attention.h"
#include "game/foundation/commands/Commands.h"
#include "game/maps/MapHighlights.h"
#include "game/maps/MapTest.h"
#include "game/maps/MapVisits.h"
#include "game/maps/city/CityGate.h"
#include "game/maps/city/LevelButton.h"
#include "game/maps/hud/InterfaceLandmarkUi.h"
#include "game/maps/hud/InterfaceQuickStartButton.h"
#include "game/maps/hud/InterfaceTicketUi.h"
#include "game/maps/world/WorldMapMenu.h"
#include "game/menu/BottomUi.h"
#include "game/menu/ClubPageZuzivaz.h"
#include "game/menu/PageEvents.h"
#include "game/menu/PageMaps.h"
#include "game/menu/PageStore.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupGetMoreStars.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/state/storage/AccountLinks.h"
#include "game/tutorials/FTUEManager.h"
#include "game/tutorials/MapTutorials.h"

namespace Corvex {

using Popup::PopupManager;

TEST(Attention, TakingThePlayersAttentionEndsPendingNews) {
    bool isFree = true;
    Attention::isPlayerFree = [&] { return isFree; };
    const Attention news = Attention::IfPlayerIsFree();
    std::string story;
    news.KeepUntilOver(CommandLibrary::Token(nullptr, [&](void*) { story += "given back "; }));
    EXPECT_TRUE(news);
    isFree = false;
    EXPECT_FALSE(news) << "the player has opened something";
    EXPECT_FALSE(news.IsOver()) << "the player may close it again";
    isFree = true;
    {
        const Attention request = Attention::TakeFromOthers();
        EXPECT_EQ(story, "given back ");
        EXPECT_TRUE(request && news.IsOver() && !Attention::IfPlayerIsFree());
        Attention::Drop();
        EXPECT_TRUE(request.IsOver());
    }
    EXPECT_TRUE(!news && Attention::IfPlayerIsFree());
    Attention::isPlayerFree = nullptr;
}

namespace {

class AttentionTest : public MapTest {
protected:
    template <class Page>
    static void TurnTo() {
        BottomUi::GetInstance()->SelectElement(BottomUi::GetInstance()->GetIndex<Page>());
    }
    static bool CanTurn() {
        return Play::FindTouchPoint(*BottomUi::GetInstance()->GetElement<PageMaps>()->GetButton()).has_value();
    }
    static std::string GetPopups() { return PopupManager::GetInstance().GetStackedPopupNames(); }
    void OpenLevelPopup() {
        Reach({0, 5});
        OpenMap();
        TapOn(*map->GetButton(4));
        StepUntil([] { return GetPopups() == "PopupPlay"; });
    }
    bool AreLevelsMarked() const { return map->GetComponent<MapHighlights>()->IsHighlighting(); }
};

// The game only announces a maintenance if the phone has a network.
class MaintenanceTest : public AttentionTest {
protected:
    MaintenanceTest() { SetNetwork(Engine::NetworkReachability::ReachableViaLocalAreaNetwork); }
    ~MaintenanceTest() override { errors.clear(); }   // ignores errors about the missing backend
    static void SetNetwork(Engine::NetworkReachability network) { Engine::Platform::SetNetworkReachability(network); }

    Engine::Handle<GameConfigLoader> loader = DataFramework::Get<GameConfigLoader>();
};

}  // namespace

// The player asks which levels lack stars. The map marks these levels a second later.
TEST_F(AttentionTest, LevelMarksDisappearWhenThePlayerLeavesTheMap) {
    Reach({0, 5});
    OpenMap();
    Zuzivaz::PopupGetMoreStars::queriedStars();
    Step(0.5);
    TurnTo<PageStore>();
    Step(2);
    EXPECT_TRUE(!AreLevelsMarked() && CanTurn());

    TurnTo<PageMaps>();
    Step(1);
    EXPECT_FALSE(AreLevelsMarked());
    Zuzivaz::PopupGetMoreStars::queriedStars();
    StepUntil([this] { return AreLevelsMarked(); });
    Step(1);
    TurnTo<PageStore>();
    Step(1);
    EXPECT_TRUE(!AreLevelsMarked() && CanTurn());
}

TEST_F(AttentionTest, GetMoreStarsPopupShowsTheLandmarkToUnlock) {
    Reach({0, 5});
    OpenMap();
    TapOn(*InterfaceLandmarkUi::GetInstance()->GetButton());
    StepUntil([] { return GetPopups() == "PopupGetMoreStars"; });
    const auto landmark = PopupManager::GetInstance().GetCurrentPopup()->GetObject().Find("Panel/Landmark");
    ASSERT_TRUE(landmark && landmark->GetComponent<Engine::Image>()->GetSprite());
    EXPECT_EQ(landmark->GetComponent<Engine::Image>()->GetSprite()->name, "lisbon/landmark_1");
    const auto amount = PopupManager::GetInstance().GetCurrentPopup()->GetObject().Find("Panel/Amount/Label");
    EXPECT_EQ(amount->GetComponent<Engine::Text>()->GetText(), "0/30");
}

// Levels that stay marked would cover the gift popup, and the map would stay dark.
TEST_F(AttentionTest, ClaimingALandmarkCancelsLevelMarks) {
    Reach({0, 40});
    OpenMap();
    for (int i = 0; i < 32; ++i) GetProgress().GetLevel({0, i}).Won(1000, 3, i + 1, false);
    Zuzivaz::PopupGetMoreStars::queriedStars();
    Step();   // the buttons of the map are leaving the screen now
    TapOn(*InterfaceLandmarkUi::GetInstance()->GetButton());
    StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "GiftEffect"; });
    Step(6);   // waits until the popup can be closed
    EXPECT_FALSE(AreLevelsMarked());
    TapPopup("CloseButton");
    WaitForMap();
    EXPECT_TRUE(CanTurn());
}

// After the first landmark, the game wants to show an offer, whose pictures are still being downloaded.
TEST_F(AttentionTest, LandmarksDontWaitForOffers) {
    Reach({0, 40});
    OpenMap();
    for (int i = 0; i < 32; ++i) GetProgress().GetLevel({0, i}).Won(1000, 3, i + 1, false);
    DataFramework::Get<TriggerManager>()->ShowPopups({CommandLibrary::Commands::WaitForSeconds(60)});
    for (int landmark = 0; landmark < 2; ++landmark) {
        Step(0.5);
        TapOn(*InterfaceLandmarkUi::GetInstance()->GetButton());
        Step(2);
        ASSERT_EQ(GetPopups(), "GiftEffect");
        Step(6);   // waits until the popup can be closed
        TapPopup("CloseButton");
        StepUntil([this] { return !map->IsLocked(); });
    }
}

// Close() calls its callback half a second after the popup has closed.
TEST_F(AttentionTest, TouchesAreIgnoredUntilAClosedPopupsCallbackHasRun) {
    Reach({0, 5});
    OpenMap();
    Zuzivaz::ShowNotice("Ahoy!");
    Step(2);
    std::optional<bool> isOnMap;
    PopupManager::GetInstance().GetCurrentPopup()->Close([&] { isOnMap = BottomUi::GetInstance()->IsSelected<PageMaps>(); });
    for (int i = 0; i < 5; ++i) {
        Step(0.1);
        Play::Tap(BottomUi::GetInstance()->GetElements()[0]->GetButton()->GetTransform());
    }
    StepUntil([&] { return isOnMap.has_value(); });
    EXPECT_TRUE(*isOnMap);
    Step(0.5);
    EXPECT_TRUE(CanTurn());
}

TEST_F(AttentionTest, BackButtonOpensACityOnlyOnTheMapPage) {
    Reach({0, 5});
    OpenMap();
    WorldMapMenu::GetInstance()->CloseCityMap(Attention::TakeFromOthers());
    StepUntil([] { return WorldMapMenu::IsActive() && !PopupManager::GetInstance().IsInTransition(); });
    Step(1);
    TurnTo<PageStore>();
    for (const char* popup : {"PopupYesNo", ""}) {   // asks whether to quit; then the player closes the question
        Step(1);
        Engine::Input::PressBack();
        Step(0.5);
        EXPECT_EQ(PopupManager::GetInstance().GetCurrentPopupName(), popup);
        EXPECT_FALSE(PopupManager::GetInstance().IsInTransition());
    }
    TurnTo<PageMaps>();
    Step(1);
    Engine::Input::PressBack();
    Step(0.5);
    EXPECT_TRUE(PopupManager::GetInstance().IsInTransition());
    const auto center = Engine::Screen::GetSize() / 2.0f, left = center * Engine::Vector2(0.3f, 1);
    Engine::Input::Press(center);
    Step(0.05);
    Engine::Input::Move(left);
    Step(0.05);
    Engine::Input::Release(left);
    Step(0.5);
    EXPECT_TRUE(BottomUi::GetInstance()->IsSelected<PageMaps>()) << "the page can't change while the city opens";
    WaitForMap();
}

// A popup opens while the page changes, and hides the map's controls. The player closes the popup on the other page.
TEST_F(AttentionTest, MapControlsReturnAfterAPopupDuringAPageChange) {
    Reach({0, 5});
    OpenMap();
    TurnTo<ClubPageZuzivaz>();
    Step(0.1);
    Zuzivaz::ShowNotice("Ahoy!");
    Step(2);
    PopupManager::GetInstance().ClosePopup();
    Step(1);
    TurnTo<PageMaps>();
    Step(1);
    EXPECT_TRUE(Play::FindTouchPoint(*map->GetQuickStartButton()->GetComponentInChildren<Engine::Button>()));
}

// Each event may wait for something, such as pictures. Meanwhile the player may want to open the shop.
TEST_F(AttentionTest, SlowEventsLockTheMapForAboutASecondInTotal) {
    Reach({0, 5});
    OpenMap();
    MapVisits& visits = *map->GetComponent<MapVisits>();
    const auto wait = [](const char*, const CommandLibrary::CommandFactory&) {
        return CommandLibrary::Commands::WaitForSeconds(0.8);
    };
    CommandLibrary::Commands::RunOn(visits.ShowEvents(visits.BeginVisit(MapOccasion::MapReturn), wait), visits);
    Step(0.5);
    EXPECT_TRUE(map->IsLocked());
    Step(1);
    EXPECT_TRUE(visits.IsVisited() && !map->IsLocked());
    Zuzivaz::ShowNotice("Ahoy!");
    Step(1);
    EXPECT_TRUE(visits.IsVisited() && !map->IsLocked()) << "popups of the player can lead to a level";
}

// One event waits for a while, and then opens two popups. The map's buttons must not appear between them.
TEST_F(AttentionTest, MapIsLockedAgainWhenTheNextPopupOpens) {
    Reach({0, 5});
    OpenMap();
    MapVisits& visits = *map->GetComponent<MapVisits>();
    bool isWaiting = true;
    const auto show = [&]() -> CommandLibrary::CommandEnumerator {
        co_yield CommandLibrary::Commands::WaitForSeconds(1.5);
        EXPECT_FALSE(map->IsLocked());
        // Some events run on their own, for example the end of a race in the regatta.
        const auto popup = CommandLibrary::Commands::RunOn(
            PopupManager::GetInstance().ShowIfFree<Zuzivaz::PopupMessage>(Zuzivaz::MessageData()), visits);
        co_yield CommandLibrary::Commands::WaitWhile([popup] { return popup.IsRunning(); });
        isWaiting = false;
        co_yield CommandLibrary::Commands::WaitForSeconds(1.5);
    };
    const auto runEvent = [&](const char*, const CommandLibrary::CommandFactory&) {
        return isWaiting ? CommandLibrary::Commands::Routine(show) : CommandLibrary::Commands::None();
    };
    CommandLibrary::Commands::RunOn(visits.ShowEvents(visits.BeginVisit(MapOccasion::MapReturn), runEvent), visits);
    StepUntil([] { return GetPopups() == "PopupMessage"; });
    Step(1);
    PopupManager::GetInstance().ClosePopup();
    StepUntil([&] { return !isWaiting; });
    EXPECT_TRUE(map->IsLocked());
    Step(1.2);
    EXPECT_FALSE(map->IsLocked());
}

// At a closed gate, the play button starts the ticket lesson after a short delay.
TEST_F(AttentionTest, TicketLessonDoesntBlockThePlayer) {
    Reach({0, 19});
    GetProgress().GetLevel({0, 19}).Won(1000, 1, 20, false);
    OpenMap();
    FTUEManager& lessons = *FTUEManager::GetInstance();
    lessons.areTutorialsEnabled = true;
    const auto play = [&] {
        Play::Tap(map->GetQuickStartButton()->GetComponentInChildren<Engine::Button>()->GetTransform());
        Step(0.3);
    };
    play();
    TurnTo<PageStore>();
    Step(2);
    EXPECT_FALSE(lessons.IsRunning());
    TurnTo<PageMaps>();
    Step(1);
    play();
    play();   // the player taps twice
    Step(1);
    EXPECT_TRUE(lessons.IsRunningFTUE<ClickTicketUiFTUE>());
    lessons.EndFTUE();
    Step(1);
    TurnTo<PageEvents>();
    PopupManager::GetInstance().PlayCurrentLevel();   // as if by a popup's play button
    Step(1.5);
    EXPECT_TRUE(lessons.IsRunningFTUE<ClickTicketUiFTUE>());
    lessons.EndFTUE();
    WorldMapMenu::GetInstance()->CloseCityMap(Attention::TakeFromOthers());
    Step(2);
    PopupManager::GetInstance().PlayCurrentLevel();
    WaitForMap();
    play();
    TapOn(*InterfaceTicketUi::GetInstance()->GetButton());
    Step(1);
    EXPECT_FALSE(lessons.IsRunning()) << "the player has already used the ticket";
    EXPECT_TRUE(map->GetGates()[0]->IsClaimed());
    lessons.areTutorialsEnabled = false;
    WaitForMap();
}

// The map stays locked as long as popups follow each other. One of them offers to play the next level.
TEST_F(AttentionTest, PopupsCanStartTheNextFestivalLevel) {
    Reach({WorldLevelIndex::endOfContentWorld, 3});
    OpenMap();
    const CommandLibrary::Token lock = map->Lock();
    PopupManager::GetInstance().PlayCurrentLevel();   // as if by a popup's play button
    StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupPlay"; });
}

// A payment is confirmed while the gate opens, and the game wants to show a message about it.
TEST_F(AttentionTest, MessageWaitsUntilTheGateHasOpened) {
    Reach({0, 19});
    GetProgress().GetLevel({0, 19}).Won(1000, 1, 20, false);
    OpenMap();
    TapOn(*InterfaceTicketUi::GetInstance()->GetButton());
    auto& popups = PopupManager::GetInstance();
    CommandLibrary::Commands::RunOn(popups.ShowWhenFree<Zuzivaz::PopupMessage>(Zuzivaz::MessageData()), popups);
    StepUntil([&] { return popups.GetCurrentPopupName() == "TicketEffect"; });
    EXPECT_EQ(popups.GetStackedPopupNames(), "TicketEffect");
    Step(2);
    TapPopup("CloseButton");
    StepUntil([&] { return popups.GetCurrentPopupName() == "PopupMessage"; });
    EXPECT_EQ(GetAvatarPlace(), 20);
}

TEST_F(AttentionTest, MessageWaitsUntilTheSpinnerIsGone) {
    Reach({0, 5});
    OpenMap();
    auto& popups = PopupManager::GetInstance();
    CommandLibrary::Token spinner = popups.ShowSpinner();
    CommandLibrary::Commands::RunOn(popups.ShowWhenFree<Zuzivaz::PopupMessage>(Zuzivaz::MessageData()), popups);
    Step(2);
    EXPECT_TRUE(popups.IsClear());
    spinner = nullptr;
    StepUntil([&] { return popups.GetCurrentPopupName() == "PopupMessage"; });
}

// At startup, the game sends earlier logins to the backend again. The backend may refuse them when the player is already busy.
TEST_F(AttentionTest, ErrorOfAnOldLoginWaitsUntilPopupsAreClosed) {
    OpenLevelPopup();
    const auto refuse = [](bool isAwaited) {
        GetPlayer().GetAccountLinks().socialAccountErrorOccured(
            {ThirdPartyLoginTypes::Facebook, "", AccountLinks::accountError, isAwaited});
        Step(2);
    };
    refuse(false);
    EXPECT_EQ(GetPopups(), "PopupPlay");
    refuse(true);
    EXPECT_EQ(GetPopups(), "PopupMessage, PopupPlay");
    PopupManager::GetInstance().ClearAllStack();
    StepUntil([] { return GetPopups() == "PopupMessage"; });
}

TEST_F(AttentionTest, RecommendedUpdateWaitsUntilPopupsAreClosed) {
    OpenLevelPopup();
    DataFramework::Get<GameConfigLoader>()->SetVersionCheckResult(GameConfigLoader::VersionStatus::RunningButNewVersionAvailable);
    Step(5);
    EXPECT_EQ(GetPopups(), "PopupPlay");
    TapPopup("Panel/CloseButton");
    StepUntil([] { return GetPopups() == "PopupVersionUpdate"; });
    Step(1);
    TapPopup("Panel/CloseButton");
    StepUntil([] { return GetPopups().empty(); });
    DataFramework::Get<GameConfigLoader>()->SetVersionCheckResult(GameConfigLoader::VersionStatus::RunningButNewVersionAvailable);
    Step(5);
    EXPECT_EQ(GetPopups(), "") << "one recommendation is enough";
    DataFramework::Get<GameConfigLoader>()->SetVersionCheckResult(GameConfigLoader::VersionStatus::Deprecated);
    StepUntil([] { return GetPopups() == "PopupVersionUpdate"; });
}

TEST_F(MaintenanceTest, NoticeWaitsUntilPopupsAreClosed) {
    OpenLevelPopup();
    loader->SetVersionCheckResult(GameConfigLoader::VersionStatus::Maintenance);
    Step(5);
    EXPECT_EQ(GetPopups(), "PopupPlay");
    loader->SetVersionCheckResult(GameConfigLoader::VersionStatus::Running);
    TapPopup("Panel/CloseButton");
    Step(5);
    EXPECT_EQ(GetPopups(), "") << "the maintenance has ended";
    loader->SetVersionCheckResult(GameConfigLoader::VersionStatus::Maintenance);
    StepUntil([] { return GetPopups() == "PopupMaintenance"; });
    Step(2);
    loader->SetVersionCheckResult(GameConfigLoader::VersionStatus::Running);   // the maintenance is over
    StepUntil([] { return GetPopups().empty(); });
    Step(2);
    TapOn(*map->GetButton(4));
    StepUntil([] { return GetPopups() == "PopupPlay"; });
}

// The player may be given something meanwhile, for example by a link.
TEST_F(MaintenanceTest, NewsIsShownAfterIt) {
    Reach({0, 5});
    OpenMap();
    loader->SetVersionCheckResult(GameConfigLoader::VersionStatus::Maintenance);
    StepUntil([] { return GetPopups() == "PopupMaintenance"; });
    PopupManager& popups = PopupManager::GetInstance();
    Zuzivaz::MessageData news;
    news.uniqueMessage = "a gift";
    CommandLibrary::Commands::RunOn(popups.ShowWhenFree<Zuzivaz::PopupMessage>(news), popups);
    Step(2);
    EXPECT_EQ(GetPopups(), "PopupMaintenance");
    loader->SetVersionCheckResult(GameConfigLoader::VersionStatus::Running);
    StepUntil([] { return GetPopups() == "PopupMessage"; });
}

TEST_F(MaintenanceTest, PlayersWithoutANetworkCanGoOn) {
    Reach({0, 5});
    OpenMap();
    loader->SetVersionCheckResult(GameConfigLoader::VersionStatus::Maintenance);
    StepUntil([] { return GetPopups() == "PopupMaintenance"; });
    SetNetwork(Engine::NetworkReachability::NotReachable);
    StepUntil([] { return GetPopups().empty(); });
    Step(2);
    TapOn(*map->GetButton(4));
    StepUntil([] { return GetPopups() == "PopupPlay"; });
}

TEST_F(AttentionTest, RequiredUpdateDoesntInterruptALevel) {
    Reach({0, 5});
    OpenMap();
    TapLevel(4);
    DataFramework::Get<GameConfigLoader>()->SetVersionCheckResult(GameConfigLoader::VersionStatus::Deprecated);
    Step(5);
    EXPECT_EQ(GetPopups(), "");
    WinLevel();
    StepUntil([] { return GetPopups() == "PopupVersionUpdate"; });
    Zuzivaz::ShowNotice("Ahoy!");
    Step(2);
    EXPECT_EQ(GetPopups(), "PopupVersionUpdate") << "the player can't go on without the update";
}

TEST_F(AttentionTest, SyncedProgressOpensTheWorldMapAfterPopupsClose) {
    OpenLevelPopup();
    Reach({1, 3});
    GetPlayer().GetCloudSync().differentMaxWorldProgressLoaded();
    Step(5);
    EXPECT_FALSE(WorldMapMenu::IsActive());
    TapPopup("Panel/CloseButton");
    StepUntil([] { return WorldMapMenu::IsActive(); });
    StepUntil([] { return !PopupManager::GetInstance().IsInTransition(); });
}

}  // namespace Corvex

#include "engine/core/Clock.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Image.h"
#include "engine/graphics/Screen.h"
#include "engine/input/Input.h"
#include "engine/scene/World.h"
#include "engine/ui/Button.h"
#include "game/backend/GameConfigLoader.h"
#include "game/board/content/LevelContext.h"
#include "game/board/content/LevelData.h"
#include "game/board/content/WorldData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/events/Challenges.h"
#include "game/events/EventManager.h"
#include "game/events/tasks/ChallengeItem.h"
#include "game/foundation/commands/Commands.h"
#include "game/maps/LevelEntry.h"
#include "game/maps/LevelReturn.h"
#include "game/maps/MapHighlights.h"
#include "game/maps/MapScroll.h"
#include "game/maps/MapTest.h"
#include "game/maps/city/CityGate.h"
#include "game/maps/city/Landmark.h"
#include "game/maps/city/LevelButton.h"
#include "game/maps/hud/InterfaceLandmarkUi.h"
#include "game/maps/hud/InterfaceQuickStartButton.h"
#include "game/maps/hud/InterfaceTicketUi.h"
#include "game/maps/world/GenericSign.h"
#include "game/maps/world/WorldMapMenu.h"
#include "game/menu/BottomUi.h"
#include "game/play/souvenirs/CollectionContainer.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupGetMoreStars.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/popups/rewards/InterfaceCurrency.h"
#include "game/state/events/BattlePassSetting.h"
#include "game/state/liveops/MicroEventsSetting.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserNonPersistent.h"
#include "game/state/trees/UserSettings.h"
#include "game/tournaments/LeaderboardBehaviour.h"
#include "game/tutorials/FTUEManager.h"
#include "game/tutorials/MapTutorials.h"

namespace Corvex {

using Popup::PopupManager;

TEST_F(MapTest, AWonLevelLeadsToTheNext) {
    OpenMap();
    EXPECT_EQ(GetAvatarPlace(), 0);
    TapLevel(0);
    EXPECT_EQ(Zuzivaz::GameController::GetCurrentAbsLevel(), 1);
    WinLevel();
    EXPECT_EQ(GetProgress().GetMax(), (WorldLevelIndex{0, 1}));
    EXPECT_EQ(GetAvatarPlace(), 1);
    const int stars = GetProgress().GetLevel({0, 0}).GetStarCount();
    EXPECT_EQ(std::ranges::count_if(map->GetButton(0)->GetStarImages(), [](auto& star) { return star->IsActive(); }), stars);

    TapLevel(1);
    EXPECT_EQ(Zuzivaz::GameController::GetCurrentAbsLevel(), 2);
}

TEST_F(MapTest, MapShowsThePictureThatThePlayerHasChosen) {
    ProfileSettings& profile = GetPlayer().GetSettings().GetProfile();
    profile.SetPictureSpriteId(3);
    OpenMap();
    const auto picture = map->GetAvatar()->Find("Figure/Picture/Avatar")->GetComponent<Engine::Image>();
    EXPECT_EQ(picture->GetSprite(), Engine::Sprite::Find("avatars/3"));
    profile.SetPictureSpriteId(5);
    EXPECT_EQ(picture->GetSprite(), Engine::Sprite::Find("avatars/5"));
}

TEST_F(MapTest, TapAtTheEdgeOfThePlayersPictureOpensTheirLevel) {
    OpenMap();
    const auto frame = map->GetAvatar()->Find("Figure/Picture/Frame")->GetComponent<Engine::Transform>();
    const Engine::Vector3 nearEdge = frame->TransformPoint({80, 0, 0});   // the frame has a radius of 100
    Engine::Input::Tap(Engine::Camera::GetMain()->WorldToScreen(nearEdge));
    PlayFromPopup();
    EXPECT_EQ(Zuzivaz::GameController::GetCurrentAbsLevel(), 1);
}

TEST_F(MapTest, LockedLevelWobblesWhenTapped) {
    OpenMap();
    const auto getOffset = [&] {
        return std::abs(map->GetButton(1)->GetObject().Find("Locked")->GetTransform().GetLocalPosition().x);
    };
    float farthest = 0;
    const auto watch = Engine::World::Get().layoutPhase.Add([&] { farthest = std::max(farthest, getOffset()); });
    TapOn(*map->GetButton(1));
    Step(1);
    Engine::World::Get().layoutPhase.Remove(watch);
    EXPECT_GT(farthest, 3);
    EXPECT_NEAR(getOffset(), 0, 0.1f);
    EXPECT_FALSE(PopupManager::GetInstance().HasOpenPopup());
}

// All tile sets are missing, even the default set.
TEST_F(MapTest, FailedLevelStartReturnsItsBoosters) {
    using enum Zuzivaz::BoostTypes;
    const auto context = std::make_shared<Zuzivaz::LevelContext>();
    context->boosts = {TwoAdditionalBombs, Bunny};
    context->boostsForVideos = {Bunny};
    const auto getStock = [](Zuzivaz::BoostTypes boost) { return GetPlayer().GetConsumables().GetBoostAmount(boost); };
    GetPlayer().GetConsumables().TakeBoostersIntoLevel({{GoodType::BoostBombs, 1}});
    const int bombs = getStock(TwoAdditionalBombs), dogs = getStock(Bunny);
    for (auto& tiles : GetConfiguration().contentContainer->GetValidTileSets()) tiles.tileSetName = "missing";
    CommandLibrary::Commands::RunOn(LevelEntry::LoadTileSetBehindCurtain(std::make_shared<LevelEntry::TileSetRef>(),
                                                            std::make_shared<Zuzivaz::LevelData>(), context),
                                    PopupManager::GetInstance());
    StepUntil([&] { return getStock(TwoAdditionalBombs) == bombs + 1; });
    EXPECT_EQ(getStock(Bunny), dogs);
    EXPECT_TRUE(GetPlayer().GetConsumables().boosterDogAdWatched) << "the next level gets the dog";
    EXPECT_FALSE(errors.empty());   // the failure is logged
    errors.clear();
}

TEST_F(MapTest, LockedLevelDoesntOpenWhenTapped) {
    Reach({0, 3});
    OpenMap();
    TapOn(*map->GetButton(4));
    Step(1);
    EXPECT_FALSE(map->IsLocked());
    EXPECT_TRUE(map->GetObject().IsActive());
}

TEST_F(MapTest, ViewOptionHidesTheControlsOfTheMap) {
    Reach({0, 3});
    OpenMap();
    const auto areControlsIn = [this] {
        return map->GetObject().Find("Controls")->GetComponent<Zuzivaz::InterfaceTransition>()->IsShown();
    };
    const auto tap = [](const char* button) {
        Play::Tap(button);
        Play::For(1);
    };
    tap("Top/Settings");
    tap("Options/View");
    EXPECT_FALSE(areControlsIn());
    tap("Options/View");
    EXPECT_TRUE(areControlsIn());
    BottomUi::GetInstance()->SelectElement(0);
    Play::For(1);
    EXPECT_FALSE(Play::IsShown("Options/View")) << "on another page, players wouldn't see what it does";
    tap("Top/Settings");
    EXPECT_TRUE(Play::IsShown("Options/More"));
    EXPECT_FALSE(Play::IsShown("Options/View"));
}

TEST_F(MapTest, HiddenControlsDontAppearInFrontOfTheNextPage) {
    Engine::Screen::SetSize({2560, 1080});
    Reach({0, 45});
    OpenMap();
    const auto controls = map->GetObject().Find("Controls");
    controls->GetComponent<Zuzivaz::InterfaceTransition>()->HideAll(/*immediately=*/true, /*manual=*/true);
    const Engine::Transform& button = controls->Find("Left/World")->GetTransform();
    BottomUi::GetInstance()->SelectElement(1);   // the map leaves the screen to the right
    for (int frame = 0; frame < 30; ++frame) {
        Step();
        const Engine::Vector2 place = Engine::Camera::GetMain()->WorldToScreen(button.GetPosition());
        const auto inFront = Engine::Input::Raycast(place);
        EXPECT_FALSE(place.x > 0 && inFront && inFront->GetTransform().IsChildOf(button)) << frame;
    }
    Engine::Screen::SetSize(Engine::Canvas::referenceSize);
}

// On phones with a system bar, the menu's bar is higher. It must not cover the button that starts the next level, or the one that
// leads from the world map back to the city.
TEST_F(MapTest, ButtonsCanBeTappedAboveASystemBar) {
    constexpr Engine::Vector2 screen = {1080, 2400}, systemBar = {0, 144};
    Engine::Screen::SetSize(screen);
    Engine::Screen::SetSafeArea({systemBar, screen - systemBar});
    Reach({0, 3});
    OpenMap();
    EXPECT_TRUE(Play::FindTouchPoint(*map->GetQuickStartButton()));
    const Engine::Transform& bar = BottomUi::GetInstance()->GetTransform();
    const Engine::Transform& shop = Engine::World::Get().Find("Menu/MainMenu/Pages/Store/Content")->GetTransform();
    const float upperEdgeOfBar = bar.TransformPoint({0, bar.GetRect().GetMax().y, 0}).y;
    EXPECT_NEAR(shop.TransformPoint({0, shop.GetRect().min.y, 0}).y, upperEdgeOfBar, 0.01) << "the other pages must end there, too";
    WorldMapMenu& world = *WorldMapMenu::GetInstance();
    world.CloseCityMap(Attention::TakeFromOthers());
    StepUntil([] { return WorldMapMenu::IsActive() && !PopupManager::GetInstance().IsInTransition(); });
    Step(1);
    EXPECT_TRUE(Play::FindTouchPoint(*world.GetObject().Find("Controls/Back/Look")->GetComponent<Engine::Button>()));
    Engine::Screen::SetSafeArea({});
    Engine::Screen::SetSize(Engine::Canvas::referenceSize);
}

// After a win, the map hides the large button, and opens the popup of the next level. Events save their progress at the same time.
TEST_F(MapTest, LargeButtonStaysHiddenWhenTheNextLevelIsOffered) {
    Reach({0, 3});
    OpenMap();
    map->GetQuickStartButton()->Hide(/*animate=*/false);
    map->GetComponent<LevelEntry>()->PlayCurrentLevel();
    GetProgress().SetMaxEngagedLevel(4);
    StepUntil([this] {
        EXPECT_FALSE(map->GetQuickStartButton()->IsShown());
        return PopupManager::GetInstance().GetCurrentPopupName() == "PopupPlay" || HasFailure();
    });
}

TEST_F(MapTest, ControlsStayAwayWhileOnePopupReplacesAnother) {
    Reach({0, 3});
    OpenMap();
    auto& popups = PopupManager::GetInstance();
    const auto controls = map->GetObject().Find("Controls")->GetComponent<Zuzivaz::InterfaceTransition>();
    std::string story;
    const auto listener = controls->onTransitionChanged.Add([&](bool areIn) { story += areIn ? "in " : "out "; });
    const auto showNext = [] { Zuzivaz::ShowNotice("This one follows."); };
    Zuzivaz::MessageData first;
    first.onClose = showNext;
    popups.ShowPopup<Zuzivaz::PopupMessage>({}, first);
    Play::For(2);
    popups.ClosePopup();           // calls onClose when the popup has disappeared
    Play::For(2);
    popups.ClosePopup(showNext);
    Play::For(2);
    popups.ClosePopup();
    showNext();
    Play::For(2);
    EXPECT_EQ(popups.GetStackedPopupNames(), "PopupMessage");
    EXPECT_EQ(story, "out ");
    popups.ClosePopup();
    Play::For(1);
    EXPECT_EQ(story, "out in ");

    map->GetComponent<MapHighlights>()->HighlightLevelsWithMissingStars();
    Play::For(2);
    TapOn(*map->GetButton(3));
    Play::For(2);
    EXPECT_EQ(popups.GetStackedPopupNames(), "PopupPlay");
    EXPECT_EQ(story, "out in out ");
    controls->onTransitionChanged.Remove(listener);
}

TEST_F(MapTest, MenuReturnsWhenAPopupLeadsToTheWorldMap) {
    Reach({0, 3});
    OpenMap();
    Zuzivaz::ShowNotice("Off you go!");
    Play::For(2);
    EXPECT_FALSE(map->GetMenuUi()->GetTransition()->IsShown());
    PopupManager::GetInstance().ClosePopup([] { WorldMapMenu::GetInstance()->CloseCityMap(Attention::TakeFromOthers()); });
    Play::For(6);
    EXPECT_TRUE(WorldMapMenu::IsActive());
    EXPECT_TRUE(map->GetMenuUi()->GetTransition()->IsShown());
}

TEST_F(MapTest, ATicketOpensTheGate) {
    Reach({0, 19});
    GetProgress().GetLevel({0, 19}).Won(1000, 1, 20, false);
    OpenMap();
    EXPECT_EQ(GetAvatarPlace(), -1);
    EXPECT_EQ(GetProgress().GetMax(), (WorldLevelIndex{0, 19}));
    EXPECT_TRUE(InterfaceTicketUi::GetInstance()->IsTicketOpenable());

    TapOn(*InterfaceTicketUi::GetInstance()->GetButton());
    EXPECT_EQ(GetProgress().GetMax(), (WorldLevelIndex{0, 20}));   // the progress is saved before the animation
    WaitForMap();
    EXPECT_TRUE(map->GetGates()[0]->IsClaimed());
    EXPECT_EQ(GetAvatarPlace(), 20);
    EXPECT_EQ(InterfaceTicketUi::GetInstance()->GetCurrentTicketIndex(), 1);
    TapLevel(20);
    EXPECT_EQ(Zuzivaz::GameController::GetCurrentAbsLevel(), 21);
}

TEST_F(MapTest, TicketShowsSouvenirsAfterTheMapIsReloaded) {
    Reach({0, 3});
    OpenMap();
    for (int maps = 0; maps < 2; ++maps) {
        TapOn(*InterfaceTicketUi::GetInstance()->GetButton());
        Step(1);
        EXPECT_TRUE(Play::IsShown("Darkness"));
        map->SetWorldData(map->GetWorldData());
        StepUntil([this] { return map->IsLevelMapReady(); });
        Play::Tap("Highlight/Frame/Close");
        Step(1);
    }
}

TEST_F(MapTest, MissingSouvenirsCostThePriceOnTheButton) {
    Reach({0, 3});
    LoseSouvenir(0);
    OpenMap();
    TapOn(*InterfaceTicketUi::GetInstance()->GetButton());
    Step(1);
    const auto souvenirs = Engine::World::Get().FindComponent<CollectionContainer>();
    const int price = souvenirs->GetPriceForMissingSouvenirs();
    ASSERT_GT(price, 0);
    UserConsumables& goods = GetPlayer().GetConsumables();
    goods.SetGold(3 * price);
    GetConfiguration().pricePerSouvenir *= 2;
    for (const int left : {3 * price, price}) {   // the first tap only shows the new price
        TapOn(souvenirs->GetObject().Find("Buy")->GetTransform());
        EXPECT_EQ(goods.GetGold(), left);
        Step(0.5);
    }
    EXPECT_EQ(souvenirs->GetMissingSouvenirsCount(), 0);
}

// The second gate needs five copies of each souvenir, and the first only four. So the price is the same here.
TEST_F(MapTest, SouvenirsAreSoldForTheRightGate) {
    Reach({0, 3});
    OpenMap();
    GetPlayer().GetConsumables().SetGold(1000);
    for (const auto& [level, souvenir, copies] : {std::tuple(3, 0, 0), std::tuple(23, 5, 1)}) {
        Reach({0, level});
        LoseSouvenir(souvenir);
        GetProgress().GetWorld(0).GetCollection().GetCollectables()[souvenir].SetAmount(copies);
        TapOn(*InterfaceTicketUi::GetInstance()->GetButton());
        Step(1);
        const auto souvenirs = Engine::World::Get().FindComponent<CollectionContainer>();
        EXPECT_EQ(souvenirs->GetMissingSouvenirsCount(), 4);
        TapOn(souvenirs->GetObject().Find("Buy")->GetTransform());
        EXPECT_EQ(souvenirs->GetMissingSouvenirsCount(), 0);
        Step(4);
    }
}

TEST_F(MapTest, SouvenirPanelShowsThePlayersGold) {
    Reach({0, 3});
    LoseSouvenir(0);
    GetPlayer().GetConsumables().SetGold(1);
    OpenMap();
    const auto getShownGold = [] {
        TapOn(*InterfaceTicketUi::GetInstance()->GetButton());
        Step(1.5);
        const auto amount = Play::Find("Highlight/Gold/Bar/Amount");
        return amount ? amount->GetComponent<Engine::Text>()->GetText() : std::string();
    };
    EXPECT_EQ(getShownGold(), "1");
    Play::Tap("Highlight/Frame/Close");
    Step(1);
    EXPECT_FALSE(Play::IsShown("Highlight/Gold"));
    ASSERT_EQ(getShownGold(), "1");
    TapOn(Engine::World::Get().FindComponent<CollectionContainer>()->GetObject().Find("Buy")->GetTransform());
    EXPECT_TRUE(Play::Find("Highlight/Gold")->GetComponent<InterfaceCurrency>()->IsAnimating());
    EXPECT_FALSE(PopupManager::GetInstance().HasOpenPopup());
    StepUntil([] { return PopupManager::GetInstance().HasOpenPopup(); });   // the shop
    Step(1);
    PopupManager::GetInstance().ClosePopup();
    Step(1);
    Play::Tap("Highlight/Gold/Bar");   // also opens the shop in front of the panel, and not on its own page
    StepUntil([] { return PopupManager::GetInstance().HasOpenPopup(); });
}

// Any new configuration may postpone a city. The game then reopens the map a moment later.
TEST_F(MapTest, PostponedCityNeitherSellsSouvenirsNorGivesLandmarks) {
    constexpr int levels = 10;
    Reach({0, levels});
    for (int i = 0; i < levels; ++i) GetProgress().GetLevel({0, i}).Won(1000, 3, i + 1, false);
    OpenMap();
    TapOn(*InterfaceTicketUi::GetInstance()->GetButton());
    Step(1);
    GetPlayer().GetConsumables().SetGold(10'000);
    ContentContainer& content = *GetConfiguration().contentContainer;
    content.cities.at(0).releaseTimestamp = Engine::Clock::GetUnixMilliseconds() + 60'000;
    content.ClearCachedRunningCities();
    TapOn(Engine::World::Get().FindComponent<CollectionContainer>()->GetObject().Find("Buy")->GetTransform());
    Play::Tap("Highlight/Frame/Close");
    Step(1.5);
    TapOn(*InterfaceLandmarkUi::GetInstance()->GetButton());
    Step(1);
    EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), 10'000);
    EXPECT_FALSE(map->GetLandmark(0)->IsClaimed());
}

TEST_F(MapTest, StarsUnlockALandmark) {
    constexpr int levels = 10;
    Reach({0, levels});
    for (int i = 0; i < levels; ++i) GetProgress().GetLevel({0, i}).Won(1000, 3, i + 1, false);
    OpenMap();
    ASSERT_TRUE(InterfaceLandmarkUi::GetInstance()->IsClaimable());
    const auto name = InterfaceLandmarkUi::GetInstance()->GetObject().Find("Look/Name")->GetComponent<Engine::Text>();
    EXPECT_EQ(name->GetText(), "Belém Tower");
    const auto getGoods = [] { return GetPlayer().GetConsumables().GetGold(); };
    const int before = getGoods();
    const float place = map->GetComponent<MapScroll>()->GetCurrentOffset();
    TapOn(*InterfaceLandmarkUi::GetInstance()->GetButton());
    TapOn(*InterfaceLandmarkUi::GetInstance()->GetButton());
    Engine::Input::PressBack();
    StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "GiftEffect"; });
    EXPECT_EQ(PopupManager::GetInstance().GetStackedPopupNames(), "GiftEffect");
    EXPECT_TRUE(map->GetLandmark(0)->IsClaimed());
    const int after = getGoods();
    EXPECT_GT(after, before);
    Step(6);   // waits until the popup can be closed
    TapPopup("CloseButton");
    StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "StampEffect"; });
    EXPECT_EQ(GetShownGold(), after) << "the gold must be counted before this popup covers its counter";
    StepUntil([&] { return map->GetComponent<MapScroll>()->GetCurrentOffset() > place + 300; });   // the landmark is far below
    WaitForMap();
    EXPECT_EQ(getGoods(), after);
    EXPECT_EQ(map->GetCurrentLandmarkIndex(), 1);
    EXPECT_EQ(name->GetText(), "Augusta Arch");
    EXPECT_FALSE(map->GetLandmark(0)->GetObject().Find("Asleep")->IsActive());
}

TEST_F(MapTest, ReplayedLevelIsInViewAfterwards) {
    constexpr int old = 5;
    Reach({0, 40});
    OpenMap();
    TapLevel(old);
    PlayToEnd();
    if (GetModel().GetGameState() == Zuzivaz::GameState::Lost) TryAgain(), PlayToWin();
    LeaveWonLevel();
    WaitForMap();
    EXPECT_TRUE(Play::FindTouchPoint(*map->GetButton(old)));
}

// The lesson interrupts the return from the previous level, which continues afterwards.
TEST_F(MapTest, TicketTappedDuringItsLessonOpensTheGate) {
    Reach({0, 19});
    GetProgress().GetLevel({0, 19}).Won(1000, 3, 20, false);
    GetPlayer().GetSettings().SetPushPermissionLevelReached(true);
    OpenMap();
    FTUEManager& tutorials = *FTUEManager::GetInstance();
    tutorials.areTutorialsEnabled = true;
    const Engine::Image& ticket = *InterfaceTicketUi::GetInstance()->GetTicket();
    const auto getLook = [&] { return std::pair(ticket.GetTransform().GetLocalPosition(), ticket.GetTransform().GetLocalScale()); };
    const auto before = getLook();
    const Engine::SpriteRef first = ticket.GetSprite();
    map->GetComponent<LevelEntry>()->levelIndex = 19;
    map->GetComponent<LevelReturn>()->ApplyProgress({.closedGateReached = true}, LeaveLevelType::Win);
    StepUntil([&] { return tutorials.IsRunningFTUE<OpenGateFTUE>(); });
    Step(2);
    TapOn(*InterfaceTicketUi::GetInstance()->GetButton());
    StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "TicketEffect"; });
    EXPECT_EQ(ticket.GetSprite(), first);
    EXPECT_EQ(GetAvatarPlace(), -1) << "the gate is still closed";
    tutorials.areTutorialsEnabled = false;
    WaitForMap();
    EXPECT_EQ(getLook(), before);
    EXPECT_NE(ticket.GetSprite(), first);
    EXPECT_EQ(GetAvatarPlace(), 20);
}

TEST_F(MapTest, CountOfNewSouvenirsIsShownLongEnoughToRead) {
    Reach({0, 3});
    OpenMap();
    InterfaceTicketUi& ticket = *InterfaceTicketUi::GetInstance();
    for (int i = 0; i < 4; ++i, Step(0.1)) ticket.AddSouvenir(ticket.Hold(1));
    ticket.AnimateRewardTally(4);
    const auto isReadable = [&] { return ticket.GetObject().Find("Tally")->GetComponent<Engine::Text>()->GetAlpha() > 0.5f; };
    StepUntil(isReadable);
    const double begin = Engine::Clock::GetTime();
    StepUntil([&] { return !isReadable(); });
    EXPECT_GT(Engine::Clock::GetTime() - begin, 0.6);
}

TEST_F(MapTest, FirstLevelsLeadThroughTheFirstGate) {
    constexpr int levels = 20;
    OpenMap();
    for (int level = 0; level < levels && !HasFatalFailure(); ++level) {
        SCOPED_TRACE(level);
        TapLevel(level);
        WinLevel();
        const bool isAtGate = level == levels - 1;
        EXPECT_EQ(GetProgress().GetMax(), (WorldLevelIndex{0, isAtGate ? level : level + 1}));
        EXPECT_EQ(GetAvatarPlace(), isAtGate ? -1 : level + 1);
        const auto isShown = [](const auto& star) { return star->IsActive(); };
        EXPECT_EQ(std::ranges::count_if(map->GetButton(level)->GetStarImages(), isShown),
                  GetProgress().GetLevel({0, level}).GetStarCount());
    }
    ASSERT_TRUE(InterfaceTicketUi::GetInstance()->IsTicketOpenable());
    TapOn(*InterfaceTicketUi::GetInstance()->GetButton());
    WaitForMap();
    EXPECT_EQ(GetProgress().GetMax(), (WorldLevelIndex{0, levels}));
    EXPECT_EQ(GetAvatarPlace(), levels);
}

TEST_F(MapTest, TheLastGateLeadsToTheNextCity) {
    Reach({0, 59});
    GetProgress().GetLevel({0, 59}).Won(1000, 1, 60, false);
    GetProgress().GetWorld(0).GetCollection().SetNextWorldClaimed(false);
    OpenMap();
    EXPECT_EQ(GetAvatarPlace(), -3);
    TapOn(*InterfaceTicketUi::GetInstance()->GetButton());
    EXPECT_EQ(GetProgress().GetMax(), (WorldLevelIndex{1, 0}));
    Step(0.1);
    EXPECT_TRUE(InterfaceTicketUi::GetInstance()->GetTicket()->GetObject().IsActive()) << "the ticket hasn't flown to the gate yet";
    Step(1);
    EXPECT_FALSE(InterfaceTicketUi::GetInstance()->GetObject().Find("Look/Rays")->IsActiveSelf()) << "the ticket has left";
    Step(12);
    EXPECT_EQ(PopupManager::GetInstance().GetCurrentPopupName(), "TicketEffect") << "the ticket flies on without the player";
    TapPopup("CloseButton");
    const auto world = WorldMapMenu::GetInstance();
    StepUntil([&] {
        return world->GetObject().IsActive() && world->GetCitySign(1) && !PopupManager::GetInstance().HasOpenPopup();
    });
    StepUntil([&] { return world->GetCitySign(1)->GetCityButton()->IsInteractable(); });
    Step(4);   // the view moves to the new city
    TapOn(*world->GetCitySign(1)->GetCityButton());
    StepUntil([this] { return map->GetCityId() == 1; });
    WaitForMap();
    EXPECT_EQ(GetAvatarPlace(), 0);
    TapLevel(0);
    EXPECT_EQ(Zuzivaz::GameController::GetCurrentAbsLevel(), 61);
}

TEST_F(MapTest, WorldMapLeadsBackToTheCity) {
    Reach({0, 5});
    OpenMap();
    TapOn(*map->GetObject().Find("Controls/Left/World/Look")->GetComponent<Engine::Transform>());
    StepUntil([] { return WorldMapMenu::IsActive(); });
    Step(3);
    TapOn(*WorldMapMenu::GetInstance()->GetObject().Find("Controls/Back/Look")->GetComponent<Engine::Transform>());
    StepUntil([] { return !WorldMapMenu::IsActive(); });
    WaitForMap();
    EXPECT_EQ(map->GetCityId(), 0);
}

static TournamentHandler& BeginBlueStars(int number = 3) {
    constexpr std::int64_t hour = 3'600'000;
    TournamentData tournament;
    tournament.tournamentInfo = {.type = TournamentTypes::UserBlueStar, .tournament = number};
    tournament.startTimestamp = Engine::Clock::GetUnixMilliseconds() - hour;
    tournament.endTimestamp = tournament.startTimestamp + 2 * hour;
    TournamentHandler& handler = DataFramework::Get<LeaderboardBehaviour>()->GetTournament(TournamentTypes::UserBlueStar);
    handler.UpdateTournamentData(&tournament);
    handler.UpdateStateWithForceRefresh();
    return handler;
}

TEST_F(MapTest, ATournamentThatBeginsMarksItsLevels) {
    Reach({0, 50});
    OpenMap();
    const auto mark = map->GetButton(45)->GetObject().Find("Open/BlueStars");
    EXPECT_FALSE(mark->IsActive());
    BeginBlueStars();
    EXPECT_TRUE(mark->IsActive());
}

TEST_F(MapTest, BlueStarsDisappearWithTheirTournament) {
    Reach({0, 50});
    OpenMap();
    TournamentHandler& tournament = BeginBlueStars();
    GetProgress().GetLevel({0, 45}).Won(9000, 3, 46, false);
    Step(1);
    const auto stars = map->GetButton(45)->GetBlueStarImages();
    const auto countShown = [&] { return std::ranges::count_if(stars, [](const auto& star) { return star->IsActive(); }); };
    EXPECT_EQ(countShown(), 3);
    stars[2]->SetActive(false);   // as if this star was still flying to the level
    tournament.UpdateStateWithForceRefresh();
    EXPECT_EQ(countShown(), 2);
    BeginBlueStars(4);
    EXPECT_EQ(countShown(), 0);
}

TEST_F(MapTest, EndlessLevelsFollowTheLastCity) {
    Reach({WorldLevelIndex::endOfContentWorld, 0});
    OpenMap();
    ASSERT_TRUE(map->IsLanternFestival());
    EXPECT_TRUE(map->GetLevelButtons().empty());
    TapOn(*map->GetObject().Find("EndOfContent/Play")->GetComponent<Engine::Transform>());
    PlayFromPopup();
    EXPECT_EQ(controller->GetCurrentLevel()->worldLevelIndex, (WorldLevelIndex{WorldLevelIndex::endOfContentWorld, 0}));

    BeginBlueStars();
    Zuzivaz::Challenge& task = *DataFramework::Get<Zuzivaz::Challenges>()->dailyChallenges.front();
    task.Init(Zuzivaz::ChallengeType::BlueStars, 9);
    for (PlayToEnd(); GetModel().GetGameState() == Zuzivaz::GameState::Lost && !HasFailure(); PlayToEnd()) TryAgain();
    EXPECT_GT(task.GetCollected(), 0);
}

TEST_F(MapTest, ProgressOfAnotherPhoneAppearsAtOnce) {
    Reach({0, 10});
    OpenMap();
    const auto isShown = [&](std::string_view button) { return map->GetObject().Find("Controls/Left")->Find(button)->IsActive(); };
    for (const char* button : {"Pass", "Task1/Look"}) EXPECT_FALSE(isShown(button)) << button;

    Reach({0, 40});
    const auto pass = DataFramework::Get<EventManager>()->GetEvent<BattlePass>([](auto&) { return true; });
    GetProgress().GetEvent<BattlePassSetting>().Assign(*pass);
    GetProgress().GetEvent<BattlePassSetting>().Activate(*pass, Placements::None, "");
    const MicroEvent& task = GetConfiguration().microEvents.front();
    MicroEventSetting& taskProgress = GetPlayer().GetSettings().GetMicroEvents()[task];
    taskProgress.MakeAvailable();
    taskProgress.Activate(task, Placements::None, "");
    GetPlayer().GetCloudSync().serverProgressApplied();
    Step(1);
    for (const char* button : {"Pass", "Task1/Look"}) EXPECT_TRUE(isShown(button)) << button;
    EXPECT_TRUE(Play::FindTouchPoint(*map->GetButton(40))) << "the next level must be in view";
}

// Only some levels have teddies or golden tiles, and players can't choose which endless level they play. So the daily tasks must
// not ask for these tiles.
TEST_F(MapTest, TasksCanBeCompletedInTheEndlessLevels) {
    Reach({WorldLevelIndex::endOfContentWorld, 0});
    OpenMap();
    const auto tasks = DataFramework::Get<Zuzivaz::Challenges>();
    for (int day = 0; day < 20; ++day) {
        tasks->UpdateDailyChallenges(true);
        for (const auto& task : tasks->dailyChallenges) {
            EXPECT_NE(task->GetType(), Zuzivaz::ChallengeType::None);
            EXPECT_NE(task->GetType(), Zuzivaz::ChallengeType::Teddies);
            EXPECT_NE(task->GetType(), Zuzivaz::ChallengeType::GoldTiles);
        }
    }
    BeginBlueStars();
    Zuzivaz::ChallengeItem::challengeRequested(Zuzivaz::ChallengeType::BlueStars);
    StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupPlay"; });
}

// The parameter tells whether the weekly tournament in the endless levels is over.
class NewCityTest : public MapTest, public testing::WithParamInterface<bool> {};
INSTANTIATE_TEST_SUITE_P(After, NewCityTest, testing::Bool());

TEST_P(NewCityTest, PlayButtonOfTheEndlessLevelsLeadsToANewCity) {
    ContentContainer& content = *GetConfiguration().contentContainer;
    const int newCity = GetConfiguration().GetLastCity(true)->cityId;
    content.cities.at(newCity).releaseTimestamp = Engine::Clock::GetUnixMilliseconds() + 60'000;
    content.ClearCachedRunningCities();
    Reach({WorldLevelIndex::endOfContentWorld, 0});
    OpenMap();
    ASSERT_TRUE(map->IsLanternFestival());

    Engine::Clock::Advance(60);
    const bool isWeekOver = GetParam();
    if (isWeekOver) GetProgress().GetEOCWorld().GetEnteredTournamentId().SetValue(7);
    TapOn(*map->GetObject().Find("EndOfContent/Play")->GetComponent<Engine::Transform>());
    if (isWeekOver) {
        StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupMessage"; });
        Step(1);
        TapPopup("Panel/OkCloseButton");
    }
    const auto world = WorldMapMenu::GetInstance();
    const auto getSign = [&] { return world->GetCitySign(newCity); };
    StepUntil([&] { return world->GetObject().IsActive() && getSign() && getSign()->GetCityButton()->IsInteractable(); });
    Step(4);   // the view moves to the new city
    TapOn(*getSign()->GetCityButton());
    StepUntil([&] { return map->GetCityId() == newCity; });
    WaitForMap();
    TapLevel(0);
    EXPECT_EQ(controller->GetCurrentLevel()->worldLevelIndex, (WorldLevelIndex{newCity, 0}));
}

TEST_F(MapTest, CompletedLevelAsksBeforeItOpensUnlessATaskNeedsIt) {
    constexpr WorldLevelIndex level = {0, 25};
    Reach({0, 30});
    const auto& city = *GetProgress().GetWorld(0).GetCity();
    for (const int souvenir : city.GetAcquirableCollectablesForLevel(level.levelIndex)) {
        GetProgress().GetWorld(0).GetCollection().ClaimCollectable(souvenir, city);
    }
    GetProgress().GetLevel(level).Won(1000, 3, 26, false);
    OpenMap();
    map->GetComponent<MapScroll>()->FocusViewInstantly(level.levelIndex);
    const auto open = [&](Zuzivaz::ChallengeType task) {
        for (const auto& each : DataFramework::Get<Zuzivaz::Challenges>()->dailyChallenges) each->Init(task, 10);
        TapOn(*map->GetButton(level.levelIndex));
        StepUntil([] { return !PopupManager::GetInstance().GetCurrentPopupName().empty(); });
        return PopupManager::GetInstance().GetCurrentPopupName();
    };
    EXPECT_EQ(open(Zuzivaz::ChallengeType::Stars), "PopupYesNo");
    PopupManager::GetInstance().ClosePopup();
    StepUntil([] { return !PopupManager::GetInstance().HasOpenPopup(); });
    EXPECT_EQ(open(Zuzivaz::ChallengeType::Matches), "PopupPlay");
}

TEST_F(MapTest, TaskMarksTheUnlockedLevelsThatHelp) {
    constexpr int reached = 40;
    Reach({0, reached});
    OpenMap();
    Zuzivaz::ChallengeItem::challengeRequested(Zuzivaz::ChallengeType::Teddies);
    Step(2);
    int marked = 0;
    for (const auto& button : map->GetLevelButtons()) {
        if (!button->IsHighlighted()) continue;
        EXPECT_LE(button->GetData()->worldLevelIndex.levelIndex, reached);
        EXPECT_GT(button->GetData()->GetGoalDefinition().teddyTilesToClear, 0);
        ++marked;
    }
    EXPECT_GT(marked, 0);
}

// The player taps the last level before the gate, and is asked whether to look for souvenirs. "Yes" marks levels with missing
// souvenirs, "No" opens the level, and the back button closes the question.
TEST_F(MapTest, WonLevelBeforeAClosedGateOffersToMarkSouvenirs) {
    constexpr int level = 19;
    Reach({0, level});
    GetProgress().GetLevel({0, level}).Won(1000, 3, level + 1, false);
    const auto& city = *GetProgress().GetWorld(0).GetCity();
    const auto& ownSouvenirs = city.GetAcquirableCollectablesForLevel(level);
    const auto& souvenirs = city.GetCollectableIndicesForGate(0);
    const auto missing = std::ranges::find_if(souvenirs, [&](int each) { return !std::ranges::count(ownSouvenirs, each); });
    ASSERT_NE(missing, souvenirs.end());
    LoseSouvenir(*missing);
    OpenMap();
    const auto& popups = PopupManager::GetInstance();
    const auto ask = [&] {
        map->GetComponent<MapScroll>()->FocusViewInstantly(level);
        Step();
        TapOn(*map->GetButton(level));
        StepUntil([&] { return popups.GetCurrentPopupName() == "PopupYesNo" && !popups.IsAnimating(); });
        Step(0.5);
    };
    ask();
    Engine::Input::PressBack();
    Step(2);
    EXPECT_EQ(popups.GetStackedPopupNames(), "");
    ask();
    TapPopup("Panel/Yes");
    Step(2);
    EXPECT_TRUE(map->GetComponent<MapHighlights>()->IsHighlighting());
    EXPECT_FALSE(map->GetButton(level)->IsHighlighted()) << "this level has no missing souvenir";
    map->GetComponent<MapHighlights>()->Close();
    Step(2);
    ask();
    TapPopup("Panel/No");
    StepUntil([&] { return popups.GetCurrentPopupName() == "PopupPlay"; });
}

TEST_F(MapTest, TaskThatAnyLevelAdvancesOpensTheNextLevel) {
    Reach({0, 30});
    OpenMap();
    Zuzivaz::ChallengeItem::challengeRequested(Zuzivaz::ChallengeType::UseGold);
    StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupPlay"; });
}

TEST_F(MapTest, TaskMarksLevelsThatCountInAnEarlierCity) {
    Reach({1, 5});
    OpenMap();
    TapOn(*map->GetObject().Find("Controls/Left/World/Look")->GetComponent<Engine::Transform>());
    StepUntil([] { return WorldMapMenu::IsActive(); });
    Step(3);
    WorldMapMenu::GetInstance()->OpenCityMap(0);
    StepUntil([&] { return map->GetCityId() == 0; });
    WaitForMap();
    Zuzivaz::ChallengeItem::challengeRequested(Zuzivaz::ChallengeType::UseGold);
    const int first = Zuzivaz::Challenges::GetMinLevel().levelIndex;
    EXPECT_TRUE(map->GetButton(first)->IsHighlighted());
    EXPECT_FALSE(map->GetButton(first - 1)->IsHighlighted());
}

TEST_F(MapTest, ALandmarkThatBecomesCheaperCanBeClaimed) {
    Reach({0, 1});
    GetProgress().GetLevel({0, 0}).Won(1000, 3, 1, false);
    OpenMap();
    EXPECT_FALSE(InterfaceLandmarkUi::GetInstance()->IsClaimable());
    GetConfiguration().contentContainer->cities.front().landmarks.front().starsNeeded = 2;
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded();
    EXPECT_TRUE(InterfaceLandmarkUi::GetInstance()->IsClaimable());
    EXPECT_TRUE(map->GetLandmark(0)->IsClaimable());
}

TEST_F(MapTest, LevelStartsAsSoonAsThereIsAHeartAgain) {
    UserConsumables& consumables = GetPlayer().GetConsumables();
    Reach({0, 3});
    OpenMap();
    consumables.SetLastHeartAt(Engine::Clock::GetUtc());
    consumables.SetHearts(0);
    TapOn(*map->GetButton(3));
    StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopUpNewHearts"; });
    Engine::Clock::Advance(consumables.GetHeartRespawnSeconds());
    PlayFromPopup();
    EXPECT_EQ(GetPlayer().GetNonPersistent().GetSelectedLevelIndex(), 3);
}

TEST_F(MapTest, GoldRefillsHeartsBeforeALevel) {
    UserConsumables& consumables = GetPlayer().GetConsumables();
    Reach({0, 3});
    OpenMap();
    consumables.SetLastHeartAt(Engine::Clock::GetUtc());
    consumables.SetHearts(0);
    consumables.SetGold(1000);
    TapOn(*map->GetButton(3));
    StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopUpNewHearts"; });
    Step(1);
    TapPopup("Panel/Refill");
    PlayFromPopup();
    EXPECT_EQ(consumables.GetHearts(), consumables.GetMaxHearts());
    EXPECT_LT(consumables.GetGold(), 1000);
}

// The experiment begins while the player is in the city. The map keeps its old levels until it is reloaded.
TEST_F(MapTest, CityCanBePlayedAfterAnExperimentShortensIt) {
    Reach({0, 3});
    OpenMap();
    auto& segments = GetConfiguration().core->segmentations;
    std::ranges::find(segments, "testers", &SegmentationData::id)->versions.reset();
    GetConfiguration().contentContainer->ClearCachedRunningCities();
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded();
    StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupExperimentReload"; });
    ASSERT_EQ(GetConfiguration().GetSelectedCityName(), "Lisbon_Short");
    Engine::World::Get().ReportLowMemory();
    Step(1);
    errors.clear();   // ignores errors about the shorter city
    EXPECT_EQ(map->GetLevelButtons().size(), 60u);
    TapPopup("Panel/Ok");
    StepUntil([this] { return !map->IsActivated(); });
    WaitForMap();
    EXPECT_EQ(map->GetLevelButtons().size(), 20u);
    TapLevel(3);
    WinLevel();
    EXPECT_EQ(map->GetLevelButtons().size(), map->GetWorldData()->levels.size());
}

TEST_F(MapTest, ProgressBeyondAShortenedCityContinuesInTheNextCity) {
    Reach({0, 34});
    GetProgress().SetMaxEngagedLevel(35);
    OpenMap();
    DataFramework::Get<GameConfigBehaviour>()->GetExperimentConfiguration().UpdateContent(
        R"({"experiments": [{"experimentName": "074_Onboarding_Phase_2", "experimentGroup": "Short"}]})");
    GetConfiguration().contentContainer->ClearCachedRunningCities();
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded();
    EXPECT_EQ(GetConfiguration().GetCity(0)->levelCount, 20);
    EXPECT_EQ(GetProgress().GetMax(), (WorldLevelIndex{1, 14}));
    errors.clear();   // ignores errors about the shorter city
    StepUntil([] { return WorldMapMenu::IsActive() && !PopupManager::GetInstance().IsInTransition(); });
    Step(1);
    TapOn(*WorldMapMenu::GetInstance()->GetCitySign(1)->GetCityButton());
    WaitForMap();
    EXPECT_EQ(map->GetCityName(), "Venice");
    TapLevel(14);
    WinLevel();
    EXPECT_EQ(GetProgress().GetMax(), (WorldLevelIndex{1, 15}));
}

// The player looks for missing stars while events open, and leaves the game for a moment.
TEST_F(MapTest, MarkedLevelsCanBeTappedWhileEventsOpen) {
    Reach({0, 5});
    OpenMap();
    map->GetComponent<LevelEntry>()->levelIndex = 4;
    map->GetComponent<LevelReturn>()->ApplyProgress({}, LeaveLevelType::Lose);
    Zuzivaz::PopupGetMoreStars::queriedStars();
    StepUntil([this] { return map->GetComponent<MapHighlights>()->IsHighlighting(); });
    Step(2);
    EXPECT_FALSE(map->IsLocked());
    Engine::World::Get().SetFocus(false);
    Engine::World::Get().SetFocus(true);
    Step(2);
    EXPECT_FALSE(map->IsLocked());
    TapOn(*map->GetButton(4));
    StepUntil([] { return Popup::PopupManager::GetInstance().GetCurrentPopupName() == "PopupPlay"; }, 2);
}

// Messages can arrive at any time, for example when a tournament begins or a late payment is confirmed.
TEST_F(MapTest, MessageWaitsUntilTheLevelIsOver) {
    Reach({0, 5});
    OpenMap();
    TapLevel(5);
    auto& popups = Popup::PopupManager::GetInstance();
    popups.EnqueueUiBlockingCommands(popups.ShowWhenFree<Zuzivaz::PopupMessage>(Zuzivaz::MessageData()));
    Step(5);
    EXPECT_FALSE(popups.HasOpenPopup());
    PlayToWin();
    LeaveWonLevel();
    StepUntil([&] { return !popups.GetCurrentPopupName().empty(); });
    EXPECT_EQ(popups.GetStackedPopupNames(), "PopupMessage") << "the message comes before the next level";
}

}  // namespace Corvex

#include "game/maps/MainScreenRewardView.h"

#include "engine/graphics/Screen.h"
#include "engine/input/Input.h"
#include "engine/platform/Platform.h"
#include "engine/scene/World.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/board/content/LevelContext.h"
#include "game/board/content/LevelData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/device/NetworkReachabilityChecker.h"
#include "game/events/EventManager.h"
#include "game/events/boosters/SuperBoosterButton.h"
#include "game/events/streak/StreakEventContainer.h"
#include "game/maps/MapTest.h"
#include "game/maps/MapVisits.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GoodsFlight.h"
#include "game/start/TitleTransition.h"
#include "game/state/events/LateGifts.h"
#include "game/state/events/MiniTournamentSetting.h"
#include "game/state/events/StreakEventSetting.h"
#include "game/state/events/SuperBoosterSetting.h"
#include "game/state/trees/UserConsumables.h"
#include "game/tournaments/eoc/EOCMenuContainer.h"

namespace Corvex {

// After a won level, the counters on the map must show what the player has.
class MapRewardTest : public MapTest {
protected:
    static std::string Read(const Engine::Component& at, std::string_view path) {
        return at.GetObject().Find(path)->GetComponentInChildren<Engine::Text>(true)->GetText();
    }
    void ExpectCountersAgree() {
        StepUntil([this] { return GetShownGold() == GetPlayer().GetConsumables().GetGold(); });
        EXPECT_EQ(map->GetComponentInChildren<MainScreenRewardView>(true)->GetGoldAmountWon(), 0);
        EXPECT_TRUE(map->GetComponentsInChildren<MainScreenRewardItem>(true).empty());
    }
    static void Begin(EventSetting& setting) {
        const auto manager = DataFramework::Get<EventManager>();
        const auto event = manager->GetEvent<CorvexEvent>([&](auto& each) { return each.type == setting.GetEventType(); });
        manager->ActivateEvent(setting, *event, Placements::DebugMenu, "", true);
    }
    void WinFirstLevel() {
        OpenMap();
        TapLevel(0);
        PlayToWin();
        LeaveWonLevel();
    }
};

TEST_F(MapRewardTest, WonGoodsFlyToTheirCounters) {
    WinFirstLevel();
    StepUntil([this] { return map && !map->GetComponentsInChildren<MainScreenRewardItem>().empty(); });
    WaitForMap();
    ExpectCountersAgree();
}

// The phone can end the game while the player looks at the closed gift boxes of a won level.
TEST_F(MapRewardTest, ClosedGiftOfAWonLevelIsGrantedOnceAfterARestart) {
    const auto restart = [this] {
        GetPlayer().SaveNow();
        Engine::World::Reset();
        DataFramework::GetInstance()->Init();
        StepUntil([] { return GetPlayer().IsInitialized(); });
    };
    OpenMap();
    TapLevel(0);
    PlayToWin();
    restart();
    EXPECT_EQ(GetProgress().GetCollectablesCount(), 0);
    Engine::World::Get().LoadScene("MenuScene");
    StepUntil([] { return static_cast<bool>(Engine::World::Get().FindComponent<TitleTransition>()); });
    Engine::World::Get().FindComponent<TitleTransition>()->PlayTitleTransition(0);
    StepUntil([] { return Popup::PopupManager::GetInstance().GetCurrentPopupName() == "GiftEffect"; });
    EXPECT_GT(GetProgress().GetCollectablesCount(), 0) << "the gift contains souvenirs";
    restart();
    OpenMap();   // fails if another gift opens
}

// The gift popup of the first levels sells nothing, so it has no gold bar.
TEST_F(MapRewardTest, GoldIsNotCountedBeforeItArrives) {
    Reach({0, 5});
    OpenMap();
    GetPlayer().GetConsumables().SetGold(500);
    TapLevel(5);
    PlayToWin();
    OpenGift(0);
    Step(4);
    TapPopup("Gifts/NextCloseButton");
    std::vector<int> shown;
    StepUntil([&] {
        if (!map || !map->GetMenuSceneRoot()->IsActive()) return false;
        shown.push_back(GetShownGold());
        return !map->GetComponentsInChildren<MainScreenRewardItem>().empty();
    });
    constexpr int visibleFrames = 30;
    ASSERT_GT(shown.size(), visibleFrames);
    EXPECT_EQ(std::set(shown.end() - visibleFrames, shown.end()).size(), 1u);
    EXPECT_NE(shown.back(), GetPlayer().GetConsumables().GetGold());
    WaitForMap();
    ExpectCountersAgree();
}

// Otherwise, the map would ignore their taps for some seconds.
TEST_F(MapRewardTest, PlayersCanGoOnWhileTheGoldOfALateGiftIsCounted) {
    Reach({0, 12});
    TakeDailyGift();
    OpenMap();
    Bundle gift = *GetConfiguration().GetBundleById("welcomeBack");
    GetPlayer().GetConsumables().GrantUnseen({}, gift);
    GetProgress().GetLateGifts().ShowLater(gift, GiftType::SimpleBox);
    map->GetComponent<MapVisits>()->TryShowEvents(/*force=*/true);
    StepUntil([] { return Popup::PopupManager::GetInstance().GetCurrentPopupName() == "GiftEffect"; });
    Step(6);
    TapPopup("CloseButton");
    StepUntil([this] { return !map->IsLocked(); });
    EXPECT_TRUE(GoodsFlight::IsWatched());
}

// The gold bar of the gift popup includes the won gold at once, because the player can spend it there. The bar of the map only
// includes it when the coins arrive.
TEST_F(MapRewardTest, MapCountsWonGoldWhenItArrivesEvenIfBoxesWereBought) {
    Reach({0, 11});
    OpenMap();
    UserConsumables& consumables = GetPlayer().GetConsumables();
    consumables.SetGold(500);
    StepUntil([this] { return GetShownGold() == 500; });
    std::vector<int> shown = {500};
    const auto watchUntil = [&](const std::function<bool()>& isOver) {
        StepUntil([&] {
            const auto popup = Popup::PopupManager::GetInstance().GetCurrentPopup();
            const auto besideGifts = popup ? popup->GetComponentInChildren<InterfaceCurrency>() : nullptr;
            if (besideGifts || map->GetMenuSceneRoot()->IsActive()) {
                const int gold = besideGifts ? std::stoi(Read(*besideGifts, "Bar/Amount")) : GetShownGold();
                if (gold != shown.back()) shown.push_back(gold);
            }
            return isOver();
        });
    };
    for (const int bought : {0, 1, 2}) {
        SCOPED_TRACE(bought);
        TapLevel(11 + bought);
        PlayToWin();
        shown = {consumables.GetGold()};
        for (int box = 0; box <= bought; ++box) {
            OpenGift(0);   // always a closed box, because open boxes move to the end
            const auto next = Popup::PopupManager::GetInstance().GetCurrentPopup()->GetObject().Find("Gifts/NextCloseButton");
            const bool isImpatient = box == 2;   // the player continues while the gold is being counted
            watchUntil([&, frames = 300]() mutable {
                return --frames < 0 || (isImpatient && next->GetComponent<Engine::Button>()->IsInteractable());
            });
            if (box == 0) EXPECT_EQ(shown.size(), 2u) << testing::PrintToString(shown);
            if (!isImpatient) EXPECT_EQ(shown.back(), consumables.GetGold());
        }
        int payments = 0;
        for (std::size_t i = 1; i < shown.size(); ++i) payments += shown[i] < shown[i - 1];
        EXPECT_EQ(payments, bought) << testing::PrintToString(shown);

        const int won = map->GetComponentInChildren<MainScreenRewardView>(true)->GetGoldAmountWon();
        TapPopup("Gifts/NextCloseButton");
        StepUntil([&] { return map->GetMenuSceneRoot()->IsActive(); });
        shown = {GetShownGold()};
        EXPECT_EQ(shown.front(), consumables.GetGold() - won);
        watchUntil([&] { return !map->IsLocked(); });
        EXPECT_TRUE(std::ranges::is_sorted(shown)) << testing::PrintToString(shown);
        EXPECT_EQ(shown.back(), consumables.GetGold());
        WaitForMap();
    }
}

// The gold bar of the gift popup appears half a second after the first box has opened. Here, the player leaves before that.
TEST_F(MapRewardTest, MapCountsGoldIfThePlayerLeavesTheGiftsQuickly) {
    Reach({0, 11});
    OpenMap();
    TapLevel(11);
    PlayToWin();
    const int before = GetPlayer().GetConsumables().GetGold();
    OpenGift(0);
    const auto next = Popup::PopupManager::GetInstance().GetCurrentPopup()->GetObject().Find("Gifts/NextCloseButton");
    StepUntil([&] { return next->GetComponent<Engine::Button>()->IsInteractable(); });
    Step(0.3);
    TapAt(next->GetTransform());
    StepUntil([this] { return map && map->GetMenuSceneRoot()->IsActive(); });
    EXPECT_EQ(GetShownGold(), before);
    WaitForMap();
    ExpectCountersAgree();
}

TEST_F(MapRewardTest, SkippedAnimationCountsGoldAtOnce) {
    WinFirstLevel();
    StepUntil([this] { return map && !map->GetComponentsInChildren<MainScreenRewardItem>().empty(); });
    Step(1);
    Engine::Input::Tap(Engine::Screen::GetSize() / 2.0f);
    Step(0.1);
    EXPECT_TRUE(map->GetComponentsInChildren<MainScreenRewardItem>(true).empty());
    WaitForMap();
    ExpectCountersAgree();
}

TEST_F(MapRewardTest, OnlyUnspentGoldFliesToItsCounter) {
    OpenMap();
    GetPlayer().GetConsumables().SetGold(40);
    const auto view = map->GetComponentInChildren<MainScreenRewardView>(true);
    view->RefreshGoldWon(100);
    bool isShown = false;
    view->PlayMainScreenRewardsAnimation({}, [&] { isShown = true; });
    StepUntil([this] { return !map->GetComponentsInChildren<MainScreenRewardItem>().empty(); });
    EXPECT_EQ(map->GetComponentInChildren<MainScreenRewardItem>()->GetComponentInChildren<Engine::Text>(true)->GetText(), "40");
    StepUntil([&] { return isShown; });
    ExpectCountersAgree();
}

TEST_F(MapRewardTest, WonLevelCountsForEachActiveEvent) {
    UserProgress& progress = GetPlayer().GetProgress();
    Reach({0, 40});
    auto& lighthouse = progress.GetEvent<StreakEventSetting>();
    auto& booster = progress.GetEvent<SuperBoosterSetting>();
    Begin(lighthouse);
    Begin(booster);
    lighthouse.SetHasSeenIntro(true);
    lighthouse.MarkChangesAsSeen();
    booster.SetHasSeenIntro(true);
    OpenMap();

    Zuzivaz::LevelData level;
    level.worldLevelIndex = {0, 40};
    for (EventSetting* setting : {static_cast<EventSetting*>(&lighthouse), static_cast<EventSetting*>(&booster)}) {
        setting->HandleLevelQuit(LeaveLevelType::Win, {}, level);
    }
    bool isShown = false;
    map->GetComponentInChildren<MainScreenRewardView>(true)->PlayMainScreenRewardsAnimation({}, [&] { isShown = true; });
    StepUntil([&] { return isShown; });
    EXPECT_EQ(Read(*map->GetComponentInChildren<StreakEventContainer>(), "Tally"), "+1");
    EXPECT_EQ(Read(*map->GetComponentInChildren<SuperBoosterButton>(), "Tally"), "+1");
}

TEST_F(MapRewardTest, RewardsOfAllEventsFitInOneRow) {
    Reach({0, 40});
    UserProgress& progress = GetPlayer().GetProgress();
    auto& lighthouse = progress.GetEvent<StreakEventSetting>();
    auto& booster = progress.GetEvent<SuperBoosterSetting>();
    auto& race = progress.GetEvent<MiniTournamentSetting>();
    for (EventSetting* setting : std::initializer_list<EventSetting*>{&lighthouse, &booster, &race}) Begin(*setting);
    lighthouse.SetHasSeenIntro(true);
    lighthouse.MarkChangesAsSeen();
    booster.SetHasSeenIntro(true);
    race.SetHasSeenIntro(true);
    // The regatta needs a network.
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
    DataFramework::Get<NetworkReachabilityChecker>()->SetBackendReached(true);
    DataFramework::Get<NetworkReachabilityChecker>()->ForceCheck();
    GetPlayer().GetConsumables().SetPiggyBankGold(5);
    OpenMap();
    lighthouse.SetHasNewsForMap(true);
    booster.SetHasNewsForMap(true);
    race.SetHasNewsForMap(true);
    map->GetComponentInChildren<MainScreenRewardView>(true)->PlayMainScreenRewardsAnimation(
        {.missingSouvenireCountOld = 1, .piggyBankCoinsNew = 5}, {});
    StepUntil([this] { return !map->GetComponentsInChildren<MainScreenRewardItem>().empty(); });
    Step(0.1);
    const auto tiles = map->GetComponentsInChildren<MainScreenRewardItem>();
    ASSERT_EQ(tiles.size(), 5u);
    for (const auto& tile : tiles) {
        const auto& place = tile->GetTransform();
        EXPECT_EQ(place.GetLocalPosition().y, tiles.front()->GetTransform().GetLocalPosition().y);
        const float right = Engine::Camera::GetMain()->WorldToScreen(place.TransformPoint({place.GetSize().x / 2, 0, 0})).x;
        EXPECT_LE(right, Engine::Screen::GetSize().x);
    }
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::NotReachable);
    errors.clear();   // ignores errors about the network
}

TEST_F(MapRewardTest, EventButtonAppearsWhenALoadedGameHasTheEvent) {
    Reach({0, 40});
    UserProgress& progress = GetPlayer().GetProgress();
    auto& booster = progress.GetEvent<SuperBoosterSetting>();
    const auto manager = DataFramework::Get<EventManager>();
    const auto event = manager->GetEvent<SuperBooster>([](auto&) { return true; });
    const Engine::Json without = progress.GetJsonDataLocally();
    manager->ActivateEvent(booster, *event, Placements::DebugMenu, "", true);
    booster.SetHasSeenIntro(true);
    const Engine::Json with = progress.GetJsonDataLocally();
    OpenMap();
    const auto button = map->GetComponentInChildren<SuperBoosterButton>();
    for (const auto& game : {without, with}) {
        progress.SetFromJsonDataLocally(game);
        Step(0.5);
        EXPECT_EQ(button->GetObject().IsActive(), game == with);
    }
}

// The player leaves the game during the animation, and the event ends before they are back.
TEST_F(MapRewardTest, AnimationDoesntWaitForAnEventThatHasEnded) {
    Reach({0, 40});
    auto& booster = GetPlayer().GetProgress().GetEvent<SuperBoosterSetting>();
    const auto manager = DataFramework::Get<EventManager>();
    const auto event = manager->GetEvent<SuperBooster>([](auto&) { return true; });
    manager->ActivateEvent(booster, *event, Placements::DebugMenu, "", true);
    booster.SetHasSeenIntro(true);
    OpenMap();
    booster.SetHasNewsForMap(true);
    const auto view = map->GetComponentInChildren<MainScreenRewardView>(true);
    bool isShown = false;
    view->PlayMainScreenRewardsAnimation({}, [&] { isShown = true; });
    Step(0.5);
    booster.Deactivate(*event, Placements::None, "");
    view->OnSkipPressed();
    Step(1);
    EXPECT_TRUE(isShown);
}

TEST_F(MapRewardTest, StarsOfEndlessLevelsFlyToTheRanking) {
    Reach({WorldLevelIndex::endOfContentWorld, 0});
    OpenMap();
    const Engine::SceneObject& ranking = map->GetComponentInChildren<Zuzivaz::EOCMenuContainer>()->GetObject();
    const auto tally = ranking.Find("Tally")->GetComponent<Engine::Text>();
    const Engine::Transform& rank = ranking.Find("Look/Rank")->GetTransform();
    auto& festival = GetProgress().GetEOCWorld();
    festival.GetEOCLevelIndex().SetValue(1);
    festival.GetLevels()[0].GetTournamentScore(TournamentTypes::UserEOC).SetScore(6);   // 3 stars count double on the first try
    bool isShown = false;
    map->GetComponentInChildren<MainScreenRewardView>(true)->PlayMainScreenRewardsAnimation(
        {.isEOCLevel = true, .starCountNew = 3}, [&] { isShown = true; });
    StepUntil([&] { return tally->GetAlpha() == 1; });
    EXPECT_EQ(tally->GetText(), "+6");
    EXPECT_GT(tally->GetTransform().GetPosition().y, rank.TransformPoint({0, rank.GetRect().GetMax().y, 0}).y)
        << "the number of new stars covers the rank";
    StepUntil([&] { return isShown; });
}

}  // namespace Corvex

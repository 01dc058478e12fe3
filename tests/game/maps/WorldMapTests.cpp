#include "engine/input/Input.h"
#include "engine/scene/World.h"
#include "engine/ui/Button.h"
#include "game/backend/GameConfigLoader.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/maps/MapTest.h"
#include "game/maps/hud/InterfaceQuickStartButton.h"
#include "game/maps/hud/InterfaceTicketUi.h"
#include "game/maps/world/GenericSign.h"
#include "game/maps/world/LoadingCitySign.h"
#include "game/maps/world/WorldMapMenu.h"
#include "game/menu/BottomUi.h"
#include "game/menu/PageEvents.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/trees/UserConsumables.h"
#include "game/widgets/motion/InterfaceTransition.h"

namespace Corvex {

// A new city is released a minute after the start. The player has won all levels before it.
class ReleaseTest : public MapTest {
protected:
    const int newCity = GetConfiguration().GetLastCity(true)->cityId;

    void Open(bool isGateOpen) {
        ContentContainer& content = *GetConfiguration().contentContainer;
        content.cities.at(newCity).releaseTimestamp = Engine::Clock::GetUnixMilliseconds() + 60'000;
        content.ClearCachedRunningCities();
        const WorldLevelIndex last = {newCity - 1, 59};
        Reach(isGateOpen ? WorldLevelIndex{newCity, 0} : last);
        if (!isGateOpen) GetProgress().GetLevel(last).Won(1000, 1, GetProgress().GetCurrentLevelNumber(), false);
        OpenMap();
        ASSERT_EQ(map->IsLanternFestival(), isGateOpen);
    }
    void Publish(bool isThere) {
        ContentContainer& content = *GetConfiguration().contentContainer;
        content.cities.at(newCity).releaseTimestamp = isThere ? 0 : Engine::Clock::GetUnixMilliseconds() + 3'600'000;
        content.ClearCachedRunningCities();
        DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded();
    }
    void GoToWorldMap() {
        TapOn(*map->GetObject().Find("Controls/Left/World/Look")->GetComponent<Engine::Transform>());
        StepUntil([] { return WorldMapMenu::IsActive(); });
        Step(3);
    }
    void OpenCompletedCity() {
        WorldMapMenu::GetInstance()->OpenCityMap(newCity - 2);
        StepUntil([&] { return map->GetCityId() == newCity - 2; });
        WaitForMap();
        Step(1);
    }
    void EnterNewCity() {
        const auto world = WorldMapMenu::GetInstance();
        const auto getSign = [&] { return world->GetCitySign(newCity); };
        StepUntil([&] {
            return WorldMapMenu::IsActive() && getSign() && getSign()->GetId() == newCity &&
                   getSign()->GetCityButton()->IsInteractable();
        });
        Step(4);   // the view may scroll to the new city
        TapOn(*getSign()->GetCityButton());
        StepUntil([&] { return map->GetCityId() == newCity; });
        WaitForMap();
        EXPECT_EQ(GetAvatarPlace(), 0);
    }
};

TEST_F(ReleaseTest, LastGateLeadsToTheNewCity) {
    Open(false);
    Engine::Clock::Advance(60);
    const auto controls = map->GetObject().Find("Controls")->GetComponent<Zuzivaz::InterfaceTransition>();
    std::string story;
    const auto listener = controls->onTransitionChanged.Add([&](bool areIn) { story += areIn ? "in " : "out "; });
    TapOn(*InterfaceTicketUi::GetInstance()->GetButton());
    StepUntil([] { return Popup::PopupManager::GetInstance().GetCurrentPopupName() == "TicketEffect"; });
    Step(2);
    TapPopup("CloseButton");
    EnterNewCity();
    EXPECT_EQ(story, "out in ") << "the controls stay away until the player is in the new city";
    controls->onTransitionChanged.Remove(listener);
}

TEST_F(ReleaseTest, WorldMapShowsTheNewCityToPlayersInTheEndlessLevels) {
    Open(true);
    Engine::Clock::Advance(60);
    GoToWorldMap();
    EnterNewCity();
}

TEST_F(ReleaseTest, NewCityAppearsWhileTheWorldMapIsOpen) {
    Open(true);
    GetProgress().Repair();   // adds souvenirs that Reach() has left out; the new configuration would log that they are missing
    GoToWorldMap();
    Engine::Clock::Advance(60);
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded();
    EnterNewCity();
}

TEST_F(ReleaseTest, PlayingFromAnotherPageLeadsToTheNewCity) {
    Open(true);
    Engine::Clock::Advance(60);
    const BottomUi& bar = *BottomUi::GetInstance();
    TapOn(*bar.GetElement<PageEvents>()->GetButton());
    StepUntil([&] { return bar.IsSelected<PageEvents>(); });
    Step(1);
    Popup::PopupManager::GetInstance().PlayCurrentLevel();   // as if by a popup's play button
    EnterNewCity();
}

TEST_F(ReleaseTest, PlayButtonIsHiddenInCompletedCities) {
    Open(true);
    GoToWorldMap();
    OpenCompletedCity();
    EXPECT_FALSE(map->GetQuickStartButton()->IsShown());
}

TEST_F(ReleaseTest, PlayingFromAnotherPageLeadsToTheLevelsOfACompletedCity) {
    Open(false);
    OpenCompletedCity();
    const BottomUi& bar = *BottomUi::GetInstance();
    TapOn(*bar.GetElement<PageEvents>()->GetButton());
    StepUntil([&] { return bar.IsSelected<PageEvents>(); });
    Step(1);
    EXPECT_FALSE(Popup::PopupManager::GetInstance().PlayCurrentLevel());   // as if by a popup's play button
    StepUntil([&] { return bar.IsSelected<PageMaps>(); });
    EXPECT_EQ(map->GetCityId(), newCity - 2);
}

// The current city is withdrawn while the player is on its map or in one of its levels, and comes back later.
class WithdrawnCityTest : public ReleaseTest, public testing::WithParamInterface<bool> {
protected:
    const WorldLevelIndex place = {newCity, 12};
};
INSTANTIATE_TEST_SUITE_P(InLevel, WithdrawnCityTest, testing::Bool());

TEST_P(WithdrawnCityTest, EndlessLevelsReplaceAWithdrawnCityAndNoProgressIsLost) {
    Reach(place);
    GetProgress().SetMaxEngagedLevel(GetProgress().GetCurrentLevelIndex());
    OpenMap();
    WorldLevelIndex reached = place;
    if (GetParam()) {
        TapLevel(place.levelIndex);
        Publish(false);
        PlayToWin();
        LeaveWonLevel();
        ++reached.levelIndex;
    } else {
        Publish(false);
    }
    const auto getEnd = [] { return WorldMapMenu::GetInstance()->GetCitySign(WorldLevelIndex::endOfContentWorld); };
    StepUntil([&] { return WorldMapMenu::IsActive() && getEnd() && getEnd()->GetCityButton()->IsInteractable(); });
    Step(2);
    EXPECT_EQ(Popup::PopupManager::GetInstance().GetStackedPopupNames(), "");
    Step(3);
    EXPECT_EQ(GetShownGold(), GetPlayer().GetConsumables().GetGold());
    TapOn(*getEnd()->GetCityButton());
    StepUntil([this] { return map->IsLanternFestival(); });
    WaitForMap();
    Publish(false);   // the same configuration arrives again
    Step(2);
    EXPECT_TRUE(map->IsLanternFestival() && !WorldMapMenu::IsActive());
    Play::Tap("EndOfContent/Play");
    StepUntil([] { return Popup::PopupManager::GetInstance().GetCurrentPopupName() == "PopupPlay"; });
    Step(1);
    TapPopup("Panel/CloseButton");
    Step(1);
    EXPECT_EQ(GetProgress().GetMax(), reached);
    errors.clear();   // ignores errors about the withdrawn city

    Publish(true);
    Play::Tap("EndOfContent/Play");
    StepUntil([] { return WorldMapMenu::IsActive(); });
    const auto getSign = [this] { return WorldMapMenu::GetInstance()->GetCitySign(newCity); };
    StepUntil([&] { return getSign() && getSign()->GetId() == newCity && getSign()->GetCityButton()->IsInteractable(); });
    Step(4);
    TapOn(*getSign()->GetCityButton());
    StepUntil([&] { return map->GetCityId() == newCity; });
    WaitForMap();
    EXPECT_EQ(GetAvatarPlace(), reached.levelIndex);
    EXPECT_EQ(GetProgress().GetMax(), reached);
}

// The city was withdrawn while the player was on its map, so the game has opened the world map.
TEST_F(ReleaseTest, BackButtonLeadsToTheCityOnceItIsBack) {
    Reach({newCity, 12});
    OpenMap();
    Publish(false);
    StepUntil([] { return WorldMapMenu::IsActive() && !Popup::PopupManager::IsAnimating(); });
    Step(5);
    errors.clear();   // ignores errors about the withdrawn city
    Publish(true);
    Step(1);
    Engine::Input::PressBack();
    WaitForMap();
    EXPECT_EQ(map->GetCityId(), newCity);
}

// The player has loaded the game of another device, which is a city behind. A new configuration arrives while the world map is
// open.
TEST_F(MapTest, EarlierCityCanBeVisitedAfterAnotherGameWasLoaded) {
    Reach({3, 10});
    OpenMap();
    GetProgress().Reset();
    Reach({2, 5});
    GetPlayer().GetCloudSync().differentMaxWorldProgressLoaded();
    StepUntil([] { return WorldMapMenu::IsActive() && !Popup::PopupManager::GetInstance().IsInTransition(); });
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded();
    errors.clear();   // ignores errors about the locked city
    WorldMapMenu::GetInstance()->OpenCityMap(1);
    StepUntil([this] { return map->GetCityId() == 1; });
    WaitForMap();
    Step(5);
    EXPECT_FALSE(WorldMapMenu::IsActive());
}

// The progress of another device arrives just after the player has agreed to reload the city.
TEST_F(MapTest, WorldMapShowsAnotherDevicesCityAfterAReload) {
    Reach({1, 5});
    OpenMap();
    WorldMapMenu::GetInstance()->ReloadCity();
    Step(0.2);
    Reach({2, 3});
    GetPlayer().GetCloudSync().differentMaxWorldProgressLoaded();
    StepUntil([this] { return !WorldMapMenu::IsActive() && map->GetCityId() == 1; });
    WaitForMap();
    StepUntil([] { return WorldMapMenu::IsActive(); });
    StepUntil([] { return !Popup::PopupManager::GetInstance().IsInTransition(); });
}

TEST_F(MapTest, BackButtonReturnsFromACityThatCantBeDownloaded) {
    Reach({1, 5});
    OpenMap();
    TapOn(*map->GetObject().Find("Controls/Left/World/Look")->GetComponent<Engine::Transform>());
    StepUntil([] { return WorldMapMenu::IsActive(); });
    Step(2);
    const auto& popups = Popup::PopupManager::GetInstance();
    WorldMapMenu::GetInstance()->OpenCityMap(1000);
    for (const char* popup : {"PopupYesNo", "PopupErrorCode"}) {   // declines the download
        StepUntil([&] { return popups.GetCurrentPopupName() == popup && !popups.IsAnimating(); });
        Step(1);
        Engine::Input::PressBack();
    }
    Step(2);
    Engine::Input::PressBack();
    WaitForMap();
    EXPECT_EQ(map->GetCityId(), 1);
    errors.clear();   // ignores errors about the unknown city
}

TEST_F(MapTest, SignOfACityCanBeLoadedAgainAfterAFailure) {
    Reach({1, 5});
    std::string& name = GetConfiguration().contentContainer->cities.at(2).cityName;
    const std::string real = std::exchange(name, "Nowhere");
    OpenMap();
    TapOn(*map->GetObject().Find("Controls/Left/World/Look")->GetComponent<Engine::Transform>());
    StepUntil([] { return WorldMapMenu::IsActive(); });
    const auto findRetry = [] {
        for (const auto& sign : Engine::World::Get().FindComponents<LoadingCitySign>()) {
            if (const auto button = sign->GetComponentInChildren<Engine::Button>()) return button;
        }
        return Engine::Handle<Engine::Button>();
    };
    StepUntil([&] { return static_cast<bool>(findRetry()); });
    name = real;
    findRetry()->clicked();
    StepUntil([] { return static_cast<bool>(WorldMapMenu::GetInstance()->GetCitySign(2)); });
    errors.clear();   // ignores errors about the unknown city
}

TEST_F(MapTest, WorldMapHasExactlyOneSignBehindTheLastCity) {
    Reach({0, 5});
    GetConfiguration().ui.eocTournaments.show = false;
    OpenMap();
    TapOn(*map->GetObject().Find("Controls/Left/World/Look")->GetComponent<Engine::Transform>());
    StepUntil([] { return WorldMapMenu::IsActive(); });
    for (const bool isFestival : {false, true, false}) {
        GetConfiguration().ui.eocTournaments.show = isFestival;
        DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded();
        Step();
        EXPECT_EQ(Engine::World::Get().FindComponents<EndOfContentSign>().size(), isFestival ? 1 : 0);
        EXPECT_EQ(Engine::World::Get().FindComponents<ComingSoonSign>().size(), isFestival ? 0 : 1);
    }
}

}  // namespace Corvex

#include "engine/input/Input.h"
#include "engine/scene/World.h"
#include "game/Player.h"
#include "game/board/content/LevelContext.h"
#include "game/events/EventManager.h"
#include "game/foundation/commands/Commands.h"
#include "game/maps/LevelEntry.h"
#include "game/maps/MapTest.h"
#include "game/maps/city/LevelButton.h"
#include "game/maps/tilesets/TileSetEventItem.h"
#include "game/maps/world/WorldMapMenu.h"
#include "game/menu/BottomUi.h"
#include "game/menu/PageEvents.h"
#include "game/play/ZuzivazSceneManager.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/LuckyStreakSetting.h"
#include "game/state/events/TileSetEventSetting.h"
#include "game/state/trees/UserConsumables.h"

namespace Corvex {

using CommandLibrary::Commands;
using Zuzivaz::ZuzivazSceneManager;

// Makes one step of a scene change fail, and expects that the player still gets to the map.
class FailedTransitionTest : public MapTest {
protected:
    ~FailedTransitionTest() override { Commands::beforeStep = nullptr; }

    void ExpectToReachTheMap(int failing = -1) {   // by default, no step fails
        int steps = 0;
        Commands::beforeStep = [&](const auto&) {
            if (steps++ == failing) throw std::runtime_error("on purpose");
        };
        Step(4);
        Commands::beforeStep = nullptr;

        bool isOnMap = false;
        std::string seen;
        Player player([] {});
        player.tell = [&](const std::string& now) { seen = now; };
        player.startsLevels = false;
        player.playsOn = [&] { return isOnMap = true, false; };
        for (double seconds = 0; seconds < 300 && !isOnMap; seconds += Play::frame) {
            if (!ZuzivazSceneManager::IsNull() && !GetBoard().GetBlockInput()) LeaveLevel();
            player.Update();
            Step();
        }
        EXPECT_TRUE(isOnMap) << "step " << failing << ", " << seen;
        if (WorldMapMenu::IsActive()) Engine::Input::PressBack();   // leaves the world map for the city
        WaitForMap();
        errors.clear();   // ignores the error about the failed step
    }
    void TapPlay() {
        StepUntil([] { return Popup::PopupManager::GetInstance().GetCurrentPopupName() == "PopupPlay"; });
        Step(1);
        TapPopup("Panel/Play");
    }
    static Zuzivaz::GameController& GetBoard() { return ZuzivazSceneManager::GetInstance().GetGameController(); }
    static void LeaveLevel() {   // leaves the level before it is won or lost
        Zuzivaz::GameController& board = GetBoard();
        board.LeaveBoard();
        GetProgress().HandleLevelQuit(LeaveLevelType::AbortNoMoves, *board.GetLevelContext(), *board.GetCurrentLevel());
        GetPlayer().GetConsumables().HandleLevelQuit(LeaveLevelType::AbortNoMoves);
        board.GetLevelStarter()->LeaveLevel(LeaveLevelType::AbortNoMoves, {});
    }
    static void Spoil(Zuzivaz::LevelData& level) {   // leaves a single tile, from which no board can be built
        level.specialDefinition = {};
        level.tileData.resize(1);
    }
    template <class Page>
    static void Select() {
        BottomUi::GetInstance()->SelectElement(BottomUi::GetInstance()->GetIndex<Page>());
        Step(1);
    }
    static constexpr int steps[] = {0, 1, 2, 3, 5, 8, 13, 30, 80, 200};   // the tests let each of these steps fail in turn
};

TEST_F(FailedTransitionTest, FailedLevelStartLeadsToTheMapAndCostsNothing) {
    Reach({0, 5});
    OpenMap();
    UserConsumables& consumables = GetPlayer().GetConsumables();
    LuckyStreakSetting& streak = GetProgress().GetEvent<LuckyStreakSetting>();
    const auto calendar = DataFramework::Get<EventManager>();
    calendar->ActivateEvent(streak, *calendar->GetEvent<LuckyStreak>([](const LuckyStreak&) { return true; }), Placements::None,
                            "", true);
    const auto first = map->GetButton(5)->GetData();
    streak.HandleLevelStart({}, *first);
    streak.HandleLevelQuit(LeaveLevelType::Win, {}, *first);
    for (const int step : steps) {
        const int hearts = consumables.GetHearts();
        map->GetComponent<LevelEntry>()->ShowPlayPopup(map->GetButton(5)->GetData(), nullptr, true);
        TapPlay();
        ExpectToReachTheMap(step);
        streak.HandleUnfinishedLevel();   // as if the player closed the game now
        EXPECT_TRUE(streak.IsOnLuckyStreak()) << "step " << step;
        EXPECT_EQ(consumables.GetHearts(), hearts) << "step " << step;
    }
}

TEST_F(FailedTransitionTest, FailedRetryOfALostLevelCostsNothing) {
    Reach({0, 30});
    OpenMap();
    Setting<int>& bombs = *GetPlayer().GetConsumables().GetGoodSetting(GoodType::BoostBombs);
    bombs.SetValue(1);
    TapLevel(30);
    GetBoard().QuitLevel();
    StepUntil([] { return Popup::PopupManager::GetInstance().GetCurrentPopupName() == "PopupFail"; });
    Step(1);
    TapPopup("Panel/Retry");
    StepUntil([] { return Popup::PopupManager::GetInstance().GetCurrentPopupName() == "PopupPlay"; });
    Step(1);
    TapPopup("Panel/Boosters/Slots/Bomb");
    Step(0.5);
    const int hearts = GetPlayer().GetConsumables().GetHearts();
    Spoil(*GetBoard().GetCurrentLevel());
    TapPlay();
    StepUntil(&ZuzivazSceneManager::IsNull);
    ExpectToReachTheMap();
    EXPECT_EQ(bombs.GetValue(), 1);
    EXPECT_EQ(GetPlayer().GetConsumables().GetHearts(), hearts);
}

TEST_F(FailedTransitionTest, FailedStartOfATileSetLevelUsesUpNoLevel) {
    Reach({0, 45});
    GetProgress().Repair();
    OpenMap();
    TileSetEventSetting& event = GetProgress().GetTileSetEvent();
    event.SetCachedLevelWorldLevelIndex({0, 1});
    Select<PageEvents>();
    TapOn(*Engine::World::Get().FindComponent<Zuzivaz::TileSetEventItem>(true)->GetPlayButton());
    Spoil(*map->GetButton(1)->GetData());
    TapPlay();
    ExpectToReachTheMap();
    EXPECT_EQ(event.GetLevelsPlayedInSession(), 0);
    EXPECT_NE(event.GetCachedLevelWorldLevelIndex(), WorldLevelIndex(0, 1)) << "the broken level must not be offered again";
}

TEST_F(FailedTransitionTest, FailedCityChangeLeadsToAMap) {
    Reach({1, 5});
    OpenMap();
    for (const int step : steps) {
        WorldMapMenu::GetInstance()->CloseCityMap(Attention::TakeFromOthers());
        ExpectToReachTheMap(step);
        WorldMapMenu::GetInstance()->ReloadCity();
        ExpectToReachTheMap(step);
    }
}

TEST_F(FailedTransitionTest, FailedReturnFromALevelLeadsToTheMap) {
    Reach({0, 5});
    OpenMap();
    for (const int step : steps) {
        TapLevel(5);
        LeaveLevel();
        ExpectToReachTheMap(step);
    }
}

TEST_F(FailedTransitionTest, FailedStartOrReturnOfATileSetLevelLeadsToTheMap) {
    Reach({0, 45});
    GetProgress().Repair();
    OpenMap();
    TileSetEventSetting& event = GetProgress().GetTileSetEvent();
    const auto begin = [&] {
        event.SetLevelsPlayedInSession(0);
        event.SetCachedLevelWorldLevelIndex({0, 1});
        Select<PageEvents>();
        TapOn(*Engine::World::Get().FindComponent<Zuzivaz::TileSetEventItem>(true)->GetPlayButton());
    };
    for (const int step : steps) {
        begin();
        TapPlay();
        ExpectToReachTheMap(step);
        EXPECT_FALSE(event.IsInLevel()) << "step " << step;
        begin();
        PlayFromPopup();
        LeaveLevel();
        ExpectToReachTheMap(step);
        EXPECT_FALSE(event.IsInLevel()) << "step " << step;
    }
}

}  // namespace Corvex

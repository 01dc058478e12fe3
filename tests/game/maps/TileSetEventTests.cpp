#include "engine/core/Clock.h"
#include "engine/core/JsonRecord.h"
#include "engine/graphics/Screen.h"
#include "engine/input/Input.h"
#include "engine/platform/Platform.h"
#include "engine/scene/World.h"
#include "game/Play.h"
#include "game/board/content/AllLevelsData.h"
#include "game/board/content/TileSetData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/events/tilesets/InterfaceTileSetUi.h"
#include "game/events/tilesets/PopupTileSetItem.h"
#include "game/events/tilesets/PopupTileSetSelection.h"
#include "game/events/tilesets/TileSetProgressPU.h"
#include "game/maps/DueTutorials.h"
#include "game/maps/MapTest.h"
#include "game/maps/MapVisits.h"
#include "game/maps/tilesets/TileSetEventItem.h"
#include "game/maps/tilesets/TileSetEventLevelStarter.h"
#include "game/maps/tilesets/TileSetEventStepView.h"
#include "game/menu/BottomUi.h"
#include "game/menu/PageEvents.h"
#include "game/menu/PageMaps.h"
#include "game/play/popups/WinPUGiftSection.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GiftBox.h"
#include "game/state/events/TileSetEventSetting.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserNonPersistent.h"
#include "game/state/trees/UserSettings.h"
#include "game/store/piggybank/PiggyBankButton.h"
#include "game/tutorials/EventTutorials.h"
#include "game/tutorials/FTUEManager.h"
#include "game/tutorials/TileSetTutorials.h"
#include "game/widgets/progress/ProgressBar.h"

namespace Corvex {

using Popup::PopupManager;
using Zuzivaz::PopupTileSetItem;
using Zuzivaz::ProgressBarWithText;
using Zuzivaz::TileSetEventItem;
using Status = TileSetEventItem::Status;

// A player on the events page who has just reached the tile-set event.
class TileSetEventTest : public MapTest {
protected:
    void OpenPage() {
        Reach({0, 45});
        GetProgress().Repair();
        GetPlayer().GetConsumables().RefillHearts();
        OpenMap();
        BottomUi::GetInstance()->SelectElement(BottomUi::GetInstance()->GetIndex<PageEvents>());
        Step(1);
        panel = Engine::World::Get().FindComponent<TileSetEventItem>(true);
        page = Engine::World::Get().FindComponent<PageEvents>(true);
        ASSERT_EQ(panel->GetCurrentStatus(), Status::LevelsWaiting);
    }
    static TileSetEventSetting& GetEvent() { return GetProgress().GetTileSetEvent(); }
    static auto IsOpen(const char* popup) {
        return [popup] { return PopupManager::GetInstance().GetCurrentPopupName() == popup; };
    }
    static bool IsIdle() {
        return !PopupManager::GetInstance().HasOpenPopup() && !PopupManager::IsAnimating() && !GetEvent().IsInLevel();
    }

    void PlayEventLevel() {
        GetEvent().SetCachedLevelWorldLevelIndex({0, 1});   // any moves can win this level
        GetPlayer().GetConsumables().SetHearts(1);
        TapOn(*panel->GetPlayButton());
        PlayFromPopup();
    }
    static void Draw(std::array<int, 3> tileSets) {
        for (int slot = 0; slot < 3; ++slot) {
            GetEvent().SetTileSetId(slot, tileSets[slot]);
            GetProgress().GetTileSet(tileSets[slot]).SetCount(GetConfiguration().GetTileSet(tileSets[slot])->GetGoal() - 1);
        }
    }
    void SetSlots(int played, int won) {
        GetEvent().SetLevelsPlayedInSession(played);
        for (int i = 0; i < won; ++i) GetEvent().SetTileSetWon(i, true);
        Step(0.1);
    }

    Engine::Handle<TileSetEventItem> panel;
    Engine::Handle<PageEvents> page;
};

TEST_F(TileSetEventTest, ThreeWonLevelsCompleteThreeTileSets) {
    OpenPage();
    const std::set<int> drawn = {101, 102, 103};
    Draw({101, 102, 103});
    for (int slot = 0; slot < 3; ++slot) {
        PlayEventLevel();
        EXPECT_EQ(controller->GetTileSetId(), GetEvent().GetTileSetId(slot));
        PlayToWin();
        LeaveWonLevel();
        StepUntil(IsIdle);
        EXPECT_EQ(GetEvent().GetLevelsPlayedInSession(), slot + 1);
        EXPECT_TRUE(GetEvent().GetTileSetWon(slot));
    }
    EXPECT_EQ(panel->GetCurrentStatus(), Status::GiftWaiting);
    EXPECT_EQ(page->GetClaimableCount(), 1);

    TapOn(*panel->GetPlayButton());
    for (const int id : drawn) EXPECT_TRUE(GetProgress().HasTileSet(id)) << "tile sets must be granted before any popup opens";
    StepUntil(IsOpen("GiftEffect"));
    const auto close =
        PopupManager::GetInstance().GetCurrentPopup()->GetObject().Find("CloseButton")->GetComponent<Engine::Button>();
    StepUntil([&] { return close->IsInteractable(); });
    Step(1);
    TapPopup("CloseButton");
    StepUntil(IsIdle);
    EXPECT_EQ(panel->GetCurrentStatus(), Status::LevelsPlayed);

    BottomUi::GetInstance()->SelectElement(BottomUi::GetInstance()->GetIndex<PageMaps>());
    Step(1);
    TapOn(*Zuzivaz::InterfaceTileSetUi::GetInstance()->GetButton());
    StepUntil(IsOpen("PopupTileSets"));
    Step(1);
    const auto cards = PopupManager::GetInstance().GetCurrentPopup()->GetComponentsInChildren<PopupTileSetItem>();
    const auto card = std::ranges::find(cards, *drawn.begin(), [](const auto& each) { return each->GetTileSetId(); });
    TapAt((*card)->GetTransform());
    Step(1);
    TapPopup("Panel/CloseButton");
    StepUntil([&] { return GetPlayer().GetSettings().GetSelectedTileSetId() == *drawn.begin(); });
    StepUntil(IsIdle);
    TapLevel(45);
    const std::string face = controller->GetTileSet()->GetSpriteForFaceType(Zuzivaz::FaceType::Dots1)->name;
    EXPECT_TRUE(face.starts_with("tiles_")) << face;
}

// After the first two levels, the play button starts the next one. After the third, a button that costs gold replaces it.
TEST_F(TileSetEventTest, ImpatientTapsNeitherStartNorBuyAFourthLevel) {
    OpenPage();
    SetSlots(2, 0);
    PlayEventLevel();
    PlayToWin();
    LeaveWonLevel();
    GetPlayer().GetConsumables().SetGold(1000);
    StepUntil([this] {
        const auto place = Play::FindTouchPoint(*panel->GetPlayButton());
        if (place) Engine::Input::Tap(*place);
        Step(0.05);
        return panel->GetCurrentStatus() == Status::LevelsPlayed;
    });
    TapOn(*panel->GetRefreshButton());
    Step(1);
    EXPECT_EQ(PopupManager::GetInstance().GetCurrentPopupName(), "");
    EXPECT_EQ(GetEvent().GetLevelsPlayedInSession(), 3);
    EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), 1000);
}

// The button for three other levels is where the player has tapped to claim the gift.
TEST_F(TileSetEventTest, TapsThatCloseTheGiftBuyNoLevels) {
    OpenPage();
    SetSlots(3, 3);
    GetPlayer().GetConsumables().SetGold(1000);
    const Engine::Vector2 place = Play::FindTouchPoint(*panel->GetPlayButton()).value();
    const auto tap = [place] {
        Engine::Input::Tap(place);
        Step(0.1);
    };
    tap();
    StepUntil(IsOpen("GiftEffect"));
    StepUntil([&] {
        tap();
        return PopupManager::GetInstance().IsClear();
    });
    // Taps for half a second more. On a slow phone, these are fewer taps.
    for (const double end = Engine::Clock::GetTime() + 0.55; Engine::Clock::GetTime() < end;) tap();
    Step(1);
    EXPECT_EQ(GetEvent().GetLevelsPlayedInSession(), 3);
    EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), 1000);
}

// The gift has many pieces of two tile sets that only lack one, and of a third that the player already owns.
TEST_F(TileSetEventTest, GiftShowsIncompleteTileSetsAsTheyWere) {
    OpenPage();
    Draw({101, 102, 103});
    GetProgress().GetTileSet(102).SetOwned(true);
    SetSlots(3, 3);
    TapOn(*panel->GetPlayButton());
    StepUntil(IsOpen("GiftEffect"));
    const auto bars = PopupManager::GetInstance().GetCurrentPopup()->GetComponentsInChildren<ProgressBarWithText>();
    ASSERT_EQ(bars.size(), 2u);
    for (const auto& bar : bars) EXPECT_EQ(bar->currentValue, bar->maxValue - 1);
}

TEST_F(TileSetEventTest, CompleteTileSetsNeedNoMorePieces) {
    OpenPage();
    GetProgress().GetTileSet(101).SetOwned(true);
    for (const auto& [id, text] : std::map<int, const char*>{{101, "tileSetEvent_complete"}, {102, "tileSetEvent_progress"}}) {
        PopupManager::GetInstance().ShowPopup<Zuzivaz::TileSetProgressPU>(Popup::OpenFlags::None, Zuzivaz::TileSetProgressData(id));
        StepUntil(IsOpen("TileSetProgressPU"));
        EXPECT_EQ(Play::Find("TileSetProgressPU/Panel/Text")->GetComponent<Engine::Text>()->GetText(), Translate(text));
        Step(1);
        TapPopup("Panel/CloseButton");
        StepUntil(IsIdle);
    }
}

// The second tap of a double tap can hit the button behind the popup that the first one closes.
TEST_F(TileSetEventTest, DoubleTapThatClosesAPopupBuysNoLevels) {
    OpenPage();
    SetSlots(3, 1);
    GetPlayer().GetConsumables().SetGold(1000);
    PopupManager::GetInstance().ShowPopup<Zuzivaz::TileSetProgressPU>(Popup::OpenFlags::None, Zuzivaz::TileSetProgressData(101));
    StepUntil(IsOpen("TileSetProgressPU"));
    Step(1);
    TapPopup("Panel/CloseButton");
    Step(0.2);
    TapOn(*panel->GetRefreshButton());
    Step(1);
    EXPECT_TRUE(PopupManager::GetInstance().IsClear());
    EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), 1000);
}

TEST_F(TileSetEventTest, LevelsThatOutlastTheSeasonShowNoDaysLeft) {
    using namespace std::chrono_literals;
    constexpr auto endOfSeason = std::chrono::sys_days(2027y / 1 / 7);
    const int winter = 201;
    Engine::Clock::Stop(endOfSeason - 10min);
    OpenPage();
    Draw({winter, winter, winter});
    for (const bool isInSeason : {true, false}) {
        TapOn(*panel->GetPlayButton());
        StepUntil(IsOpen("PopupPlay"));
        Step(1);
        EXPECT_TRUE(Play::IsShown("PopupPlay/Panel/TileSet/Item/Name"));
        EXPECT_EQ(Play::IsShown("PopupPlay/Panel/TileSet/Item/Time"), isInSeason);
        TapPopup("Panel/CloseButton");
        StepUntil(IsIdle);
        Engine::Clock::Stop(endOfSeason + 10min);
    }
}

TEST_F(TileSetEventTest, VideoGoldIsCountedOnTheWayBack) {
    OpenPage();
    PlayEventLevel();
    PlayToWin();
    GetPlayer().GetConsumables().SetGold(140);
    Zuzivaz::WinPUGiftSection::goldWon(40);
    GetPlayer().GetConsumables().SetPiggyBankGold(5);   // the first gold in the piggy bank
    LeaveWonLevel();
    StepUntil(IsIdle);
    Step(3);
    EXPECT_EQ(GetShownGold(), 140);
    EXPECT_TRUE(map->GetComponentInChildren<PiggyBankButton>(true)->GetObject().IsActiveSelf());
}

TEST_F(TileSetEventTest, WithdrawnTileSetsDontCostStones) {
    OpenPage();
    Draw({101, 101, 101});
    GetProgress().GetTileSet(101).SetCount(5);
    PlayEventLevel();
    std::erase_if(GetConfiguration().contentContainer->tileSets, [](const auto& tileSet) { return tileSet.GetGoal() > 0; });
    PlayToWin();
    LeaveWonLevel();
    StepUntil(IsIdle);
    EXPECT_EQ(panel->GetCurrentStatus(), Status::NoLevels);
    EXPECT_GT(GetProgress().GetTileSet(101).GetCount(), 5);
}

// Lessons start half a second after the return from a level.
TEST_F(TileSetEventTest, LessonsDontStartOnAnotherPage) {
    OpenPage();
    PlayEventLevel();
    PlayToWin();
    LeaveWonLevel();
    FTUEManager::GetInstance()->areTutorialsEnabled = true;
    StepUntil([this] { return map->IsActivated() && !map->IsLocked() && !PopupManager::GetInstance().IsInTransition(); });
    BottomUi::GetInstance()->SelectElement(0);
    Step(2);
    EXPECT_FALSE(FTUEManager::GetInstance()->IsRunning());

    FTUEManager::GetInstance()->areTutorialsEnabled = false;
    BottomUi::GetInstance()->SelectElement(BottomUi::GetInstance()->GetIndex<PageEvents>());
    Step(1);
    PlayEventLevel();
    PlayToWin();
    LeaveWonLevel();
    FTUEManager::GetInstance()->areTutorialsEnabled = true;
    StepUntil([] { return FTUEManager::GetInstance()->IsRunningFTUE<TileSetWonFTUE>(); });
}

// The third level is followed by two lessons, one after the other. The rewards of a micro event come after both.
class TileSetLessonsTest : public TileSetEventTest, public testing::WithParamInterface<bool> {};
INSTANTIATE_TEST_SUITE_P(HasWonAll, TileSetLessonsTest, testing::Bool());

TEST_P(TileSetLessonsTest, BothLessonsRunBeforeOtherRewards) {
    GameConfigurationWrapper& document = GetConfiguration();
    document.offers.clear();
    document.microEvents = Engine::FromJson<std::vector<MicroEvent>>(Engine::Json::parse(
        R"([{"id": "a", "numericId": 1, "triggers": {"onMenu": true}, "cooldown": {"onlyOnce": true},
             "goal": {"goal": "WinLevels", "target": 1, "rewardBundleId": "5000"}}])"));
    Bundle& reward = document.bundles.emplace_back();
    reward.id = "5000";
    reward.goods = {{GoodType::Gold, 5000}};
    document.PrepareData();
    OpenPage();
    SetSlots(2, GetParam() ? 2 : 0);
    PlayEventLevel();
    PlayToWin();
    LeaveWonLevel();
    FTUEManager& lessons = *FTUEManager::GetInstance();
    lessons.SaveAsPlayed(GetFTUEName<TileSetWonFTUE>(), false);
    lessons.areTutorialsEnabled = true;
    StepUntil([&] {
        Step(1);
        if (lessons.IsRunningFTUE<TileSetEventsFirstSessionSuccessFTUE>()) {
            TapOn(*panel->GetPlayButton());
        } else if (lessons.IsRunningFTUE<TileSetEventsFirstRefreshFTUE>()) {
            TapOn(*panel->GetRefreshButton());
        } else if (lessons.IsRunning() || PopupManager::GetInstance().HasOpenPopup()) {
            Engine::Input::Tap(Engine::Screen::GetSize() / 2.0f);
        }
        return GetPlayer().GetConsumables().GetGold() >= 5000;
    });
    EXPECT_TRUE(lessons.HasPlayedFTUE<TileSetEventsFirstRefreshFTUE>());
    lessons.areTutorialsEnabled = false;
}

// All three slots can have the same tile set, if the player lacks no other.
TEST_F(TileSetEventTest, CompletedTileSetIsNeitherSoldNorPlayed) {
    OpenPage();
    Draw({101, 101, 101});
    PlayEventLevel();
    PlayToWin();
    GetPlayer().GetConsumables().SetGold(1000);
    OpenGift(0);
    EXPECT_TRUE(GetProgress().HasTileSet(101));
    const auto popup = PopupManager::GetInstance().GetCurrentPopup();
    const auto next = popup->GetObject().Find("Gifts/NextCloseButton")->GetComponent<Engine::Button>();
    StepUntil([&] { return next->IsInteractable(); });
    for (const auto& box : popup->GetComponentsInChildren<GiftBox>()) {
        EXPECT_FALSE(box->GetOpenButton()->GetObject().IsActiveSelf());
    }
    TapAt(next->GetTransform());
    StepUntil(IsIdle);
    EXPECT_NE(GetEvent().GetTileSetId(0), 101);
    EXPECT_EQ(GetEvent().GetLevelsPlayedInSession(), 0);
}

TEST_F(TileSetEventTest, DeclinedLevelIsOfferedAgain) {
    OpenPage();
    TapOn(*panel->GetPlayButton());
    StepUntil(IsOpen("PopupPlay"));
    const WorldLevelIndex offered = GetEvent().GetCachedLevelWorldLevelIndex();
    Step(1);
    TapPopup("Panel/CloseButton");
    StepUntil(IsIdle);
    TapOn(*panel->GetPlayButton());
    StepUntil(IsOpen("PopupPlay"));
    EXPECT_EQ(GetEvent().GetCachedLevelWorldLevelIndex(), offered);
    EXPECT_EQ(GetEvent().GetLevelsPlayedInSession(), 0);
    Step(1);
    TapPopup("Panel/CloseButton");
    StepUntil(IsIdle);

    GetPlayer().GetConsumables().SetHearts(0);
    TapOn(*panel->GetPlayButton());
    StepUntil(IsOpen("PopUpNewHearts"));
    Step(1);
    TapPopup("Panel/CloseButton");
    StepUntil(IsIdle);
}

TEST_F(TileSetEventTest, PanelShowsTheCurrentStatusAfterAFailedReturn) {
    OpenPage();
    GetEvent().SetIsInLevel(true);
    SetSlots(3, 0);
    EXPECT_EQ(panel->GetCurrentStatus(), Status::LevelsWaiting) << "the end of the level is shown first";
    GetEvent().SetIsInLevel(false);
    EXPECT_EQ(panel->GetCurrentStatus(), Status::LevelsPlayed);
}

TEST_F(TileSetEventTest, LevelWithAMissingTileSetIsNotUsedUp) {
    OpenPage();
    const int own = GetPlayer().GetSettings().GetSelectedTileSetId();
    for (auto& tileSet : GetConfiguration().contentContainer->tileSets) {
        if (tileSet.tileSetId != own) tileSet.tileSetName = "Nowhere";
    }
    TapOn(*panel->GetPlayButton());
    StepUntil(IsOpen("PopupPlay"));
    Step(1);
    TapPopup("Panel/Play");
    StepUntil(IsOpen("PopupErrorCode"), 60);
    EXPECT_EQ(GetPlayer().GetNonPersistent().selectedTileSetId, own);
    EXPECT_EQ(GetEvent().GetLevelsPlayedInSession(), 0);
    EXPECT_FALSE(GetEvent().IsInLevel());
    errors.clear();
}

// The lesson makes the player tap "Play". Other lessons can come first, and meanwhile the player may already play such a level.
TEST_F(TileSetEventTest, LessonOnlyLeadsToLevelsThatAreNewAndPlayable) {
    OpenPage();
    FTUEManager& tutorials = *FTUEManager::GetInstance();
    tutorials.areTutorialsEnabled = true;
    const auto countLessons = [this] { return DueTutorials::GetDue({*map, MapOccasion::GameStart}).size(); };
    const std::size_t before = countLessons();
    GetPlayer().GetConsumables().SetHearts(0);
    EXPECT_EQ(countLessons(), before - 1);
    GetPlayer().GetConsumables().SetHearts(1);
    EXPECT_EQ(countLessons(), before);
    GetEvent().CountLevel();
    EXPECT_EQ(countLessons(), before - 1);
    tutorials.areTutorialsEnabled = false;
}

TEST_F(TileSetEventTest, LessonRepeatsIfNoLevelCouldBeOpened) {
    OpenPage();
    FTUEManager& tutorials = *FTUEManager::GetInstance();
    const auto eventsButton = BottomUi::GetInstance()->GetElement<PageEvents>()->GetButton();
    for (const bool comes : {false, true}) {
        BottomUi::GetInstance()->SelectElement(BottomUi::GetInstance()->GetIndex<PageMaps>());
        Step(1);
        GetEvent().SetCachedLevelWorldLevelIndex({0, comes ? 1 : 999});
        tutorials.areTutorialsEnabled = true;
        const auto pointAtEvents = [&](TileSetsStartFTUE& lesson) { lesson.button = eventsButton; };
        ASSERT_TRUE(tutorials.TryStartFTUE<TileSetsStartFTUE>(Attention::TakeFromOthers(), pointAtEvents));
        Step(1);
        TapOn(*eventsButton);
        Step(2);
        TapOn(*panel->GetPlayButton());
        StepUntil(IsOpen(comes ? "PopupPlay" : "PopupErrorCode"));
        EXPECT_FALSE(tutorials.IsRunning());
        EXPECT_EQ(tutorials.HasPlayedFTUE<TileSetsStartFTUE>(), comes);
        tutorials.areTutorialsEnabled = false;
        Step(1);
        PopupManager::GetInstance().ClearAllStack();
        StepUntil(IsIdle);
    }
    errors.clear();
}

TEST_F(TileSetEventTest, GoldBuysThreeNewLevels) {
    OpenPage();
    UserConsumables& goods = GetPlayer().GetConsumables();
    const int price = GetConfiguration().GetProductById(GetConfiguration().ui.tileSetEvent.refreshProductId)->price.gold;
    SetSlots(3, 1);
    ASSERT_EQ(panel->GetCurrentStatus(), Status::LevelsPlayed);
    Step(1);   // the player needs time to notice the price
    goods.SetGold(price - 1);
    TapOn(*panel->GetRefreshButton());
    StepUntil([] { return PopupManager::GetInstance().HasOpenPopup(); });
    Step(2);
    CloseMessages();   // the shop reports that there is no store
    StepUntil(IsIdle);
    EXPECT_EQ(goods.GetGold(), price - 1);
    EXPECT_EQ(GetEvent().GetLevelsPlayedInSession(), 3);

    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::NotReachable);   // new levels don't need the network
    goods.SetGold(price + 7);
    for (Product& product : GetConfiguration().products) product.price.gold *= 2;   // the player pays the price that was shown
    TapOn(*panel->GetRefreshButton());
    EXPECT_EQ(goods.GetGold(), 7);
    EXPECT_EQ(GetEvent().GetLevelsPlayedInSession(), 0);
    EXPECT_EQ(panel->GetCurrentStatus(), Status::LevelsWaiting);

    SetSlots(3, 0);
    goods.SetGold(2 * price);
    Step(1);
    for (auto& tileSet : GetConfiguration().contentContainer->tileSets) tileSet.eventData.reset();   // their season has just ended
    TapOn(*panel->GetRefreshButton());
    StepUntil(IsOpen("PopupMessage"));
    EXPECT_EQ(goods.GetGold(), 2 * price) << "the player must not pay if no level is left to sell";
    EXPECT_EQ(panel->GetCurrentStatus(), Status::NoLevels);
    errors.clear();   // ignores errors about the network
}

TEST_F(TileSetEventTest, OwnersOfAllTileSetsAreOfferedNoLevels) {
    OpenPage();
    for (const auto* tileSet : GetConfiguration().GetTileSets(true)) GetProgress().GetTileSet(tileSet->tileSetId).SetOwned(true);
    SetSlots(3, 3);
    EXPECT_EQ(panel->GetCurrentStatus(), Status::GiftWaiting);
    TapOn(*panel->GetPlayButton());
    StepUntil(IsOpen("GiftEffect"));
    PopupManager::GetInstance().ClearAllStack();
    StepUntil(IsIdle);
    EXPECT_EQ(panel->GetCurrentStatus(), Status::NoLevels);
}

TEST_F(TileSetEventTest, NewLevelsAppearOnceYesterdaysGiftIsTaken) {
    OpenPage();
    SetSlots(3, 3);
    Engine::Clock::Advance(GetProgress().GetTileSetEventsSecondsLeft());
    Step(1);
    EXPECT_EQ(GetEvent().GetLevelsPlayedInSession(), 3) << "the gift is still waiting";
    TapOn(*panel->GetPlayButton());
    EXPECT_EQ(GetEvent().GetLevelsPlayedInSession(), 0);
}

// Both borrow their levels from the cities. Here, the event has chosen the same level as the festival.
TEST_F(MapTest, LevelOfTheEventCanAlsoBePlayedAtTheFestival) {
    Reach({WorldLevelIndex::endOfContentWorld, 0});
    OpenMap();
    GetProgress().GetTileSetEvent().SetCachedLevelWorldLevelIndex(Zuzivaz::LoadAllLevels().FetchRandomEOCLevel());
    Engine::World::Get().FindComponent<Zuzivaz::TileSetEventLevelStarter>(/*withInactive=*/true)->StartLevel({});
    StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupPlay"; });
    Step(1);
    TapPopup("Panel/CloseButton");
    StepUntil([] { return !PopupManager::GetInstance().HasOpenPopup(); });
    Step(1);
    Play::Tap("EndOfContent/Play");
    PlayFromPopup();
    EXPECT_EQ(controller->GetCurrentLevel()->worldLevelIndex.worldIndex, WorldLevelIndex::endOfContentWorld);
}

TEST_F(MapTest, FirstTileChoiceShowsWhereToChangeTheTiles) {
    Reach({0, 1});
    OpenMap();
    const auto getPlace = [](const Engine::Transform& transform) { return Engine::Vector2(transform.GetPosition()); };
    const Engine::Vector2 place = getPlace(Zuzivaz::InterfaceTileSetUi::GetInstance()->GetTransform());
    PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupTileSetSelection>(Popup::OpenFlags::None,
                                                                          Zuzivaz::PopupTileSetSelectionData());
    Step(2);
    const auto shown = Play::Find("PopupTileSetSelection/TilesButton");
    ASSERT_TRUE(shown);
    EXPECT_LT(glm::distance(getPlace(shown->GetTransform()), place), 0.01f);

    // The popup has no close button. So it must also close if the tiles can't be downloaded.
    for (auto& tileSet : GetConfiguration().contentContainer->tileSets) tileSet.tileSetName = "Nowhere";
    Play::Tap("PopupTileSetSelection/Panel/Other");
    StepUntil([] { return !PopupManager::GetInstance().HasOpenPopup(); });
    errors.clear();
}

}  // namespace Corvex

#include "engine/core/Clock.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Image.h"
#include "engine/input/Input.h"
#include "engine/scene/World.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/Prices.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/analytics/records/LevelFeatureRecords.h"
#include "game/board/content/LevelContext.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/events/Challenges.h"
#include "game/events/EventManager.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/LevelTest.h"
#include "game/play/controller/DartMode.h"
#include "game/play/controller/Hints.h"
#include "game/play/hud/PowerUpManager.h"
#include "game/play/popups/LosingContentArea.h"
#include "game/play/popups/PopupContinue.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/BoosterSaleSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/TournamentSetting.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserNonPersistent.h"
#include "game/state/trees/UserProgress.h"
#include "game/tournaments/LeaderboardBehaviour.h"
#include "game/tutorials/EntryTutorials.h"
#include "game/tutorials/FTUEManager.h"

namespace Corvex::Zuzivaz {

using namespace AnalyticsDataDispatching;
using Popup::PopupManager;

static std::shared_ptr<AnalyticsContinueData> used;   // the latest report about continuing
static void OnContinueUsed(const AnalyticsEventArgs<AnalyticsContinueData>& e) { used = e.eventData; }
static std::shared_ptr<AnalyticsContinueData> declined;
static void OnContinueDeclined(const AnalyticsEventArgs<AnalyticsContinueData>& e) { declined = e.eventData; }

class LevelEndTest : public LevelTest {
protected:
    LevelSetting& GetRecord() {
        return GetPlayer().GetProgress().GetLevel(level->worldLevelIndex);
    }
    int GetHearts() { return GetPlayer().GetConsumables().GetHearts(); }
    void WaitForPopup(const std::string& name) {
        StepUntil([&] { return PopupManager::GetInstance().GetCurrentPopupName() == name; });
        Step(1);
    }
    static bool IsHeartBroken() {
        return PopupManager::GetInstance().GetCurrentPopup()->GetObject().Find("Panel/Heart/Left")->IsActive();
    }
    ContinuePUData Offer(SpecialType type) const {   // data of a popup that offers to continue with this power-up
        ContinuePUData data;
        data.level = level;
        data.levelContext = controller->GetLevelContext();
        data.gameController = controller;
        data.powerUpManager = controller->GetPowerUpManager();
        data.specialType = type;
        return data;
    }
    static TournamentHandler& BeginFirstWins(int inHours = 0) {   // the tournament lasts two hours
        constexpr std::int64_t hour = 3'600'000;
        GetPlayer().GetProgress().SetMaxLevel(50);
        TournamentData definition;
        definition.tournamentInfo = {.type = TournamentTypes::UserFirstWins, .tournament = 1, .league = 1};
        definition.startTimestamp = Engine::Clock::GetUnixMilliseconds() + inHours * hour - 1000;
        definition.endTimestamp = definition.startTimestamp + 2 * hour;
        TournamentHandler& tournament = DataFramework::Get<LeaderboardBehaviour>()->GetTournament(TournamentTypes::UserFirstWins);
        tournament.UpdateTournamentData(&definition);
        tournament.UpdateStateWithForceRefresh();
        return tournament;
    }
    void StartTimed() {
        LevelData data = DrawRow("aabb");
        data.timeToClear = 3;
        Start(data);
        Tap({0, 0, 0});   // the clock starts with the first tap
    }
};

TEST_F(LevelEndTest, WonLevelSavesScoreStarsAndProgress) {
    Start(DrawRow("aabb"));
    const int hearts = GetHearts();
    PlayToWin();
    LeaveWonLevel();
    StepUntil([this] { return starter->leaveType.has_value(); });
    EXPECT_EQ(GetRecord().GetMaxScore(), GetModel().GetGameScore());
    EXPECT_EQ(GetRecord().GetStarCount(), level->GetStarsForScore(GetModel().GetGameScore()));
    EXPECT_EQ(GetRecord().GetWinCount(), 1);
    EXPECT_EQ(GetHearts(), hearts);
    EXPECT_TRUE(starter->progress.newLevelUnlocked);
    EXPECT_EQ(GetPlayer().GetProgress().GetMax(), (WorldLevelIndex{0, 1}));
}

TEST_F(LevelEndTest, FirstWinShowsASnowGlobeDuringTheTournament) {
    BeginFirstWins();
    Start(DrawRow("aabb"), {}, {0, 50});
    PlayToWin();
    StepUntil([] { return Play::IsShown("Hud/Screen/SnowGlobe/Globe/Gold"); });
    LeaveWonLevel();
}

TEST_F(LevelEndTest, WinCeremonyDoesntStartWithThePreviousScore) {
    for (int i = 0; i < 2; ++i) {
        Start(DrawRow("aabb"));
        PlayToWin();
        StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupWinCeremony"; });
        const auto score = PopupManager::GetInstance().GetCurrentPopup()->GetObject().Find("Panel/Score");
        if (score->GetComponent<Engine::CanvasGroup>()->alpha > 0) {
            EXPECT_EQ(score->Find("Number")->GetComponent<Engine::Text>()->GetText(), "0");
        }
        LeaveWonLevel();
        StepUntil([this] { return starter->leaveType.has_value(); });
    }
}

TEST_F(LevelEndTest, TapFastForwardsTheAnimationBeforeTheCeremony) {
    BeginFirstWins();
    Start(DrawRow("aabb"), {}, {0, 50});
    PlayToWin();
    StepUntil([] { return Play::IsShown("Hud/Screen/SnowGlobe/Globe/Gold"); });
    Engine::Input::Tap({375, 600});
    StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupWinCeremony"; }, 2);
}

TEST_F(LevelEndTest, WinBeforeATournamentBeginsDoesntCountForIt) {
    TournamentSetting& seen = BeginFirstWins(1).GetTournamentSetting();
    seen.SetLastParticipatedId(7);   // the player took part in tournament 7 of an earlier series
    for (const int participated : {7, 1}) {
        Start(DrawRow("aabb"), {}, {0, participated == 1 ? 51 : 50});
        PlayToWin();
        LeaveWonLevel();
        StepUntil([this] { return starter->leaveType.has_value(); });
        EXPECT_EQ(seen.GetLastParticipatedId(), participated);
        Engine::Clock::Advance(3600);
    }
}

TEST_F(LevelEndTest, GoldBuysMoreTimeAfterTheClockHasRunOut) {
    StartTimed();
    controller->OnSpecialButtonClicked(SpecialType::Dart);   // the time runs out while the player aims
    GetPlayer().GetConsumables().SetGold(GetPriceOf("continue1").gold + 10);
    WaitForPopup("PopupContinue");
    EXPECT_FALSE(controller->GetPowerUpManager()->GetDart()->IsAiming());
    TapPopup("Panel/Yes");
    WaitForPlayer();
    EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), 10);
    EXPECT_GT(GetModel().GetTimedSecondsLeft(), 10);
    EXPECT_FALSE(controller->IsFrozen());
    PlayToWin();
}

TEST_F(LevelEndTest, HintStaysWhenThePlayerBuysMoreTime) {
    StartTimed();
    controller->OnSpecialButtonClicked(SpecialType::Hint);
    GetPlayer().GetConsumables().SetGold(GetPriceOf("continue1").gold);
    WaitForPopup("PopupContinue");
    const TileList hinted = controller->GetHints().GetCurrentTiles();
    EXPECT_EQ(hinted.size(), 2u);
    TapPopup("Panel/Yes");
    WaitForPlayer();
    EXPECT_EQ(controller->GetHints().GetCurrentTiles(), hinted);
}

TEST_F(LevelEndTest, TapsBuyNoTimeWhileThePopupIsStillOpening) {
    StartTimed();
    GetPlayer().GetConsumables().SetGold(1000);
    StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupContinue"; });
    Step(0.35);
    TapPopup("Panel/Yes");
    Step(1);
    EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), 1000);
}

TEST_F(LevelEndTest, ContinuingCostsMoreEachTimeUntilTheLevelRestarts) {
    StartTimed();
    GetPlayer().GetConsumables().SetGold(10'000);
    int prices[2] = {};
    for (int& price : prices) {
        WaitForPopup("PopupContinue");
        price = GetPlayer().GetConsumables().GetGold();
        TapPopup("Panel/Yes");
        price -= GetPlayer().GetConsumables().GetGold();
        WaitForPlayer();
    }
    EXPECT_GT(prices[1], prices[0]);
    TryAgain();
    EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), 10'000 - prices[0] - prices[1]);
    EXPECT_FALSE(IsOver());
}

TEST_F(LevelEndTest, GivingUpALevelCostsAHeart) {
    StartTimed();
    const int hearts = GetHearts();
    WaitForPopup("PopupContinue");
    TapPopup("Panel/No");
    WaitForPopup("PopupFail");
    EXPECT_TRUE(IsHeartBroken());
    TapPopup("Panel/CloseButton");
    StepUntil([this] { return starter->leaveType.has_value(); });
    EXPECT_EQ(starter->leaveType, LeaveLevelType::Lose);
    EXPECT_EQ(GetRecord().GetRetries(), 1);
    EXPECT_EQ(GetRecord().GetLoses(), 1);
    EXPECT_EQ(GetHearts(), hearts - 1);
}

TEST_F(LevelEndTest, LivesComeBackWhileTheyAreShown) {
    Start(DrawRow("aabb"));
    controller->QuitLevel();
    WaitForPopup("PopupFail");
    const auto lives = PopupManager::GetInstance().GetCurrentPopup()->GetObject().Find("Panel/Heart/Count");
    const int all = GetPlayer().GetConsumables().GetMaxHearts();
    EXPECT_EQ(lives->GetComponent<Engine::Text>()->GetText(), fmt::to_string(all - 1));
    Engine::Clock::Advance(2 * 3600);
    Step();
    EXPECT_EQ(lives->GetComponent<Engine::Text>()->GetText(), fmt::to_string(all));
}

TEST_F(LevelEndTest, MatchesOfALostLevelCountForDailyTasks) {
    Challenge& task = *DataFramework::Get<Challenges>()->dailyChallenges.front();
    task.Init(ChallengeType::Matches, 9);
    Start(DrawRow("aabb"));
    PlayMove();
    controller->QuitLevel();
    WaitForPopup("PopupFail");
    EXPECT_EQ(task.GetCollected(), 1);
}

TEST_F(LevelEndTest, NoHeartBreaksIfHeartsWereUnlimitedAtTheStart) {
    Bundle lives;
    lives.goods[GoodType::UnlimitedHeart] = 30;
    GetPlayer().GetConsumables().UpdateVirtualGoods({}, &lives);
    StartTimed();
    const int hearts = GetHearts();
    Engine::Clock::Advance(31 * 60);   // the unlimited hearts run out during the level
    WaitForPopup("PopupContinue");
    TapPopup("Panel/No");
    WaitForPopup("PopupFail");
    EXPECT_FALSE(IsHeartBroken());
    EXPECT_EQ(GetHearts(), hearts);
}

TEST_F(LevelEndTest, UnlimitedLivesBoughtDuringALevelAlreadyApplyToIt) {
    StartTimed();
    const int hearts = GetHearts();
    WaitForPopup("PopupContinue");
    GetPlayer().GetConsumables().UpdateVirtualGoods({}, UserConsumables::Goods{{GoodType::UnlimitedHeart, 60}});
    TapPopup("Panel/No");
    WaitForPopup("PopupFail");
    EXPECT_FALSE(IsHeartBroken());
    EXPECT_EQ(GetHearts(), hearts);
}

// After the first tap on "No", the popup shows what else the player would lose.
TEST_F(LevelEndTest, GivingUpIsConfirmedTwiceIfMoreThanAHeartIsLost) {
    for (const bool hasMore : {false, true}) {
        Start(DrawRow("aabbccddeeff"));
        ContinuePUData data = Offer(SpecialType::Shuffle);
        if (hasMore) data.lossesBeforeFirstWin = 1;
        PopupManager::GetInstance().ShowPopup<PopupContinueNoShuffle>(Popup::OpenFlags::None, data);
        WaitForPopup("PopupContinueNoShuffle");
        TapPopup("Panel/No");
        if (hasMore) {
            Step(0.15);
            TapPopup("Panel/No");   // a double tap only answers the first question
            const auto no = PopupManager::GetInstance().GetCurrentPopup()->GetObject().Find("Panel/No");
            const auto finger = Play::FindTouchPoint(*no->GetComponent<Engine::Button>());
            ASSERT_TRUE(finger);
            Engine::Input::Press(*finger);   // a third tap, and the finger stays on the button until the question is visible
            Step(1);
            Engine::Input::Release(*finger);
        }
        Step(1);
        EXPECT_EQ(PopupManager::GetInstance().GetCurrentPopupName() == "PopupContinueNoShuffle", hasMore);
        if (hasMore) TapPopup("Panel/No");
        WaitForPopup("PopupFail");
    }
}

// The lesson gives the first shuffle for free. The countdown waits while the lesson runs.
TEST_F(LevelEndTest, FirstShuffleIsFreeOnlyIfItsLessonRuns) {
    FTUEManager& tutorials = *FTUEManager::GetInstance();
    GetConfiguration().ui.continuePopup.continueShowDuration.time = "00:00:10";
    GetPlayer().GetConsumables().GetGoodSetting(GoodType::PowerUpShuffle)->SetValue(0);
    for (const bool canBegin : {true, false}) {
        Start(DrawRow("aabbccddeeff"));
        tutorials.areTutorialsEnabled = true;
        PopupManager::GetInstance().ShowPopup<PopupContinue>(Popup::OpenFlags::None, Offer(SpecialType::Shuffle));
        WaitForPopup("PopupContinue");
        const auto panel = PopupManager::GetInstance().GetCurrentPopup()->GetObject().Find("Panel");
        EXPECT_EQ(tutorials.IsRunning(), canBegin);
        EXPECT_EQ(panel->Find("Countdown")->IsActive(), !canBegin);
        EXPECT_EQ(panel->Find("Yes/Label")->GetComponent<Engine::Text>()->GetText() == Translate("pu_continue_yes"), canBegin);
        tutorials.EndFTUE();
        tutorials.areTutorialsEnabled = false;
        // In the second round, the lesson can't start, because it can't point at a disabled button.
        panel->Find("Yes")->GetComponent<Engine::Button>()->SetInteractable(false);
        TapPopup("Panel/No");
        WaitForPopup("PopupFail");
    }
}

TEST_F(LevelEndTest, ShuffleOfTheLessonIsntTakenFromTheStock) {
    Start(DrawRow("aabbccddeeff"));
    GetPlayer().GetConsumables().GetGoodSetting(GoodType::PowerUpShuffle)->SetValue(3);
    FTUEManager::GetInstance()->areTutorialsEnabled = true;
    FTUEManager::GetInstance()->TryStartFTUE<StoneFTUE>({});   // still waits when the player has no moves left
    PopupManager::GetInstance().ShowPopup<PopupContinue>(Popup::OpenFlags::None, Offer(SpecialType::Shuffle));
    WaitForPopup("PopupContinue");
    Step(2);
    TapPopup("Panel/Yes");
    StepUntil([] { return !PopupManager::GetInstance().HasOpenPopup(); });
    EXPECT_EQ(GetPlayer().GetConsumables().GetPowerUpAmount(SpecialType::Shuffle), 3);
    FTUEManager::GetInstance()->areTutorialsEnabled = false;
}

TEST_F(LevelEndTest, ContinuingCostsAPowerUpOrGold) {
    struct Case {
        SpecialType type;
        int price, stock, gold, stockAfter, goldAfter;
        bool goesOn;
    };
    DataFramework::Get<AnalyticsDataDispatcher>()->onContinueUsed.Add<&OnContinueUsed>();
    DataFramework::Get<AnalyticsDataDispatcher>()->onContinueDeclined.Add<&OnContinueDeclined>();
    using enum SpecialType;
    const int bomb = GetPriceOf("bomb1").gold, shuffle = GetPriceOf("shuffle1").gold;
    for (const auto& [type, price, stock, gold, stockAfter, goldAfter, goesOn] :
         {Case{Bomb, bomb, 2, 100, 1, 100, true}, Case{Bomb, bomb, 0, bomb + 20, 0, 20, true},
          Case{Bomb, bomb, 0, bomb - 1, 0, bomb - 1, false}, Case{Shuffle, shuffle, 2, 200, 1, 200, true},
          Case{Shuffle, shuffle, 0, shuffle + 50, 0, 50, true}}) {
        Start(DrawRow("aabbccddeeff"));
        GetPlayer().GetConsumables().GetGoodSetting(*UserConsumables::GetPowerUpGoodType(type))->SetValue(stock);
        GetPlayer().GetConsumables().SetGold(gold);
        ContinuePUData data = Offer(type);
        data.continueUsedCount = 2;   // the player has already continued twice, with other power-ups
        used = nullptr;
        PopupManager::GetInstance().ShowPopup<PopupContinue>(Popup::OpenFlags::None, data);
        WaitForPopup("PopupContinue");
        const auto yes = PopupManager::GetInstance().GetCurrentPopup()->GetObject().Find("Panel/Yes");
        for (int tap = 0; tap < 2 && yes->IsActive(); ++tap) {
            TapAt(yes->GetTransform());
            Step(0.4);
        }
        Step(2);
        CloseMessages();
        EXPECT_EQ(GetPlayer().GetConsumables().GetPowerUpAmount(type), stockAfter);
        EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), goldAfter);
        EXPECT_EQ(PopupManager::GetInstance().GetCurrentPopupName() == "PopupContinue", !goesOn);
        ASSERT_EQ(used != nullptr, goesOn);
        if (goesOn) {
            EXPECT_EQ(used->GetCosts(), price);
            EXPECT_EQ(used->GetUsedCount(), 1);
            continue;
        }
        GetPlayer().GetConsumables().GetGoodSetting(GoodType::PowerUpBomb)->SetValue(1);   // must not appear in the report below
        TapPopup("Panel/No");
        WaitForPopup("PopupFail");
        EXPECT_EQ(declined->GetCosts(), price);   // the price at the time of the offer
        EXPECT_EQ(declined->GetPowerUpAmount(), 0);
    }
}

TEST_F(LevelEndTest, BackButtonDoesntGiveUpWhileTheShopIsAboutToOpen) {
    Start(DrawRow("aabbccddeeff"));
    GetPlayer().GetConsumables().SetGold(0);
    PopupManager::GetInstance().ShowPopup<PopupContinue>(Popup::OpenFlags::None, Offer(SpecialType::Bomb));
    WaitForPopup("PopupContinue");
    TapPopup("Panel/Yes");   // first, the gold counter shakes
    Step(0.3);
    Engine::Input::PressBack();
    Step(2);
    CloseMessages();
    EXPECT_EQ(PopupManager::GetInstance().GetCurrentPopupName(), "PopupContinue");
}

TEST_F(LevelEndTest, ContinuePopupCountsRemainingGoalsLikeTheLevel) {
    Start(DrawRow("aabbccddeeff"));
    ContinuePUData data = Offer(SpecialType::Bomb);
    data.tilesLeft = 14;   // two of these tiles are special
    data.matchGoalTilesLeft = 12;
    ContinuePUData other = data;
    other.teddyGoalTilesLeft = 2;
    other.trunksLeft = 1;
    PopupManager& popups = PopupManager::GetInstance();
    for (const auto& [shown, expected] : {std::pair(data, "Tiles 12 left, "), {other, "Teddies 2 left, Trunks 1 left, "}}) {
        popups.ShowPopup<PopupContinue>(Popup::OpenFlags::None, shown);
        WaitForPopup("PopupContinue");
        std::string goals;
        for (const auto& text : popups.GetCurrentPopup()->GetObject().Find("Panel/Left")->GetComponentsInChildren<Engine::Text>()) {
            goals += text->GetTransform().GetParent()->GetName() + " " + text->GetText() + ", ";
        }
        EXPECT_EQ(goals, expected);
        popups.ClearAllStack();
        Step(1);
    }
}

// All boosters are on sale on Saturdays. If the sale ends while the popup is open, the first tap only shows the new price.
TEST_F(LevelEndTest, BoosterSaleAppliesToContinuing) {
    const auto calendar = DataFramework::Get<EventManager>();
    const auto& events = calendar->GetParsedCorvexEvents();
    const auto sale = *std::ranges::find(events, "saturdaySale", &CorvexEvent::id);
    BoosterSaleSetting& setting = GetPlayer().GetProgress().GetEvent<BoosterSaleSetting>();
    UserConsumables& goods = GetPlayer().GetConsumables();
    for (const bool isOver : {false, true}) {
        Start(DrawRow("aabbccddeeff"));
        if (setting.IsAssigned()) calendar->DisableEvent(Placements::None, "", setting, sale.get());
        calendar->ActivateEvent(setting, *sale, Placements::None, "", true);
        goods.GetGoodSetting(GoodType::PowerUpBomb)->SetValue(0);
        goods.SetGold(1000);
        PopupManager::GetInstance().ShowPopup<PopupContinue>(Popup::OpenFlags::None, Offer(SpecialType::Bomb));
        WaitForPopup("PopupContinue");
        if (isOver) {
            calendar->DisableEvent(Placements::None, "", setting, sale.get());
            TapPopup("Panel/Yes");
            Step(1);
            EXPECT_EQ(goods.GetGold(), 1000);
        }
        TapPopup("Panel/Yes");
        WaitForPlayer();
        const std::string sold = isOver ? "bomb1" : "bombOnSale";
        EXPECT_EQ(goods.GetGold(), 1000 - GetPriceOf(sold).gold);
        EXPECT_EQ(goods.GetPowerUpAmount(SpecialType::Bomb), GetGoodsIn(sold)[GoodType::PowerUpBomb] - 1);
    }
}

TEST_F(LevelEndTest, ContinuePopupSellsTheGoodsThatItShows) {
    UserConsumables& goods = GetPlayer().GetConsumables();
    goods.SetGold(1000);
    for (const int count : {1, 2}) {   // for the same price
        Start(DrawRow("aabbccddeeff"));
        goods.GetGoodSetting(GoodType::PowerUpBomb)->SetValue(0);
        int& configuredCount = std::ranges::find(GetConfiguration().bundles, "bomb1", &Bundle::id)->goods[GoodType::PowerUpBomb];
        configuredCount = count;
        PopupManager::GetInstance().ShowPopup<PopupContinue>(Popup::OpenFlags::None, Offer(SpecialType::Bomb));
        WaitForPopup("PopupContinue");
        const auto sold = PopupManager::GetInstance().GetCurrentPopup()->GetObject().Find("Panel/Yes/Amount/Label");
        EXPECT_EQ(sold->GetComponent<Engine::Text>()->GetText(), fmt::format("x{}", count));
        configuredCount = 3;   // a new configuration arrives while the popup is open
        TapPopup("Panel/Yes");
        WaitForPlayer();
        EXPECT_EQ(goods.GetPowerUpAmount(SpecialType::Bomb), count - 1) << "the player uses one of them at once";
    }
}

TEST_F(LevelEndTest, LostLevelCanBeRetriedFromItsPopup) {
    StartTimed();
    TryAgain();
    EXPECT_FALSE(starter->leaveType);
    EXPECT_FALSE(IsOver());
    controller->QuitLevel();
    WaitForPopup("PopupFail");
    TapPopup("Panel/Retry");
    WaitForPopup("PopupPlay");
    TapPopup("Panel/CloseButton");
    StepUntil([this] { return starter->leaveType.has_value(); });
    EXPECT_EQ(starter->leaveType, LeaveLevelType::Lose);
}

TEST_F(LevelEndTest, RetryWithoutHeartsCountsAsAborted) {
    StartTimed();
    controller->QuitLevel();
    WaitForPopup("PopupFail");
    GetPlayer().GetConsumables().SetHearts(0);
    TapPopup("Panel/Retry");
    WaitForPopup("PopUpNewHearts");
    Engine::Input::PressBack();
    StepUntil([this] { return starter->leaveType.has_value(); });
    EXPECT_EQ(starter->leaveType, LeaveLevelType::AbortNoMoves);
}

TEST(LosingContentArea, LossesAreShownInTwoRowsFromFiveOn) {
    constexpr int firstRows[] = {0, 1, 2, 3, 4, 2, 3, 3, 3};
    for (int count = 0; count < std::ssize(firstRows); ++count) {
        EXPECT_EQ(LosingContentArea::GetFirstRowCount(count), firstRows[count]) << count;
    }
}

TEST_F(LevelEndTest, ClockStopsWhileTheAbortPopupIsOpen) {
    StartTimed();
    Step(0.5);
    controller->OnGoogleBackButtonPressed();
    WaitForPopup("PopupAbortLevel");
    Step(5);
    EXPECT_GT(GetModel().GetTimedSecondsLeft(), 1);
    TapPopup("Panel/No");
    WaitForPopup("PopupContinue");   // the clock runs again, and runs out
}

TEST_F(LevelEndTest, PauseMenuCanBeLeftAsSoonAsItHasArrived) {
    Start(DrawRow("aabb"));
    controller->GetPowerUpManager()->OnPauseButtonPressed();
    StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupPause"; });
    Step(0.5);
    TapPopup("Panel/Quit");
    WaitForPopup("PopupAbortLevel");
}

TEST_F(LevelEndTest, StayButtonOfTheAbortPopupIsGreen) {
    Start(DrawRow("aaaabb"));
    controller->OnGoogleBackButtonPressed();
    WaitForPopup("PopupAbortLevel");
    const auto stay = PopupManager::GetInstance().GetCurrentPopup()->GetObject().Find("Panel/No");
    EXPECT_EQ(stay->GetComponent<Engine::Image>()->GetSprite(), Engine::Sprite::Find("ui/button_green"));
}

TEST_F(LevelEndTest, AbortPopupOfATileSetLevelMentionsTheOnlyTry) {
    Start(DrawRow("aaaabb"));
    GetPlayer().GetConsumables().HandleLevelQuit(LeaveLevelType::Win);
    GetPlayer().GetNonPersistent().selectedTileSetId = 101;   // the default tile set has no background
    controller->StartLevel(level, std::make_shared<TileSetLevelContext>());
    Step(1);
    WaitForPlayer();
    controller->OnGoogleBackButtonPressed();
    WaitForPopup("PopupAbortLevel");
    const auto text = PopupManager::GetInstance().GetCurrentPopup()->GetObject().Find("Panel/Text")->GetComponent<Engine::Text>();
    EXPECT_EQ(text->GetText(), Translate("pu_leaveLevel_onlyTry"));
}

TEST_F(LevelEndTest, GameCanBeClosedWhileTheAbortPopupIsOpen) {   // the destructor of LevelTest closes the game
    StartTimed();
    controller->OnGoogleBackButtonPressed();
    WaitForPopup("PopupAbortLevel");
}

TEST_F(LevelEndTest, ClosingTheGameDuringALevelAsksOnce) {
    Start(DrawRow("aaaabb"));
    PlayMove();
    WaitForPlayer();
    EXPECT_TRUE(GameController::AskBeforeClosing());
    WaitForPopup("PopupAbortLevel");
    EXPECT_FALSE(GameController::AskBeforeClosing());
    TapPopup("Panel/No");
    Step(2);
    EXPECT_TRUE(GameController::AskBeforeClosing());
    WaitForPopup("PopupAbortLevel");
    TapPopup("Panel/Yes");
    EXPECT_TRUE(Engine::World::Get().IsQuitting());
}

// Levels get easier with each try. If the player leaves after only a few matches, this must not count as a try.
TEST_F(LevelEndTest, AbortedLevelCountsAsATryIfAThirdIsCleared) {
    for (const int matches : {1, 2}) {
        Start(DrawRow("aaaaaaaa"));
        for (int i = 0; i < matches; ++i) PlayMove();
        Step(2);
        controller->OnGoogleBackButtonPressed();
        WaitForPopup("PopupAbortLevel");
        TapPopup("Panel/Yes");
        WaitForPopup("PopupFail");
        EXPECT_EQ(GetRecord().GetRetries(), matches - 1);
        EXPECT_EQ(GetRecord().GetLoses(), matches);
        TapPopup("Panel/CloseButton");
        StepUntil([this] { return starter->leaveType.has_value(); });
    }
}

TEST_F(LevelEndTest, DartIsPutAwayWhenTheLevelEnds) {
    Start(DrawRow("aabb"));
    controller->OnSpecialButtonClicked(SpecialType::Dart);
    WaitForPlayer();
    EXPECT_TRUE(controller->GetPowerUpManager()->GetDart()->IsAiming());
    controller->QuitLevel();
    WaitForPopup("PopupFail");
    TapPopup("Panel/CloseButton");
    StepUntil([this] { return starter->leaveType.has_value(); });
    Start(DrawRow("aabb"));
    EXPECT_FALSE(controller->GetPowerUpManager()->GetDart()->IsAiming());
    PlayToWin();
}

}  // namespace Corvex::Zuzivaz

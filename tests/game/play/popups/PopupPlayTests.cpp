#include "engine/core/Clock.h"
#include "engine/graphics/Image.h"
#include "engine/input/Input.h"
#include "engine/scene/World.h"
#include "game/Prices.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/audio/AudioController.h"
#include "game/board/content/LevelContext.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/events/Challenges.h"
#include "game/events/EventManager.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/LevelTest.h"
#include "game/play/popups/PopupBoosterSale.h"
#include "game/play/popups/entry/PopupPlay.h"
#include "game/play/popups/entry/PreLevelBoosters.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/LuckyStreakSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"
#include "game/tutorials/EntryTutorials.h"
#include "game/tutorials/FTUEManager.h"
#include "game/widgets/help/HelpButton.h"

namespace Corvex::Zuzivaz {

using Popup::PopupManager;

class PopupPlayTest : public LevelTest {
protected:
    using Boosts = std::vector<BoostTypes>;

    PopupPlayTest() {
        GetPlayer().GetProgress().SetMaxLevel(30);   // so that all boosters are unlocked
        level = std::make_shared<LevelData>(DrawRow("oooo"));
        level->Init(0.5f, {0, 30}, 31);
    }

    static int GetStock(GoodType good) { return GetPlayer().GetConsumables().GetGoodSetting(good)->GetValue(); }
    static void SetStock(GoodType good, int count) { GetPlayer().GetConsumables().GetGoodSetting(good)->SetValue(count); }

    void Open() {
        BeginToOpen();
        WaitForPopup("PopupPlay");
    }
    void BeginToOpen() {
        PlayPUData data;
        data.level = level;
        data.levelNumber = "31";
        data.levelContext = std::make_shared<LevelContext>();
        data.onPlay = [this](auto, const auto& context, const Attention&) {
            played.push_back(context->boosts);
        };
        data.onClose = [closed = closed] { ++*closed; };   // shares `closed`, because the popup may close after the test
        PopupManager::GetInstance().ShowPopup<PopupPlay>(Popup::OpenFlags::None, data);
    }
    void WaitForPopup(const std::string& name) {
        StepUntil([&] { return PopupManager::GetInstance().GetCurrentPopupName() == name; });
        Step(1);
    }

    void TapSlowly(const std::string& path) {   // a click blocks all buttons for a moment
        TapPopup(path);
        Step(0.5);
    }

    std::vector<Boosts> played;   // boosters of each started level
    std::shared_ptr<int> closed = std::make_shared<int>(0);
};

TEST_F(PopupPlayTest, ChosenBoosterIsChargedOnce) {
    SetStock(GoodType::BoostBombs, 1);
    SetStock(GoodType::BoostScore, 2);
    Open();
    for (const char* slot : {"Bomb", "Combo", "Combo"}) TapSlowly(std::string("Panel/Boosters/Slots/") + slot);
    EXPECT_EQ(GetStock(GoodType::BoostBombs), 1);   // selected boosters stay in the stock until the level starts
    TapSlowly("Panel/Play");
    StepUntil([this] { return !played.empty(); });
    Step(2);
    EXPECT_EQ(played, (std::vector<Boosts>{{BoostTypes::TwoAdditionalBombs}}));
    EXPECT_EQ(GetStock(GoodType::BoostBombs), 0);
    EXPECT_EQ(GetStock(GoodType::BoostScore), 2);
    EXPECT_EQ(*closed, 0);
}

TEST_F(PopupPlayTest, UnlimitedBoosterIsNotCharged) {
    SetStock(GoodType::BoostBombs, 1);
    GetPlayer().GetConsumables().UpdateVirtualGoods({}, UserConsumables::Goods{{GoodType::UnlimitedBoostBomb, 60}});
    Open();
    TapSlowly("Panel/Play");
    StepUntil([this] { return !played.empty(); });
    EXPECT_EQ(played.back(), Boosts{BoostTypes::TwoAdditionalBombs});
    EXPECT_EQ(GetStock(GoodType::BoostBombs), 1);
}

TEST_F(PopupPlayTest, UnlimitedBoosterIsUsedOnlyWhileThePopupShowsIt) {
    for (const bool hasSlept : {false, true}) {
        GetPlayer().GetConsumables().UpdateVirtualGoods({}, UserConsumables::Goods{{GoodType::UnlimitedBoostBomb, 60}});
        played.clear();
        Open();
        Engine::Clock::Advance(7200);
        if (hasSlept) Engine::World::Get().SetFocus(true);
        const bool shines = Play::Find("PopupPlay/Panel/Boosters/Slots/Bomb")->GetComponent<InterfaceBoost>()->IsUnlimitedTime();
        EXPECT_EQ(shines, !hasSlept);
        TapPopup("Panel/Play");
        StepUntil([this] { return !played.empty(); });
        EXPECT_EQ(played.back(), Boosts(shines ? 1 : 0, BoostTypes::TwoAdditionalBombs));
        Step(3);
    }
}

TEST_F(PopupPlayTest, LuckyStreakSoundPlaysOnlyWhileThePopupIsOpen) {
    GetConfiguration().events = {Engine::Json::parse(R"({"type": "LuckyStreak", "id": "luck", "maxStreak": 2,
        "rankedRewards": [{"requiredWins": 1, "booster": "Hint"}, {"requiredWins": 2, "booster": "Bomb"}]})")};
    const auto calendar = DataFramework::Get<EventManager>();
    calendar->ParseEvents();
    LuckyStreakSetting& streak = GetPlayer().GetProgress().GetEvent<LuckyStreakSetting>();
    const auto event = calendar->GetEvent<LuckyStreak>([](const LuckyStreak&) { return true; });
    calendar->ActivateEvent(streak, *event, Placements::None, "", true);
    for (const bool stays : {true, false}) {
        streak.HandleLevelStart({}, *level);
        streak.HandleLevelQuit(LeaveLevelType::Win, {}, *level);
        BeginToOpen();
        StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupPlay"; });
        Step(0.4);
        if (!stays) TapPopup("Panel/CloseButton");
        const auto isHeard = [] {
            return AudioController::GetInstance().GetCurrentSoundEffect() == SoundEffectType::LuckyStreak_Reward;
        };
        EXPECT_EQ(Play::Happens(isHeard, 2), stays);
        if (stays) TapPopup("Panel/CloseButton");
        Step(3);
    }
}

// The pictures are loaded a little later than the popup.
TEST_F(PopupPlayTest, SouvenirsAreHiddenUntilTheirPicturesAreLoaded) {
    BeginToOpen();
    int shown = 0, plain = 0;
    StepUntil([&] {
        shown = 0;
        if (const auto row = Play::Find("PopupPlay/Panel/Souvenirs/Row")) {
            for (const auto& picture : row->GetComponentsInChildren<Engine::Image>()) {
                if (picture->GetName() != "Picture") continue;
                ++(picture->GetSprite() ? shown : plain);
            }
        }
        return shown == 3;
    });
    EXPECT_EQ(plain, 0);
}

TEST_F(PopupPlayTest, PlayButtonReactsToATouchAtOnce) {
    Open();
    const auto button = Play::Find("PopupPlay/Panel/Play");
    const auto finger = Play::FindTouchPoint(button->GetTransform());
    Engine::Input::Press(*finger);
    Step(0.1);
    EXPECT_LT(button->GetTransform().GetLocalScale().x, 0.97f);
    Engine::Input::Release(*finger);
}

TEST_F(PopupPlayTest, BoughtBoosterIsPaidAndUsedOnce) {
    for (const double patience : {0.0, 0.5, 3.0}) {   // the booster reaches its slot after about a second
        SetStock(GoodType::BoostHighlight, 0);
        GetPlayer().GetConsumables().SetGold(500);
        played.clear();
        Open();
        TapPopup("Panel/Boosters/Slots/Highlight");
        WaitForPopup("PopupBoosterSale");
        for (int tap = 0; tap < 2; ++tap) TapPopup("Panel/Buy");
        StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupPlay"; });
        Step(patience);
        TapPopup("Panel/Play");
        StepUntil([this] { return !played.empty(); });
        Step(3);
        EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), 500 - GetPriceOf("highlight3").gold);
        EXPECT_EQ(played, (std::vector<Boosts>{{BoostTypes::HighlightPlayableTiles}})) << patience;
        EXPECT_EQ(GetStock(GoodType::BoostHighlight), GetGoodsIn("highlight3")[GoodType::BoostHighlight] - 1);
        EXPECT_TRUE(PopupManager::GetInstance().IsClear());
    }
}

// The button that buys the booster appears where the player has tapped the slot.
TEST_F(PopupPlayTest, DoubleTapOnAnEmptySlotBuysNothing) {
    SetStock(GoodType::BoostBombs, 0);
    GetPlayer().GetConsumables().SetGold(500);
    Open();
    const Engine::Vector2 slot = Play::FindTouchPoint(Play::Find("PopupPlay/Panel/Boosters/Slots/Bomb")->GetTransform()).value();
    for (const double pause : {0.45, 1.0}) {
        Engine::Input::Tap(slot);
        Step(pause);
    }
    EXPECT_EQ(PopupManager::GetInstance().GetCurrentPopupName(), "PopupBoosterSale");
    EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), 500);
}

TEST_F(PopupPlayTest, SecondBoosterCanBeBoughtWhileTheFirstIsStillFlying) {
    for (const GoodType good : {GoodType::BoostHighlight, GoodType::BoostBombs}) SetStock(good, 0);
    GetPlayer().GetConsumables().SetGold(1000);
    Open();
    for (const char* slot : {"Highlight", "Bomb"}) {
        TapPopup(std::string("Panel/Boosters/Slots/") + slot);
        WaitForPopup("PopupBoosterSale");
        TapPopup("Panel/Buy");
        StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupPlay"; });
        Step(0.4);
    }
    Step(2);
    TapPopup("Panel/Play");
    StepUntil([this] { return !played.empty(); });
    EXPECT_EQ(played, (std::vector<Boosts>{{BoostTypes::HighlightPlayableTiles, BoostTypes::TwoAdditionalBombs}}));
}

TEST_F(PopupPlayTest, ClosingSalePopupSellsNothing) {
    SetStock(GoodType::BoostHighlight, 0);
    GetPlayer().GetConsumables().SetGold(0);
    Open();
    TapPopup("Panel/Boosters/Slots/Highlight");
    WaitForPopup("PopupBoosterSale");
    TapPopup("Panel/Buy");
    WaitForPopup("PopupMessage");   // the player has no gold, and there is no store
    GetPlayer().GetConsumables().SetGold(500);
    TapPopup("Panel/CloseButton");
    Step(0.4);   // otherwise, the next tap would count as a double tap
    const Engine::Transform& buy = PopupManager::GetInstance().GetCurrentPopup()->GetObject().Find("Panel/Buy")->GetTransform();
    TapPopup("Panel/CloseButton");   // the sale popup closes after the message
    StepUntil([&] { return TapAt(buy), PopupManager::GetInstance().GetCurrentPopupName() == "PopupPlay"; });
    EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), 500);
}

TEST_F(PopupPlayTest, HelpButtonWobblesUntilItWasUsedOnce) {
    Open();
    const Engine::Transform& help =
        PopupManager::GetInstance().GetCurrentPopup()->GetComponentInChildren<HelpButton>()->GetTransform();
    for (const bool isKnown : {false, true}) {
        GetPlayer().GetSettings().SetHelpClickedOnce(isKnown);
        Step(0.5);   // until the current wobble has ended
        const float atRest = help.GetLocalScale().x;
        EXPECT_EQ(Play::Happens([&] { return help.GetLocalScale().x > atRest * 1.05f; }, 3), !isKnown);
    }
}

// The sale lasts from Saturday 8:00 to Sunday 8:00 UTC.
TEST_F(PopupPlayTest, SalePriceAppliesFromTheFirstMinuteToTheLast) {
    GetPlayer().GetProgress().SetMaxEngagedLevel(31);
    SetStock(GoodType::BoostHighlight, 0);
    const Engine::UtcTime saturday = std::chrono::sys_days(std::chrono::year(2024) / 3 / 9) + std::chrono::hours(8);
    for (const auto& [minutes, product] : {std::pair{-1, "highlight3"}, {1, "highlightOnSale"}, {24 * 60 - 1, "highlightOnSale"},
                                           {24 * 60 + 1, "highlight3"}}) {
        Engine::Clock::Stop(saturday + std::chrono::minutes(minutes));
        GetPlayer().GetConsumables().SetGold(500);
        Open();
        TapPopup("Panel/Boosters/Slots/Highlight");
        WaitForPopup("PopupBoosterSale");
        TapPopup("Panel/Buy");
        EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), 500 - GetPriceOf(product).gold) << minutes;
        SetStock(GoodType::BoostHighlight, 0);
        StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupPlay"; });
        Step(3);
        TapSlowly("Panel/CloseButton");
        StepUntil([] { return !PopupManager::GetInstance().HasOpenPopup(); });
    }
}

TEST_F(PopupPlayTest, FlashlightAppearsFromItsFirstLevelOn) {
    GetPlayer().GetProgress().SetPlayedFTUEs({"UndoFTUE"});
    for (const auto& [index, isThere] : {std::pair{12, false}, {13, true}, {30, true}}) {
        level->Init(0.5f, {0, index}, index + 1);
        Open();
        const auto& popup = PopupManager::GetInstance().GetCurrentPopup();
        EXPECT_EQ(popup->GetObject().Find("Panel/Boosters/Slots/Highlight")->IsActive(), isThere) << index;
        TapSlowly("Panel/CloseButton");
        StepUntil([] { return !PopupManager::GetInstance().HasOpenPopup(); });
    }
}

TEST_F(PopupPlayTest, BoostersThatDontFitOnTheBoardAreLocked) {
    SetStock(GoodType::BoostBombs, 1);
    GetPlayer().GetConsumables().UpdateVirtualGoods({}, UserConsumables::Goods{{GoodType::UnlimitedBoostBunny, 60}});
    GetPlayer().GetConsumables().boosterComboAdWatched = true;
    level = std::make_shared<LevelData>(DrawRow("aabb"));   // boosters can't replace fixed faces
    level->Init(0.5f, {0, 30}, 31);
    Open();
    for (const char* slot : {"Highlight", "Bomb", "Dog", "Combo"}) {
        const auto place = Play::Find(std::string("PopupPlay/Panel/Boosters/Slots/") + slot);
        EXPECT_EQ(place->GetComponent<InterfaceBoost>()->IsLocked(), slot != std::string("Highlight")) << slot;
    }
    TapPopup("Panel/Play");
    StepUntil([this] { return !played.empty(); });
    EXPECT_EQ(played.back(), Boosts());
    EXPECT_TRUE(GetPlayer().GetConsumables().boosterComboAdWatched) << "the booster from the video is kept for the next level";
}

// Players who learn about the flashlight may tap twice by accident. Players who already know it can deselect it.
TEST_F(PopupPlayTest, FirstFlashlightCantBeDeselectedDuringItsLesson) {
    for (const bool isForced : {false, true}) {
        played.clear();
        Open();
        const auto boosters = PopupManager::GetInstance().GetCurrentPopup()->GetComponentInChildren<PreLevelBoosters>();
        boosters->OfferInTutorial(boosters->GetSlot(BoostTypes::HighlightPlayableTiles), isForced);
        for (int tap = 0; tap < 2; ++tap) TapSlowly("Panel/Boosters/Slots/Highlight");
        TapPopup("Panel/Play");
        StepUntil([this] { return !played.empty(); });
        EXPECT_EQ(played.back(), Boosts(isForced ? 1 : 0, BoostTypes::HighlightPlayableTiles));
        Step(3);
    }
}

// A lesson points at the bomb, and the player taps it again and again.
TEST_F(PopupPlayTest, HurriedTapsDontDeselectTheBoosterOfALesson) {
    Open();
    const auto boosters = PopupManager::GetInstance().GetCurrentPopup()->GetComponentInChildren<PreLevelBoosters>();
    InterfaceBoost& bomb = boosters->GetSlot(BoostTypes::TwoAdditionalBombs);
    boosters->OfferInTutorial(bomb);
    for (int tap = 0; tap < 4; ++tap, Step(0.2)) TapPopup("Panel/Boosters/Slots/Bomb");
    EXPECT_TRUE(bomb.IsSelected());
    Step(0.5);
    TapPopup("Panel/Boosters/Slots/Bomb");
    EXPECT_FALSE(bomb.IsSelected());
}

TEST_F(PopupPlayTest, BoostersCanBeChosenOnceTheLessonAboutGoldWasPlayed) {
    FTUEManager& tutorials = *FTUEManager::GetInstance();
    SetStock(GoodType::BoostBombs, 1);
    level->Init(0.5f, tutorials.GetLevelIndex<GoldFTUE>(), 17);
    tutorials.areTutorialsEnabled = true;
    for (const bool isKnown : {false, true}) {
        if (isKnown) tutorials.SaveAsPlayed("GoldFTUE", false);
        Open();
        EXPECT_EQ(tutorials.IsRunningFTUE<GoldFTUE>(), !isKnown);
        TapSlowly("Panel/Boosters/Slots/Bomb");
        EXPECT_EQ(Play::Find("PopupPlay/Panel/Boosters/Slots/Bomb")->GetComponent<InterfaceBoost>()->IsSelected(), isKnown);
        tutorials.EndFTUE();
        TapSlowly("Panel/CloseButton");
        StepUntil([] { return !PopupManager::GetInstance().HasOpenPopup(); });
    }
    tutorials.areTutorialsEnabled = false;
}

// If the popup has no slot for the bomb, the flashlight lesson starts instead of the bomb lesson, and the player gets no free bomb.
TEST_F(PopupPlayTest, NextLessonStartsIfTheFirstCannot) {
    FTUEManager& tutorials = *FTUEManager::GetInstance();
    GetPlayer().GetProgress().SetPlayedFTUEs({"UndoFTUE"});
    SetStock(GoodType::BoostBombs, 0);
    level->Init(0.5f, tutorials.GetLevelIndex<BombBoostFTUE>(), 16);
    for (const bool hasSlot : {true, false}) {
        tutorials.areTutorialsEnabled = true;
        Open();
        const auto boosters = PopupManager::GetInstance().GetCurrentPopup()->GetComponentInChildren<PreLevelBoosters>();
        InterfaceBoost& bomb = boosters->GetSlot(BoostTypes::TwoAdditionalBombs);
        EXPECT_EQ(tutorials.GetCurrentFTUEName(), hasSlot ? "BombBoostFTUE" : "HighlightPrelevelBoostFTUE");
        EXPECT_EQ(bomb.GetAmount(), hasSlot ? 1 : 0);
        tutorials.EndFTUE();
        tutorials.areTutorialsEnabled = false;
        bomb.GetObject().SetActive(false);   // in the second round, the bomb lesson can't start
        TapPopup("Panel/CloseButton");
        Step(3);
    }
}

// A lesson explains the unlimited bomb. Then the player leaves the game for two hours.
TEST_F(PopupPlayTest, BombFromALessonStaysFreeWhenUnlimitedTimeEnds) {
    FTUEManager& tutorials = *FTUEManager::GetInstance();
    SetStock(GoodType::BoostBombs, 0);
    GetPlayer().GetConsumables().UpdateVirtualGoods({}, UserConsumables::Goods{{GoodType::UnlimitedBoostBomb, 60}});
    tutorials.areTutorialsEnabled = true;
    Open();
    EXPECT_TRUE(tutorials.IsRunningFTUE<UnlimitedTimeBoostFTUE>());
    Engine::Clock::Advance(7200);
    Engine::World::Get().SetFocus(true);
    TapSlowly("Panel/Boosters/Slots/Bomb");
    EXPECT_TRUE(tutorials.HasPlayedFTUE<UnlimitedTimeBoostFTUE>());
    TapSlowly("Panel/Play");
    StepUntil([this] { return !played.empty(); });
    EXPECT_EQ(played.back(), Boosts{BoostTypes::TwoAdditionalBombs});
    tutorials.areTutorialsEnabled = false;
}

TEST_F(PopupPlayTest, ReplayedOldLevelsDontCountForTasks) {
    const int first = Challenges::GetMinLevel().levelIndex;
    for (const auto& [index, isBlocked] : {std::pair{first - 1, true}, {first, false}}) {
        level->Init(0.5f, {0, index}, index + 1);
        Open();
        EXPECT_EQ(Challenges::blockDailyChallengeProgress, isBlocked);
        const auto& popup = PopupManager::GetInstance().GetCurrentPopup();
        EXPECT_EQ(popup->GetObject().Find("Panel/Warning")->IsActiveSelf(), isBlocked);
        TapSlowly("Panel/CloseButton");
        StepUntil([] { return !PopupManager::GetInstance().HasOpenPopup(); });
    }
}

// In an experiment, players without a booster can buy a pack of three, or watch a video to get one.
TEST_F(PopupPlayTest, PackIsPaidOnceAndItsBoosterIsSelected) {
    auto& experiments = DataFramework::Get<GameConfigBehaviour>()->GetExperimentConfiguration();
    experiments.UpdateContent(R"({"experiments": [{"experimentName": "006_BundlePurchasing", "experimentGroup": "B"}]})");
    SetStock(GoodType::BoostHighlight, 0);
    GetPlayer().GetConsumables().SetGold(500);
    Open();
    TapPopup("Panel/Boosters/Slots/Highlight");
    WaitForPopup("PopupBuyBundles");
    const Engine::Transform& buy =
        PopupManager::GetInstance().GetCurrentPopup()->GetObject().Find("Panel/Ways/Buy")->GetTransform();
    for (int tap = 0; tap < 2; ++tap) TapAt(buy);
    WaitForPopup("PopupPlay");
    TapPopup("Panel/Play");
    StepUntil([this] { return !played.empty(); });
    EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), 500 - GetPriceOf("highlight3").gold);
    EXPECT_EQ(played, (std::vector<Boosts>{{BoostTypes::HighlightPlayableTiles}}));
    EXPECT_EQ(GetStock(GoodType::BoostHighlight), GetGoodsIn("highlight3")[GoodType::BoostHighlight] - 1);
    experiments.UpdateContent("");
}

TEST_F(PopupPlayTest, SalePopupWithoutAProductDoesntOpen) {
    Open();
    std::vector<bool> answers;
    PopupBoosterSaleData data;
    data.boosterBundleId = "unheard of";
    data.onFinish = [&](bool isBought) { answers.push_back(isBought); };
    PopupManager::GetInstance().ShowPopup<PopupBoosterSale>(Popup::OpenFlags::None, data);
    Step(2);
    EXPECT_EQ(answers, std::vector{false});
    EXPECT_EQ(PopupManager::GetInstance().GetCurrentPopupName(), "PopupPlay");
    EXPECT_FALSE(errors.empty());   // the missing product is logged
    errors.clear();
}

}  // namespace Corvex::Zuzivaz

#include "engine/core/Clock.h"
#include "engine/graphics/Image.h"
#include "engine/input/Input.h"
#include "engine/scene/World.h"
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
        GetPlayer().GetProgress().SetMaxLevel(30);   // all boosters are known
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
            charged = context->boostsFromStock;
        };
        data.onClose = [closed = closed] { ++*closed; };   // also when the test is over
        PopupManager::GetInstance().ShowPU<PopupPlay>(Popup::OpenFlags::None, data);
    }
    void WaitForPopup(const std::string& name) {
        StepUntil([&] { return PopupManager::GetInstance().GetCurrentPopupName() == name; });
        Step(1);
    }

    void TapSlowly(const std::string& path) {   // a click blocks all buttons for a moment
        TapPopup(path);
        Step(0.5);
    }

    std::vector<Boosts> played;   // what each started level was given
    Boosts charged;               // and what the last one took for it
    std::shared_ptr<int> closed = std::make_shared<int>(0);
};

TEST_F(PopupPlayTest, WhatIsChosenIsChargedOnce) {
    SetStock(GoodType::BoostBombs, 1);
    SetStock(GoodType::BoostScore, 2);
    Open();
    for (const char* slot : {"Bomb", "Combo", "Combo"}) TapSlowly(std::string("Panel/Boosters/Slots/") + slot);
    EXPECT_EQ(GetStock(GoodType::BoostBombs), 1);   // it may still be put back
    TapSlowly("Panel/Play");
    StepUntil([this] { return !played.empty(); });
    Step(2);
    EXPECT_EQ(played, (std::vector<Boosts>{{BoostTypes::TwoAdditionalBombs}}));
    EXPECT_EQ(charged, played.back());
    EXPECT_EQ(GetStock(GoodType::BoostBombs), 0);
    EXPECT_EQ(GetStock(GoodType::BoostScore), 2);
    EXPECT_EQ(*closed, 0);
}

TEST_F(PopupPlayTest, WhatIsUnlimitedIsNotCharged) {
    SetStock(GoodType::BoostBombs, 1);
    GetPlayer().GetConsumables().UpdateVirtualGoods({}, UserConsumables::Goods{{GoodType::UnlimitedBoostBomb, 60}});
    Open();
    TapSlowly("Panel/Play");
    StepUntil([this] { return !played.empty(); });
    EXPECT_EQ(played.back(), Boosts{BoostTypes::TwoAdditionalBombs});
    EXPECT_EQ(charged, Boosts());
    EXPECT_EQ(GetStock(GoodType::BoostBombs), 1);
}

TEST_F(PopupPlayTest, WhatShinesComesAlongAndNothingElse) {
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

TEST_F(PopupPlayTest, ALuckyStreakIsHeardOnlyWhereItIsSeen) {
    GetConfiguration().events = {Engine::Json::parse(R"({"type": "LuckyStreak", "id": "luck", "maxStreak": 2,
        "rankedRewards": [{"requiredWins": 1, "booster": "Hint"}, {"requiredWins": 2, "booster": "Bomb"}]})")};
    const auto calendar = DataFramework::Get<EventManager>();
    calendar->ParseEvents();
    LuckyStreakSetting& streak = GetPlayer().GetProgress().GetEvent<LuckyStreakSetting>();
    calendar->ActivateEvent(streak, *calendar->GetEvent<LuckyStreak>([](const LuckyStreak&) { return true; }), Placements::None, "", true);
    for (const bool stays : {true, false}) {
        streak.HandleLevelStart({}, *level);
        streak.HandleLevelQuit(LeaveLevelType::Win, {}, *level);
        BeginToOpen();
        StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupPlay"; });
        Step(0.4);
        if (!stays) TapPopup("Panel/CloseButton");
        const auto isHeard = [] { return AudioController::GetInstance().GetCurrentSoundEffect() == SoundEffectType::LuckyStreak_Reward; };
        EXPECT_EQ(Play::Happens(isHeard, 2), stays);
        if (stays) TapPopup("Panel/CloseButton");
        Step(3);
    }
}

// Their pictures come a little later than the popup.
TEST_F(PopupPlayTest, SouvenirsAreNeverPlainSquares) {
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

TEST_F(PopupPlayTest, ItsButtonAnswersATouchAtOnce) {
    Open();
    const auto button = Play::Find("PopupPlay/Panel/Play");
    const auto finger = Play::FindTouchPoint(button->GetTransform());
    Engine::Input::Press(*finger);
    Step(0.1);
    EXPECT_LT(button->GetTransform().GetLocalScale().x, 0.97f);
    Engine::Input::Release(*finger);
}

// Also by who doesn't wait until the popup with the purchase has gone.
TEST_F(PopupPlayTest, WhatIsBoughtIsPaidAndUsedOnce) {
    for (const double patience : {0.0, 3.0}) {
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
        EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), 500 - 165);
        const Boosts expected(patience > 0 ? 1 : 0, BoostTypes::HighlightPlayableTiles);
        EXPECT_EQ(played, std::vector<Boosts>{expected});
        EXPECT_EQ(GetStock(GoodType::BoostHighlight), 3 - std::ssize(expected));
        EXPECT_TRUE(PopupManager::GetInstance().IsClear());
    }
}

TEST_F(PopupPlayTest, ASaleThatIsClosingSellsNothing) {
    SetStock(GoodType::BoostHighlight, 0);
    GetPlayer().GetConsumables().SetGold(0);
    Open();
    TapPopup("Panel/Boosters/Slots/Highlight");
    WaitForPopup("PopupBoosterSale");
    TapPopup("Panel/Buy");
    WaitForPopup("PopupMessage");   // there is no gold, and no store
    GetPlayer().GetConsumables().SetGold(500);
    TapPopup("Panel/CloseButton");
    Step(0.25);
    const Engine::Transform& buy = PopupManager::GetInstance().GetCurrentPopup()->GetObject().Find("Panel/Buy")->GetTransform();
    TapPopup("Panel/CloseButton");   // it goes once the message has
    StepUntil([&] { return TapAt(buy), PopupManager::GetInstance().GetCurrentPopupName() == "PopupPlay"; });
    EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), 500);
}

TEST_F(PopupPlayTest, HelpWobblesUntilItWasOpenedOnce) {
    Open();
    const Engine::Transform& help =
        PopupManager::GetInstance().GetCurrentPopup()->GetComponentInChildren<HelpButton>()->GetTransform();
    for (const bool isKnown : {false, true}) {
        GetPlayer().GetSettings().SetHelpClickedOnce(isKnown);
        const float atRest = help.GetLocalScale().x;
        EXPECT_EQ(Play::Happens([&] { return help.GetLocalScale().x > atRest * 1.05f; }, 3), !isKnown);
    }
}

// From eight on Saturday to eight on Sunday, whenever he has played last.
TEST_F(PopupPlayTest, ASaleHoldsFromItsFirstMinuteToItsLast) {
    GetPlayer().GetProgress().SetMaxEngagedLevel(31);
    SetStock(GoodType::BoostHighlight, 0);
    const Engine::UtcTime saturday = std::chrono::sys_days(std::chrono::year(2024) / 3 / 9) + std::chrono::hours(8);
    for (const auto& [minutes, price] : {std::pair{-1, 165}, {1, 115}, {24 * 60 - 1, 115}, {24 * 60 + 1, 165}}) {
        Engine::Clock::Stop(saturday + std::chrono::minutes(minutes));
        GetPlayer().GetConsumables().SetGold(500);
        Open();
        TapPopup("Panel/Boosters/Slots/Highlight");
        WaitForPopup("PopupBoosterSale");
        TapPopup("Panel/Buy");
        EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), 500 - price) << minutes;
        SetStock(GoodType::BoostHighlight, 0);
        StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupPlay"; });
        Step(3);
        TapSlowly("Panel/CloseButton");
        StepUntil([] { return !PopupManager::GetInstance().HasOpenPu(); });
    }
}

TEST_F(PopupPlayTest, TheFlashlightIsThereFromItsOwnLevelOn) {
    GetPlayer().GetProgress().SetPlayedFTUEs({"UndoFTUE"});
    for (const auto& [index, isThere] : {std::pair{12, false}, {13, true}, {30, true}}) {
        level->Init(0.5f, {0, index}, index + 1);
        Open();
        const auto& popup = PopupManager::GetInstance().GetCurrentPopup();
        EXPECT_EQ(popup->GetObject().Find("Panel/Boosters/Slots/Highlight")->IsActive(), isThere) << index;
        TapSlowly("Panel/CloseButton");
        StepUntil([] { return !PopupManager::GetInstance().HasOpenPu(); });
    }
}

TEST_F(PopupPlayTest, WhatTheBoardCantHoldIsNotOffered) {
    SetStock(GoodType::BoostBombs, 1);
    GetPlayer().GetConsumables().UpdateVirtualGoods({}, UserConsumables::Goods{{GoodType::UnlimitedBoostBunny, 60}});
    GetPlayer().GetConsumables().boosterComboAdWatched = true;
    level = std::make_shared<LevelData>(DrawRow("aabb"));   // its faces are fixed
    level->Init(0.5f, {0, 30}, 31);
    Open();
    for (const char* slot : {"Highlight", "Bomb", "Dog", "Combo"}) {
        const auto place = Play::Find(std::string("PopupPlay/Panel/Boosters/Slots/") + slot);
        EXPECT_EQ(place->GetComponent<InterfaceBoost>()->IsLocked(), slot != std::string("Highlight")) << slot;
    }
    TapPopup("Panel/Play");
    StepUntil([this] { return !played.empty(); });
    EXPECT_EQ(played.back(), Boosts());
    EXPECT_TRUE(GetPlayer().GetConsumables().boosterComboAdWatched) << "it waits for the next level";
}

// Whoever learns about it may tap twice.
TEST_F(PopupPlayTest, TheFirstFlashlightStaysChosen) {
    for (const bool isForced : {false, true}) {
        played.clear();
        Open();
        const auto boosters = PopupManager::GetInstance().GetCurrentPopup()->GetComponentInChildren<PreLevelBoosters>();
        boosters->Teach(boosters->GetSlot(BoostTypes::HighlightPlayableTiles), isForced);
        for (int tap = 0; tap < 2; ++tap) TapSlowly("Panel/Boosters/Slots/Highlight");
        TapPopup("Panel/Play");
        StepUntil([this] { return !played.empty(); });
        EXPECT_EQ(played.back(), Boosts(isForced ? 1 : 0, BoostTypes::HighlightPlayableTiles));
        Step(3);
    }
}

// And gives nothing away if it can't begin.
TEST_F(PopupPlayTest, OneLessonLeavesItsTurnToTheNext) {
    FTUEManager& tutorials = *FTUEManager::GetInstance();
    GetPlayer().GetProgress().SetPlayedFTUEs({"UndoFTUE"});
    SetStock(GoodType::BoostBombs, 0);
    level->Init(0.5f, tutorials.GetLevelIndex<BombBoostFTUE>(), 16);
    for (const bool hasSlot : {true, false}) {
        tutorials.isTeaching = true;
        Open();
        const auto boosters = PopupManager::GetInstance().GetCurrentPopup()->GetComponentInChildren<PreLevelBoosters>();
        InterfaceBoost& bomb = boosters->GetSlot(BoostTypes::TwoAdditionalBombs);
        EXPECT_EQ(tutorials.GetCurrentFTUEName(), hasSlot ? "BombBoostFTUE" : "HighlightPrelevelBoostFTUE");
        EXPECT_EQ(bomb.GetAmount(), hasSlot ? 1 : 0);
        tutorials.EndFTUE();
        tutorials.isTeaching = false;
        bomb.GetObject().SetActive(false);   // the next time
        TapPopup("Panel/CloseButton");
        Step(3);
    }
}

// He is told that the bomb is his while its clock runs, and lets the phone lie for two hours.
TEST_F(PopupPlayTest, WhatALessonShowsHimIsHis) {
    FTUEManager& tutorials = *FTUEManager::GetInstance();
    SetStock(GoodType::BoostBombs, 0);
    GetPlayer().GetConsumables().UpdateVirtualGoods({}, UserConsumables::Goods{{GoodType::UnlimitedBoostBomb, 60}});
    tutorials.isTeaching = true;
    Open();
    EXPECT_TRUE(tutorials.IsRunningFTUE<UnlimitedTimeBoostFTUE>());
    Engine::Clock::Advance(7200);
    Engine::World::Get().SetFocus(true);
    TapSlowly("Panel/Boosters/Slots/Bomb");
    EXPECT_TRUE(tutorials.HasPlayedFTUE<UnlimitedTimeBoostFTUE>());
    TapSlowly("Panel/Play");
    StepUntil([this] { return !played.empty(); });
    EXPECT_EQ(played.back(), Boosts{BoostTypes::TwoAdditionalBombs});
    tutorials.isTeaching = false;
}

TEST_F(PopupPlayTest, OldLevelsPlayedAgainCountForNoTask) {
    const int first = Challenges::GetMinLevel().levelIndex;
    for (const auto& [index, isBlocked] : {std::pair{first - 1, true}, {first, false}}) {
        level->Init(0.5f, {0, index}, index + 1);
        Open();
        EXPECT_EQ(Challenges::blockDailyChallengeProgress, isBlocked);
        const auto& popup = PopupManager::GetInstance().GetCurrentPopup();
        EXPECT_EQ(popup->GetObject().Find("Panel/Warning")->IsActiveSelf(), isBlocked);
        TapSlowly("Panel/CloseButton");
        StepUntil([] { return !PopupManager::GetInstance().HasOpenPu(); });
    }
}

// Some players are offered a pack instead, or a few for a video.
TEST_F(PopupPlayTest, APackIsPaidOnceAndThenChosen) {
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
    EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), 500 - 165);
    EXPECT_EQ(played, (std::vector<Boosts>{{BoostTypes::HighlightPlayableTiles}}));
    EXPECT_EQ(GetStock(GoodType::BoostHighlight), 2);
    experiments.UpdateContent("");
}

TEST_F(PopupPlayTest, NothingToSellLeavesThePopupBelowOpen) {
    Open();
    std::vector<bool> answers;
    PopupBoosterSaleData data;
    data.boosterBundleId = "unheard of";
    data.onFinish = [&](bool isBought) { answers.push_back(isBought); };
    PopupManager::GetInstance().ShowPU<PopupBoosterSale>(Popup::OpenFlags::None, data);
    Step(2);
    EXPECT_EQ(answers, std::vector{false});
    EXPECT_EQ(PopupManager::GetInstance().GetCurrentPopupName(), "PopupPlay");
    EXPECT_FALSE(errors.empty());   // it is told
    errors.clear();
}

}  // namespace Corvex::Zuzivaz

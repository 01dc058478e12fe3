#include "game/debug/DebugMenu.h"

#include "engine/core/Clock.h"
#include "engine/input/Input.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Templates.h"
#include "engine/scene/World.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/InputField.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/segmentation/SegmentationData.h"
#include "game/debug/DebugGoods.h"
#include "game/debug/DebugInfoItem.h"
#include "game/debug/DevelopmentRun.h"
#include "game/debug/SegmentationDump.h"
#include "game/debug/TypedDays.h"
#include "game/debug/tabs/DebugSegmentationInfo.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/LevelTest.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/state/events/LuckyWheelSetting.h"
#include "game/state/liveops/MicroEventsSetting.h"
#include "game/state/liveops/OffersSetting.h"
#include "game/state/liveops/SegmentationSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"
#include "game/tutorials/FTUEManager.h"
#include "game/tutorials/PowerUpTutorials.h"

namespace Corvex {

struct DebugTabThatFails : DebugMenuTab {
    void Init(DebugMenu&) override { throw std::runtime_error("no tab"); }
};
REGISTER_COMPONENT(DebugTabThatFails)

class DebugMenuTest : DevelopmentRun, public Zuzivaz::LevelTest {
protected:
    static void Type(const char* path, const char* text) { Play::Find(path)->GetComponent<Engine::InputField>()->SetText(text); }
};

TEST_F(DebugMenuTest, TestersCanSetGoodsAndProgressAndPlayOn) {
    Play::Tap("SafeArea/Open");
    Play::For(1);
    Type("Pages/Main/Rows/Controls/City", "0");   // 0 is invalid, and counts as the first city
    Type("Pages/Main/Rows/Controls/Level", "7");
    Play::Tap("Pages/Main/Rows/Controls/Jump");
    EXPECT_EQ(GetPlayer().GetProgress().GetMax(), (WorldLevelIndex{0, 6}));

    Play::For(1);
    Play::Tap("Tabs/Goods");
    for (const char* amount : {"500", "99999999999", "many"}) {   // the last two are invalid and change nothing
        Type("Pages/Goods/Rows/Controls/Amount", amount);
        Play::Find("Pages/Goods/Rows/Controls/Good")->GetComponent<Engine::Dropdown>()->SetValue(11);
        Play::For(1);
        Play::Tap("Pages/Goods/Rows/Controls/Set");
        EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), 500) << amount;
    }
    for (const char* tab : {"Tabs/Events", "Tabs/Saves", "Tabs/Main", "Tabs/Close"}) {
        Play::For(1);
        Play::Tap(tab);
    }
    EXPECT_FALSE(Play::IsShown("SafeArea/Menu"));
    Start(DrawRow("aabb"));
    PlayToWin();
}

TEST_F(DebugMenuTest, TestersCanSkipToTheEndOfContent) {
    Play::Tap("SafeArea/Open");
    Play::For(1);
    Play::Tap("Tabs/Cruise");
    Play::For(1);
    Play::Tap("Pages/Cruise/Rows/Controls/Enter");
    UserProgress& progress = GetPlayer().GetProgress();
    EXPECT_EQ(progress.GetCurrentWorld().GetWorldId(), WorldLevelIndex::endOfContentWorld);
    for (const auto& [typed, levels] : {std::pair("12", 12), {"5", 12}, {"5000", 1000}}) {
        Type("Pages/Cruise/Rows/Controls/Level", typed);
        Play::For(1);
        Play::Tap("Pages/Cruise/Rows/Controls/SetLevel");
        EXPECT_EQ(progress.GetEOCWorld().GetEOCLevelIndex().GetValue(), levels) << typed;
    }
}

TEST_F(DebugMenuTest, TestersCanSetLivesAndGetAGoldenSpin) {
    UserConsumables& owned = GetPlayer().GetConsumables();
    owned.RefillHearts();
    owned.SetLastHeartAt(Engine::Clock::GetUtc() - std::chrono::hours(5));   // the lives have been full for hours
    Play::Tap("SafeArea/Open");
    Play::For(1);
    Play::Tap("Pages/Main/Rows/Controls/GoldenSpin");
    EXPECT_TRUE(GetPlayer().GetProgress().GetEvent<LuckyWheelSetting>().GetPurchasedGoldenSpin());
    Play::For(1);
    Play::Tap("Tabs/Goods");
    Type("Pages/Goods/Rows/Controls/Amount", "1");
    Play::Find("Pages/Goods/Rows/Controls/Good")->GetComponent<Engine::Dropdown>()->SetValue(8);
    Play::For(1);
    Play::Tap("Pages/Goods/Rows/Controls/Set");
    Play::For(1);
    EXPECT_EQ(owned.GetHearts(), 1);
}

TEST_F(DebugMenuTest, BackKeyClosesTheDebugMenuAndNothingBelow) {
    Start(DrawRow("aabb"));
    const auto pressBack = [] {
        Engine::Input::PressBack();
        Play::For(1);
        return Popup::PopupManager::GetInstance().HasOpenPopup();   // the popup that asks about leaving the level
    };
    Play::Tap("SafeArea/Open");
    Play::For(1);
    Play::Tap("Tabs/Log");
    EXPECT_FALSE(pressBack());
    EXPECT_FALSE(Play::IsShown("Menu/Console"));
    EXPECT_TRUE(Play::IsShown("SafeArea/Menu"));
    EXPECT_FALSE(pressBack());
    EXPECT_FALSE(Play::IsShown("SafeArea/Menu"));
    EXPECT_TRUE(pressBack());
}

TEST_F(DebugMenuTest, DebugMenuOpensDuringATutorial) {
    auto& tutorials = *FTUEManager::GetInstance();
    tutorials.areTutorialsEnabled = true;
    const auto& notice = Zuzivaz::ShowNotice("Shall we go on?");
    Play::For(1);
    ASSERT_TRUE(tutorials.TryStartFTUE<ContinueFTUE>([&](ContinueFTUE& tutorial) {
        tutorial = {notice.GetObject().Find("Panel/CloseButton")->GetComponent<Engine::Button>(), Zuzivaz::SpecialType::Bomb, true};
    }));
    Play::For(2);
    Play::Tap("SafeArea/Open");
    Play::For(1);
    EXPECT_TRUE(Play::IsShown("SafeArea/Menu"));
    Play::Tap("Tabs/Close");
    EXPECT_FALSE(Play::IsShown("SafeArea/Menu"));
}

// The server often sends the same calendar again. Then the game has new records of all events.
TEST_F(DebugMenuTest, TestersCanStopAnEventAfterTheCalendarWasSentAgain) {
    Play::Tap("SafeArea/Open");
    Play::For(1);
    Play::Tap("Tabs/Events");
    const auto event = Play::Find("Pages/Events")->GetComponentInChildren<DebugInfoRow>();
    event->Activate();   // closes the menu
    DataFramework::Get<GameConfigBehaviour>()->documentsReplaced();
    Play::For(1);
    Play::Tap("SafeArea/Open");
    EXPECT_TRUE(event->GetObject().Find("Head/Stop")->GetComponent<Engine::Button>()->IsInteractable());
}

TEST_F(DebugMenuTest, OpeningTheDebugMenuDoesNotChangeOffersOrTasks) {
    GetPlayer().GetSettings().GetOffers().Reset();
    GetPlayer().GetSettings().GetMicroEvents().Reset();
    Engine::World::Get().FindComponent<DebugMenu>()->OpenDebugMenu();   // opens the menu before the next frame assigns the offers
    for (const CorvexOffer& offer : GetConfiguration().offers) {
        EXPECT_FALSE(GetPlayer().GetSettings().GetOffers()[offer].IsAssigned()) << offer.id;
    }
    for (const MicroEvent& task : GetConfiguration().microEvents) {
        EXPECT_FALSE(GetPlayer().GetSettings().GetMicroEvents()[task].IsAssigned()) << task.id;
    }
}

TEST_F(DebugMenuTest, OfferStartedByATesterRunsForFiveMinutes) {
    auto& offers = GetConfiguration().offers;
    offers[3].end = {};
    Play::Tap("SafeArea/Open");
    Play::For(1);
    Play::Tap("Tabs/Offers");
    const auto rows = Play::Find("Pages/Offers")->GetComponentsInChildren<DebugInfoRow>();
    for (int i = 0; i < 4; ++i) rows[i]->Activate();
    OffersSetting& states = GetPlayer().GetSettings().GetOffers();
    for (int i = 0; i < 4; ++i) EXPECT_EQ(states[offers[i]].IsActive(offers[i]), i == 0 || i == 3) << offers[i].id;
    EXPECT_EQ(states[offers[3]].GetEndTimestamp(offers[3]), Engine::Clock::GetUnixMilliseconds() + 300'000);
    rows[3]->Deactivate();
    EXPECT_FALSE(states[offers[3]].ActivatedBefore());
}

TEST_F(DebugMenuTest, TestersCanChangeSegmentationValues) {
    Play::Tap("SafeArea/Open");
    Play::For(1);
    Play::Tap("Tabs/Player");
    const auto find = [](const std::string& name) -> Engine::SceneObject& {
        for (const auto& row : Play::Find("Pages/Player/Rows/List")->GetComponentsInChildren<DebugSegmentationInfo>()) {
            const std::string shown = row->GetObject().Find("Head/Name")->GetComponent<Engine::Text>()->GetText();
            if (shown.starts_with(name + " ")) return row->GetObject();
        }
        throw std::runtime_error(name);
    };
    const auto getValue = [&](const std::string& name) {
        return find(name).Find("Head/Value")->GetComponent<Engine::Text>()->GetText();
    };
    const struct {
        const char *name, *typed, *value, *follows = nullptr, *followingValue = "";
    } cases[] = {
        {"TotalTier", "7", "7"},
        {"TotalTier", "many", "7"},
        {"TotalTier", "99999999999", "7"},
        {"DynamicTier", "3", "3"},
        {"DaysSinceAccountCreation", "2.5", "2.500"},
        {"DaysSinceAccountCreation", "3,5", "3.500"},
        {"DaysSinceAccountCreation", "nan", "3.500"},
        {"LastBoughtBundleId", "starterPack", "starterPack"},
        {"BoughtBundleId", "one, two", "Count: 2"},
        {"BoughtBundleId", " , ", "Count: 2"},
        {"LevelsWonLastDays", "3, 5", "Count: 2", "LevelsLast3d", "8"},
        {"LastTiers", "5 x 7", "Count: 2", "AvgTier3", "6"},
    };
    for (const auto& [name, typed, value, follows, followingValue] : cases) {
        find(name).Find("Details/Controls/Typed")->GetComponent<Engine::InputField>()->SetText(typed);
        find(name).GetComponent<DebugSegmentationInfo>()->Set();
        EXPECT_EQ(getValue(name), value) << name << ' ' << typed;
        if (follows) EXPECT_EQ(getValue(follows), followingValue) << name;
    }
    Play::For(0.1);
    for (const char* name : {"BoughtBundleId", "LevelsWonLastDays", "LastTiers"}) {
        find(name).Find("Details/Entries")->GetComponentInChildren<DebugListEntry>(true)->Remove();
        EXPECT_EQ(getValue(name), "Count: 1");
    }
    EXPECT_EQ(GetPlayer().GetSettings().GetSegmentation().GetBoughtBundleId(), std::vector<std::string>{"two"});
    EXPECT_EQ(getValue("AvgTier3"), "7") << "the newest entry must be removed first";

    Play::For(1);
    Play::Tap("Pages/Player/Rows/Controls/Reset");
    for (const auto& each : cases) {
        const std::string value = getValue(each.name);
        EXPECT_TRUE(value.empty() || value.starts_with("0") || value == "Count: 0") << each.name << ' ' << value;
    }
}

TEST_F(DebugMenuTest, DebugMenuOpensEvenIfATabFails) {
    const auto copy = Engine::Templates::Copy(Engine::Templates::Get("DebugMenu"));
    copy->Find("Screen/SafeArea/Menu/Pages/Level")->AddComponent<DebugTabThatFails>();
    Engine::SceneObject& menu = Engine::SceneObject::Instantiate(*copy);
    menu.GetComponent<DebugMenu>()->OpenDebugMenu();
    EXPECT_TRUE(menu.Find("Screen/SafeArea/Menu")->IsActive());
    ASSERT_EQ(errors.size(), 1);
    EXPECT_NE(errors[0].find("no tab"), std::string::npos) << errors[0];
    errors.clear();
}

TEST(DebugMenu, PlayersNeverSeeTheDebugMenu) {
    DataFramework::GetInstance()->Init();
    Play::For(0.1);
    EXPECT_FALSE(Engine::World::Get().FindComponent<DebugMenu>(true));
    Engine::SceneObject::Instantiate("DebugMenu");
    Play::For(0.1);
    EXPECT_FALSE(Engine::World::Get().FindComponent<DebugMenu>(true));
    Engine::World::Reset();
}

TEST(DebugMenu, MissingGoodsAreCounted) {
    const struct {
        GoodType type;
        int amount;
        double held;
        int missing;
    } cases[] = {
        {GoodType::Gold, 500, 1200, -700},       {GoodType::Gold, 500, 0, 500},          {GoodType::Gold, -5, 3, -3},
        {GoodType::UnlimitedHeart, 10, 210, 6},  {GoodType::UnlimitedHeart, 0, 120, -2}, {GoodType::UnlimitedHeart, 3, -900, 3},
    };
    for (const auto& [type, amount, held, missing] : cases) {
        EXPECT_EQ(GetMissingGoods(type, amount, held), missing) << amount << " of " << held;
    }
}

TEST(DebugMenu, WonLevelsAreReadFromTypedText) {
    using namespace std::chrono;
    constexpr sys_days today = January / 5 / 2020, oldest = January / 2 / 2020;
    const struct {
        const char *day, *counts;
        std::optional<sys_days> oldest;
        WonLevels won;
    } cases[] = {
        {"5", "3", {}, {{today, 3}}},
        {"15", "3", {}, {{sys_days(December / 15 / 2019), 3}}},
        {"5-1", "3", {}, {{today, 3}}},
        {"6-1", "3", {}, {{sys_days(January / 6 / 2019), 3}}},
        {"06-01-2020", "3", {}, {{sys_days(January / 6 / 2020), 3}}},
        {"1577836800000", "3", {}, {{sys_days(January / 1 / 2020), 3}}},
        {" ", "4 x, 6", {}, {{today - days(1), 4}, {today - days(3), 6}}},
        {"", "4", oldest, {{oldest - days(1), 4}}},
        {"0", "3", {}, {}}, {"31-11", "3", {}, {}}, {"1-13", "3", {}, {}}, {"5", "many", {}, {}}, {"soon", "3", {}, {}},
        {"-3", "3", {}, {}}, {"24-12-19", "3", {}, {}}, {"9223372036854775807", "3", {}, {}}, {"5", "2147483647", {}, {}},
    };
    for (const auto& [day, counts, known, won] : cases) {
        EXPECT_EQ(ReadWonLevels(day, counts, today, known), won) << day << ": " << counts;
    }
}

TEST_F(DebugMenuTest, SegmentationRulesAreExplained) {
    GetConfiguration().country = "US";
    GetPlayer().GetProgress().SetMaxEngagedLevel(8);
    SegmentationData rule;
    rule.level = {{{.min = 1, .max = 5}, {.min = 10}}};
    rule.actualLevel = {{{.max = 8}}};
    rule.countries = {{.ids = {"us", "de"}}};
    rule.unseenOfferNumericId = {{{.min = 7, .max = 7}}};
    const struct {
        SegmentationLines lines;
        int count;
        std::vector<std::string> contained;
    } cases[] = {
        {SegmentationLines::All,
         30,
         {"- level [1-5,10-null]: False\n", "- actualLevel [null-8]: True\n", "- countries [us,de]: False\n",
          "- unseenOfferNumericId [7-7]: True\n", "- versions []: Not set\n"}},
        {SegmentationLines::OfEvents, 20, {"- countries [us,de]: False\n"}},
        {SegmentationLines::OfOffers, 20, {"- countries [us,de]: True\n"}},
    };
    for (const auto& [lines, count, contained] : cases) {
        const std::string text = DescribeSegmentation(rule, lines);
        EXPECT_EQ(std::ranges::count(text, '\n'), 1 + count) << text;
        for (const std::string& line : contained) EXPECT_NE(text.find(line), text.npos) << line << text;
    }
}

}  // namespace Corvex

#include "game/events/BattlePassManager.h"

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/Prices.h"
#include "game/accounts/PhonesTest.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/events/CalendarTest.h"
#include "game/foundation/commands/Commands.h"
#include "game/maps/EmptyMap.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/BattlePassSetting.h"

namespace Corvex {

using enum BattlePassState;
using namespace std::chrono_literals;

// A pass with four stages, which are 10, 15 and 20 points apart. The free rewards are 1, 2, 3 and 4 gold. The golden rewards are
// 100 times as much.
class BattlePassTest : public CalendarTest {
protected:
    BattlePassTest() {
        for (int level = 0; level < 4; ++level) {
            AddBundle(fmt::format("free{:02}", level), {{GoodType::Gold, level + 1}});
            AddBundle(fmt::format("paid{:02}", level), {{GoodType::Gold, 100 * (level + 1)}});
        }
        AddBundle("paidBrand", {{GoodType::Gold, 5000}});
        AddBundle("ticket", {{GoodType::BattlePassTicket, 1}});
        GetConfiguration().PrepareData();
        Begin();
    }

    void AddBundle(const std::string& id, std::map<GoodType, int> goods) {
        Bundle& bundle = GetConfiguration().bundles.emplace_back();
        bundle.id = id;
        bundle.goods = std::move(goods);
    }
    void Begin(std::string_view points = "0, 10, 25, 45") {
        Use(fmt::format(R"([{{"type": "BattlePass", "id": "pass", "numericId": 9, "end": {{"durationInMs": 86400000}},
                              "pointsRequired": [{}],
                              "firstTryMultiplier": 5, "secondTryMultiplier": 3, "hardLevelMultiplier": 2,
                              "RewardsFreeBundlePrefix": "free", "RewardsPaidBundlePrefix": "paid",
                              "goldenPassBundleId": "ticket"}}])", points));
        Run(manager->TryActivateEvent(pass));
        battlePass->UpdateState();
    }
    void End() {
        Wait(25h);
        manager->EndIfOver(pass, Placements::None);
        battlePass->UpdateState();
    }
    void BuyTicket() {
        auto ticket = GetConfiguration().GetBundleById("ticket");
        hub->GetConsumables().UpdateVirtualGoods({}, &*ticket);
    }
    int SumUp(const std::vector<Bundle>& rewards) {
        int gold = 0;
        for (const Bundle& reward : rewards) gold += reward[GoodType::Gold];
        return gold;
    }

    BattlePassSetting& pass = GetProgress().GetEvent<BattlePassSetting>();
    Engine::Handle<BattlePassManager> battlePass = DataFramework::Get<BattlePassManager>();
};

TEST_F(BattlePassTest, WonLevelsGivePointsThatRaiseThePassLevel) {
    EXPECT_EQ(battlePass->CalculatePoints(0, false), 5);
    EXPECT_EQ(battlePass->CalculatePoints(1, true), 6);
    EXPECT_EQ(battlePass->CalculatePoints(5, false), 1);

    const struct {
        int gain, level, points;
    } steps[] = {{0, 0, 0}, {8, 0, 8}, {20, 2, 3}, {16, 2, 19}, {1, 3, 0}, {70, 3, 70}};
    for (const auto& [gain, level, points] : steps) {
        battlePass->AddCollectedPoints(gain);
        EXPECT_EQ(battlePass->GetCurrentLevel(), level) << "after " << gain;
        EXPECT_EQ(battlePass->GetCollectedPoints(), points) << "after " << gain;
    }
    EXPECT_EQ(battlePass->TakeAddedPointsOnMapReturn(), 70);
    EXPECT_EQ(battlePass->TakeAddedPointsOnMapReturn(), 0) << "the points fly to the map's button only once";

    Wait(25h);
    battlePass->AddCollectedPoints(5);
    EXPECT_EQ(battlePass->GetBPState(), Ended);
    EXPECT_EQ(battlePass->GetCollectedPoints(), 70) << "the pass is over";
}

TEST_F(BattlePassTest, ProgressBarNeverCountsBackToAnEarlierStage) {
    battlePass->AddCollectedPoints(44);
    battlePass->AddCollectedPoints(1);   // the bar shows how the player reaches the last stage
    const Engine::SceneObject& bar = Engine::SceneObject::Instantiate("BattlePassGain");
    const auto nextStage = bar.Find("Root/Next/Level")->GetComponent<Engine::Text>();
    for (int i = 0; i < 3; ++i) Step();
    for (int i = 0; i < 80; ++i) {
        Step(0.05);
        ASSERT_EQ(nextStage->GetText(), "3") << "after " << i * 0.05 << " seconds";
    }
    EXPECT_FALSE(bar.Find("Root/Bar/Points")->IsActive());   // there are no more points to win
}

TEST_F(BattlePassTest, ProgressBarIsFullBeforeItBeginsTheNextStage) {
    battlePass->AddCollectedPoints(10);
    const Engine::SceneObject& bar = Engine::SceneObject::Instantiate("BattlePassGain");
    const auto fill = bar.Find("Root/Bar/Fill")->GetComponent<Engine::Image>();
    float most = 0;
    for (int i = 0; i < 120; ++i) {
        Step(0.05);
        most = std::max(most, fill->GetFillAmount());
    }
    EXPECT_EQ(most, 1);
    EXPECT_EQ(bar.Find("Root/Bar/Points")->GetComponent<Engine::Text>()->GetText(), "0 / 15");
}

TEST_F(BattlePassTest, AnalyticsReportTheProgressOfThePass) {
    battlePass->AddCollectedPoints(12);
    battlePass->AddCollectedPoints(3);
    const std::string report = ToText(*analytics->Get("CorvexEventProgression").back());
    const std::string prefix = "eventProgression.battlePass.";
    for (const char* entry :
         {"currentLevel=1 ", "collectedPoints=5 ", "isGolden=False ", "daysLeft=-1 ", "maxPoints=45 ", "maxLevel=4"}) {
        EXPECT_NE(report.find(prefix + entry), report.npos) << entry << report;
    }
    End();
    const std::string end = ToText(*analytics->Get("CorvexEventProgression").back());
    EXPECT_NE(end.find(prefix + "maxLevel=4"), end.npos) << end;
}

TEST_F(BattlePassTest, UncollectedRewardsAreThoseOfReachedStages) {
    EXPECT_EQ(SumUp(pass.GetUncollectedRewards(false)), 1);
    battlePass->AddCollectedPoints(30);
    pass.CollectFreeRewardAt(1);
    EXPECT_EQ(battlePass->GetAvailableRewardsAmount(), 2);
    EXPECT_EQ(SumUp(pass.GetUncollectedRewards(false)), 1 + 3);
    EXPECT_EQ(SumUp(pass.GetUncollectedRewards(true)), 1 + 3 + 100 + 200 + 300);
    BuyTicket();
    EXPECT_EQ(battlePass->GetAvailableRewardsAmount(), 5);
    pass.Reset();
    EXPECT_TRUE(pass.GetUncollectedRewards(true).empty());
}

TEST_F(BattlePassTest, SavedStateCanHaveMoreOrFewerStagesThanThePass) {
    battlePass->AddCollectedPoints(100);
    pass.CollectFreeRewardAt(3);
    Begin("0, 10");   // the pass now has fewer stages
    EXPECT_EQ(SumUp(pass.GetUncollectedRewards(true)), 1 + 2 + 100 + 200);
    EXPECT_EQ(battlePass->GetAvailableRewardsAmount(), 2);
    Begin("0, 10, 20, 30, 40, 50");   // the pass now has more stages than rewards
    EXPECT_EQ(pass.GetAllRewards(false).size(), 4u);
    EXPECT_FALSE(pass.IsFreeRewardCollected(5));
    pass.CollectFreeRewardAt(5);
    EXPECT_TRUE(pass.IsFreeRewardCollected(5));
    EXPECT_FALSE(pass.IsFreeRewardCollected(4));
}

TEST_F(BattlePassTest, EachTicketMakesOnePassGolden) {
    BuyTicket();
    EXPECT_TRUE(battlePass->IsGolden());
    BuyTicket();   // this ticket is for the second pass
    End();
    BuyTicket();   // this ticket is for the third pass
    for (const bool isGolden : {true, true, false}) {
        Begin();
        EXPECT_EQ(battlePass->IsGolden(), isGolden);
        EXPECT_EQ(battlePass->GetBPState(), Running);
        if (!isGolden) break;
        End();
    }
    Wait(25h);
    battlePass->UpdateState();
    BuyTicket();
    EXPECT_TRUE(battlePass->IsGolden()) << "the ticket must count for the old pass until its rewards are granted";
}

TEST_F(BattlePassTest, PassResumesOnceAWrongDateIsCorrected) {
    Wait(25h);
    battlePass->UpdateState();
    EXPECT_EQ(battlePass->GetBPState(), Ended);
    Wait(-24h);
    battlePass->UpdateState();
    EXPECT_EQ(battlePass->GetBPState(), Running);
}

TEST_F(BattlePassTest, RewardsAreKeptIfThePassIsRemoved) {
    battlePass->AddCollectedPoints(30);
    BuyTicket();
    Use("[]");
    EXPECT_EQ(SumUp(pass.GetUncollectedRewards(true)), 1 + 2 + 3 + 100 + 200 + 300);
}

// There is one pass a month. The player buys a ticket in April.
TEST_F(BattlePassTest, PaidPassIsGoldenAgainIfItEndsTooEarly) {
    constexpr const char* month = R"([{"type": "BattlePass", "id": "month", "numericId": 10, "pointsRequired": [0, 10],
                                       "start": {"startCron": "0 0 1 * *"}, "end": {"endCron": "0 0 28 * *"},
                                       "RewardsFreeBundlePrefix": "free", "RewardsPaidBundlePrefix": "paid"}])";
    constexpr const char* none = "[]";
    const struct {
        const char* name;
        int month, day;   // when the player opens the game after the purchase
        const char* calendar;
        bool isGolden;
    } cases[] = {
        {"the clock is ten days behind", 4, 10, month, true},
        {"the clock is a month behind", 3, 20, month, false},
        {"the clock is a month ahead", 5, 20, month, false},
        {"the pass is missing from the calendar", 4, 20, none, false},
    };
    const auto visit = [&](int monthNumber, int day, const char* calendar) {
        Engine::Clock::Stop(std::chrono::sys_days(std::chrono::year(2026) / monthNumber / day));
        Use(calendar);
        Run(manager->TryActivateEvent(pass));
    };
    for (const auto& [name, monthNumber, day, calendar, isGolden] : cases) {
        SCOPED_TRACE(name);
        hub->GetConsumables().Reset();
        pass.Reset();
        visit(4, 20, month);
        BuyTicket();
        visit(monthNumber, day, calendar);
        EXPECT_EQ(pass.IsGolden(), isGolden);
        visit(4, 21, month);
        EXPECT_TRUE(pass.IsGolden());
        visit(5, 10, month);
        EXPECT_FALSE(pass.IsGolden()) << "the ticket was for a single pass";
        EXPECT_EQ(hub->GetConsumables().GetWaitingPassTickets(), 0);
    }
}

// The game stays open from one pass to the next.
TEST_F(PhonesTest, TicketIsOfferedOnTheLastDayOfEachPass) {
    Use("phone");
    EmptyMap::Show();
    Popup::PopupManager& popups = Popup::PopupManager::GetInstance();
    const auto events = DataFramework::Get<EventManager>();
    BattlePassSetting& pass = GetPlayer().GetProgress().GetEvent<BattlePassSetting>();
    const auto look = [&] {
        std::string seen;
        const auto turn = CommandLibrary::Commands::RunOn(BattlePassManager::GetInstance()->CheckNewBattlePass(), popups);
        StepUntil([&] {
            if (!popups.HasOpenPopup() || Popup::PopupManager::IsAnimating()) return !turn.IsRunning();
            seen += popups.GetCurrentPopupName();
            popups.ClosePopup();
            return false;
        });
        return seen;
    };
    for (const auto lastDay : {std::chrono::year(2026) / 4 / 28, std::chrono::year(2026) / 5 / 26}) {
        Engine::Clock::Stop(std::chrono::sys_days(lastDay) + 12h);
        events->ActivateEvent(pass, *events->GetEvent<BattlePass>([](auto&) { return true; }), Placements::DebugMenu, "", true);
        pass.SetIntroduced(true);
        pass.SetCurrentLevel(1);   // skips the tutorial, which only starts on level 0
        BattlePassManager::GetInstance()->UpdateState();
        EXPECT_EQ(look(), "PopupBattlePassDayLeft");
        EXPECT_EQ(look(), "");
        Engine::Clock::Advance(24 * 3600);
        StepUntil([&] { return !pass.IsConfigurableActive(); });
        for (int i = 0; i < 10; ++i) {   // closes the popups about the end of the pass
            Play::For(0.5);
            popups.ClearAllStack();
        }
    }
}

TEST_F(PhonesTest, RemovedPassGrantsItsUncollectedRewards) {
    Use("phone");
    EmptyMap::Show();
    const auto events = DataFramework::Get<EventManager>();
    BattlePassSetting& pass = GetPlayer().GetProgress().GetEvent<BattlePassSetting>();
    events->ActivateEvent(pass, *events->GetEvent<BattlePass>([](auto&) { return true; }), Placements::DebugMenu, "", true);
    BattlePassManager::GetInstance()->AddCollectedPoints(12);
    const int gold = GetGold();
    GetConfiguration().events.clear();
    events->ParseEvents();
    EXPECT_TRUE(StepUntil([&] { return !pass.IsConfigurableActive(); }));
    EXPECT_EQ(GetGold(), gold + GetGoldIn("cityPassFree00") + GetGoldIn("cityPassFree01"));
}

}  // namespace Corvex

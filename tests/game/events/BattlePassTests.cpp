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

TEST_F(BattlePassTest, TicketIsKeptIfTheDateWasWrong) {
    BuyTicket();
    Wait(-27h);   // the date was wrong when the pass began
    Begin();
    EXPECT_TRUE(battlePass->IsGolden());
    End();
    Wait(-25h);   // the date was wrong when this pass ended
    Begin();
    EXPECT_TRUE(battlePass->IsGolden());
    End();
    Begin();
    EXPECT_FALSE(battlePass->IsGolden());
}

TEST_F(BattlePassTest, PassThatEndedTooEarlyResumesAndPaysOnce) {
    battlePass->AddCollectedPoints(30);
    BuyTicket();
    BuyTicket();   // for the next pass
    const auto pay = [&] { return SumUp(pass.TakeUncollectedRewards()); };
    EXPECT_EQ(pay(), 1 + 2 + 3 + 100 + 200 + 300);
    for (const auto wrong : {25h, 24h * 40, -48h}) {
        Wait(wrong);
        manager->EndIfOver(pass, Placements::None);
        Wait(-wrong);
        Run(manager->TryActivateEvent(pass));
        EXPECT_EQ(pass.GetCurrentLevel(), 2);
        EXPECT_EQ(pay(), 0);
        EXPECT_TRUE(battlePass->IsGolden());
        EXPECT_EQ(hub->GetConsumables().GetWaitingPassTickets(), 1);
    }
}

// There is one pass a month. The player buys a ticket in April.
TEST_F(BattlePassTest, TicketIsKeptIfTheClockGoesBack) {
    const struct {
        int month, day;
        bool isGolden;
    } visits[] = {{4, 20, true}, {4, 10, true}, {3, 20, true}, {4, 11, true}, {5, 10, false}};
    pass.Reset();
    for (const auto& [month, day, isGolden] : visits) {
        Engine::Clock::Stop(std::chrono::sys_days(std::chrono::year(2026) / month / day));
        Use(R"([{"type": "BattlePass", "id": "month", "numericId": 10, "pointsRequired": [0, 10],
                 "start": {"startCron": "0 0 1 * *"}, "end": {"endCron": "0 0 28 * *"},
                 "RewardsFreeBundlePrefix": "free", "RewardsPaidBundlePrefix": "paid"}])");
        Run(manager->TryActivateEvent(pass));
        EXPECT_TRUE(pass.IsConfigurableActive());
        if (day == 20 && month == 4) BuyTicket();
        EXPECT_EQ(battlePass->IsGolden(), isGolden) << month << '/' << day;
    }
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
    manager->EndIfOver(pass, Placements::None);
    EXPECT_EQ(hub->GetConsumables().GetWaitingPassTickets(), 0);
}

TEST_F(BattlePassTest, TicketIsReturnedIfThePassIsRemovedTogetherWithItsRewards) {
    battlePass->AddCollectedPoints(10);
    BuyTicket();
    pass.CollectPaidRewardAt(0);
    Use("[]");
    std::erase_if(GetConfiguration().bundles, [](const Bundle& bundle) { return bundle.id.starts_with("paid"); });
    GetConfiguration().PrepareData();
    manager->EndIfOver(pass, Placements::None);
    EXPECT_EQ(hub->GetConsumables().GetWaitingPassTickets(), 1);
}

TEST_F(BattlePassTest, PassStaysGoldenIfItIsRemovedForAnHour) {
    Engine::Clock::Stop(std::chrono::sys_days(std::chrono::year(2026) / 4 / 10));
    pass.Reset();
    const auto visit = [&](const char* calendar) {
        Use(calendar);
        Run(manager->TryActivateEvent(pass));
        Wait(1h);
    };
    constexpr const char* month = R"([{"type": "BattlePass", "id": "month", "numericId": 10, "pointsRequired": [0, 10],
                                       "start": {"startCron": "0 0 1 * *"}, "end": {"endCron": "0 0 28 * *"},
                                       "RewardsFreeBundlePrefix": "free", "RewardsPaidBundlePrefix": "paid"}])";
    visit(month);
    BuyTicket();
    visit("[]");
    ASSERT_FALSE(pass.IsConfigurableActive());
    BuyTicket();
    visit(month);
    EXPECT_TRUE(pass.IsGolden());
    EXPECT_EQ(hub->GetConsumables().GetWaitingPassTickets(), 1) << "the second ticket is for the next pass";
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

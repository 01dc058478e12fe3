#include "game/config/segmentation/SegmentationData.h"

#include "engine/core/Clock.h"
#include "game/state/PlayerTest.h"
#include "game/state/liveops/SegmentationSetting.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {

using Engine::Clock;

class SegmentationTest : public PlayerTest {
protected:
    void Buy(int tier, const std::string& bundle = "", const std::string& product = "") {
        hub->GetSettings().UpdatePayerState(tier, bundle, product);
        Clock::Stop(Clock::GetUtc() + std::chrono::hours(1));
    }
    static bool Holds(const char* rule) {
        return Engine::FromJson<SegmentationData>(Engine::Json::parse(rule)).IsInRange();
    }

    SegmentationSetting& facts = hub->GetSettings().GetSegmentation();
};

TEST_F(SegmentationTest, AllCriteriaOfARuleMustHold) {
    GetProgress().SetMaxEngagedLevel(20);
    hub->GetConsumables().SetGold(50);
    Buy(5, "packA");
    Buy(10, "packB");
    facts.UpdateBoughtOffer("spring");
    facts.UpdateBoughtOffer(7);
    facts.UpdateActivatedME(9);
    GetConfiguration().country = "PT";

    const struct {
        const char* rule;
        bool holds;
    } cases[] = {
        {"{}", true},
        {R"({"level": []})", false},
        {R"({"level": [{"max": 5}, {"min": 19, "max": 19}]})", true},
        {R"({"actualLevel": [{"min": 20}]})", true},
        {R"({"actualLevel": [{"min": 21}]})", false},
        {R"({"actualLevel": [{"min": 20}], "maxTier": [{"max": 9}]})", false},
        {R"({"avgTier3": [{"min": 8, "max": 8}], "totalTier": [{"min": 15, "max": 15}], "lastTier": [{"min": 10}]})",
         true},
        {R"({"totalPaymentCount": [{"min": 2, "max": 2}], "daysSinceLastPurchase": [{"max": 0}]})", true},
        {R"({"boughtBundleId": {"ids": ["packA"]}, "lastBoughtBundleId": {"ids": ["packA"], "negated": true}})", true},
        {R"({"boughtOfferId": {"ids": ["spring"], "negated": true}})", false},
        {R"({"boughtOfferNumericId": [{"min": 7, "max": 7}], "seenOfferNumericId": []})", false},
        {R"({"unboughtOfferNumericId": [{"min": 8}]})", true},
        {R"({"unboughtOfferNumericId": [{"min": 7}]})", false},
        {R"({"seenMENumericId": [{"min": 9, "max": 9}]})", false},
        {R"({"seenMENumericId": [{"min": 10}]})", true},
        {R"({"countries": {"ids": ["es", "pt"]}})", true},
        {R"({"countries": {"ids": ["pt"], "negated": true}})", false},
        {R"({"versions": [{"max": "1.0.0"}]})", false},
        {R"({"inventoryGold": [{"min": 49.5, "max": 50.5}]})", true},  // the limits are in coins, because no gold pack is for sale
        {R"({"missingSouvenirs": [{"min": 6, "max": 6}]})", true},
        {R"({"plbBombStock": 0, "onlyARO": false, "battlePassHasGoldenTicket": false})", true},
        {R"({"leagueRank": [], "eocRank": []})", true},  // no tournament is running
    };
    for (auto& [rule, holds] : cases) EXPECT_EQ(Holds(rule), holds) << rule;
}

TEST_F(SegmentationTest, PaymentTiersAreRemembered) {
    for (const int tier : {2, 5, 10, 20}) Buy(tier, "bundle" + std::to_string(tier));
    Buy(0, "forGold");
    EXPECT_DOUBLE_EQ(facts.GetAverageTier(3), 35 / 3.0);
    EXPECT_EQ(facts.GetTier(TierType::AvgTier3), 12);
    EXPECT_EQ(facts.GetTier(TierType::LastTier), 20);
    EXPECT_EQ(facts.GetTotalPaymentCount(), 4);
    EXPECT_EQ(facts.GetLastBoughtBundleId(), "bundle20");

    for (int i = 0; i < 120; ++i) Buy(3);
    EXPECT_EQ(std::ssize(facts.GetLastTiers()), SegmentationSetting::maxStoredTiers);
    EXPECT_EQ(facts.GetAverageTier(1000), 3);
}

TEST_F(SegmentationTest, LevelsWonInTheLastDaysAreCounted) {
    for (int day = 0; day < 10; ++day) {
        for (int level = 0; level <= day; ++level) facts.CountWonLevel();
        if (day < 9) Clock::Stop(Clock::GetUtc() + std::chrono::days(1));
    }
    EXPECT_EQ(facts.GetLevelsWonInLastDays(0), 10);
    EXPECT_EQ(facts.GetLevelsWonInLastDays(1), 10 + 9);
    EXPECT_EQ(facts.GetLevelsWonInLastDays(7), 10 + 9 + 8 + 7 + 6 + 5 + 4 + 3);
}

TEST_F(SegmentationTest, EarliestAccountCreationTimeCounts) {
    EXPECT_EQ(facts.GetDaysSinceAccountCreation(), 0);
    const std::int64_t now = Clock::GetUnixMilliseconds(), day = 24 * 60 * 60 * 1000;
    for (const int age : {3, 1, 5, 4}) facts.SetAccountCreationTimestamp(now - age * day);
    EXPECT_EQ(facts.GetDaysSinceAccountCreation(), 5);
    EXPECT_EQ(facts.GetDaysSinceLastPurchase(), 5);
}

TEST_F(SegmentationTest, MissingRuleMatchesNobodyAndIsLoggedOnce) {
    Segmentable entry{"nix"};
    TakeLog();
    EXPECT_FALSE(entry.FitsSegmentation());
    EXPECT_FALSE(entry.FitsSegmentation());
    EXPECT_TRUE(entry.FitsInVersionSegmentation()) << "running events must continue";
    const std::string log = TakeLog();
    EXPECT_EQ(log.find("segmentation rule 'nix'"), log.rfind("segmentation rule 'nix'"));
    EXPECT_NE(log.find("segmentation rule 'nix'"), std::string::npos) << log;
}

}  // namespace Corvex

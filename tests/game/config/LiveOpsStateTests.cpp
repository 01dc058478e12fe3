#include "game/config/LiveOpsTest.h"
#include "game/state/events/ThemeSetting.h"
#include "game/state/liveops/MicroEventsSetting.h"
#include "game/state/liveops/OffersSetting.h"
#include "game/state/liveops/SegmentationSetting.h"

#include <map>

namespace Corvex {

using namespace std::chrono_literals;

class ConfigurableTest : public LiveOpsTest {
protected:
    ThemeSetting& setting = GetProgress().GetEvent<ThemeSetting>();
};

TEST_F(ConfigurableTest, CooldownGetsLongerAfterEachRun) {
    const auto theme = Read<Theme>(R"({"id": "spring", "cooldown": {"seconds": [60, 3600]}})");
    setting.Assign(theme);
    for (const auto wait : {60s, 3600s, 3600s}) {
        EXPECT_TRUE(setting.CheckIfDue(theme));
        setting.StartCooldown(theme);
        Wait(wait - 1s);
        EXPECT_FALSE(setting.CheckIfDue(theme));
        Wait(1s);
    }
    EXPECT_TRUE(setting.CheckIfDue(theme));
}

TEST_F(ConfigurableTest, ItemsAppearWhenTheirConditionsAreMet) {
    const auto delayed = Read<Theme>(R"({"cooldown": {"startCooldownSeconds": 300}})");
    EXPECT_FALSE(setting.CheckIfDue(delayed)) << "the first check starts the delay";
    Wait(299s);
    EXPECT_FALSE(setting.CheckIfDue(delayed));
    Wait(1s);
    EXPECT_TRUE(setting.CheckIfDue(delayed));

    const auto once = Read<Theme>(R"({"subId": "2024", "cooldown": {"onlyOncePerSubId": true}})");
    const auto next = Read<Theme>(R"({"subId": "2025", "cooldown": {"onlyOncePerSubId": true}})");
    setting.StartCooldown(once);
    EXPECT_FALSE(setting.CheckIfDue(once));
    EXPECT_TRUE(setting.CheckIfDue(next));

    const auto late = Read<Theme>(R"({"triggers": {"reachedLevelNumber": 20}})");
    GetProgress().SetMaxEngagedLevel(20);
    EXPECT_FALSE(setting.CheckIfDue(late));
    GetProgress().SetMaxEngagedLevel(21);
    EXPECT_TRUE(setting.CheckIfDue(late));
}

TEST_F(ConfigurableTest, DurationStartsWithTheActivation) {
    const auto theme = Read<Theme>(R"({"end": {"durationInMs": 60000}})");
    const std::int64_t now = Engine::Clock::GetUnixMilliseconds();
    EXPECT_EQ(setting.GetEndTimestamp(theme, true), now + 60000);
    EXPECT_EQ(setting.GetEndTimestamp(theme, false), CorvexConfigurable::never);
    setting.Activate(theme, Placements::None, "");
    Wait(61s);
    EXPECT_FALSE(setting.IsInsideDateRange(theme));
    setting.Deactivate(theme, Placements::None, "");
    EXPECT_FALSE(setting.IsConfigurableActive());
}

class OfferTest : public LiveOpsTest {
protected:
    OfferSetting& Activate(const CorvexOffer& offer) {
        OfferSetting& setting = settings.GetOffers()[offer];
        if (!setting.IsAssigned()) setting.Assign(offer);
        setting.MakeAvailable();
        setting.Activate(offer, Placements::None, "");
        return setting;
    }
    static std::map<std::string, int> GetStock(OfferSetting& setting) {
        std::map<std::string, int> stock;
        for (const auto [id, bundle] : setting.GetBundles()) stock[id] = bundle.stock.GetValue();
        return stock;
    }
};

TEST_F(OfferTest, OfferSellsBundlesNearThePlayersPriceTier) {
    GetConfiguration().ui.shopPopup.tier = 10;
    using Stock = std::map<std::string, int>;
    const struct {
        const char* slots;
        Stock stock;
    } cases[] = {
        {R"([{"count": 1}])", {{"tier10", 1}}},
        {R"([{"count": 2, "tierMultiplier": 50}])", {{"tier15", 2}}},
        {R"([{"count": 1, "tierMultiplier": 50, "tierOffset": 1}])", {{"tier20", 1}}},
        {R"([{"count": 1, "tierMultiplier": 50, "tierOffset": 5}])", {{"tier20", 1}}},
        {R"([{"count": 1, "tierMultiplier": 50}, {"count": 3, "tierMultiplier": 50}])", {{"tier15", 1}, {"tier10", 3}}},
        {R"([{"count": 1}, {"count": 1}, {"count": 1}, {"count": 1}, {"count": 1}])",
         {{"tier5", 1}, {"tier10", 1}, {"tier15", 1}, {"tier20", 1}}},   // one slot more than there are bundles
    };
    int number = 0;
    for (auto& [slots, stock] : cases) {
        auto offer = Read<CorvexOffer>(R"({"type": "Standard", "bundleIds": ["tier20", "tier5", "tier15", "tier10"]})");
        offer.numericId = ++number;
        offer.offeredProducts = Read<std::vector<CorvexOffer::OfferedProduct>>(slots);
        EXPECT_EQ(GetStock(Activate(offer)), stock) << slots;
    }
}

TEST_F(OfferTest, LadderStepUnlocksOnceThePreviousOneIsSoldOut) {
    const auto ladder = Read<CorvexOffer>(R"({"id": "ladder", "numericId": 3, "type": "Ladder",
        "bundleIds": ["tier5", "tier10", "tier15"],
        "bundleConfigs": [{"locks": 2}, {"locks": 1, "isCovered": true}, {"locks": 1, "isCovered": true}]})");
    OfferSetting& setting = Activate(ladder);
    auto& bundles = setting.GetBundles();
    const auto buy = [&](const char* id) { setting.PurchaseBundle(*GetConfiguration().GetBundleById(id)); };

    buy("tier5");
    buy("tier20");   // this bundle isn't part of the offer, so nothing changes
    EXPECT_FALSE(bundles["tier10"].isUnlocked.GetValue());
    EXPECT_EQ(bundles.GetCount(), 3);
    buy("tier5");
    EXPECT_TRUE(bundles["tier10"].isUnlocked.GetValue());
    EXPECT_FALSE(bundles["tier10"].isCovered.GetValue());
    EXPECT_FALSE(bundles["tier15"].isUnlocked.GetValue());
    buy("tier10");
    buy("tier15");
    EXPECT_TRUE(setting.IsSoldOut());
    EXPECT_EQ(setting.GetTimesPurchased(), 5);
    EXPECT_EQ(settings.GetSegmentation().GetBoughtOfferId().size(), 5u);
}

TEST_F(OfferTest, StockOfOlderVersionsIsMigratedOnce) {
    OfferSetting& setting = settings.GetOffers()[Read<CorvexOffer>(R"({"id": "old", "numericId": 5})")];
    setting.SetFromJsonData({{"stockedBundles", {{"tier5", 3}}}});
    for (const int left : {3, 2, 1}) {
        EXPECT_EQ(GetStock(setting), (std::map<std::string, int>{{"tier5", left}}));
        setting.PurchaseBundle(*GetConfiguration().GetBundleById("tier5"));
        setting.SetFromJsonData(setting.GetJsonData());
    }
}

TEST_F(OfferTest, OfferEndsOnlyForConfiguredReasonsAndReturnsAfterTheCooldown) {
    const auto offer = Read<CorvexOffer>(R"({"id": "day", "numericId": 4, "type": "Standard", "bundleIds": ["tier5"],
        "offeredProducts": [{"count": 1}], "end": {"durationInMs": 3600000}, "cooldown": {"seconds": [7200]},
        "disableTriggers": {"gateUnlock": true}})");
    OfferSetting& setting = Activate(offer);
    const auto end = [&](ItemEndReason reason) {
        setting.DeactivateIfPossible(offer, false, {}, reason);
        return !setting.IsRunning();
    };
    EXPECT_FALSE(end(ItemEndReason::Expired));
    EXPECT_TRUE(end(ItemEndReason::GateUnlocked));
    EXPECT_FALSE(setting.CanActivate(offer));
    Wait(-48h);
    EXPECT_TRUE(setting.CanActivate(offer)) << "the offer ended on a wrong date";
    Wait(48h);
    EXPECT_FALSE(setting.CanActivate(offer));
    Wait(2h);
    EXPECT_TRUE(setting.CanActivate(offer));

    Activate(offer);
    Wait(1h);
    EXPECT_FALSE(setting.IsActive(offer));
    EXPECT_TRUE(end(ItemEndReason::Expired));
    EXPECT_EQ(setting.GetActivationCount(), 2);
    EXPECT_FALSE(setting.CanActivate(offer));
    Wait(2h);

    Activate(offer);
    Wait(-1min);
    EXPECT_FALSE(end(ItemEndReason::Expired)) << "correcting the clock must not end the offer";
    Wait(24h * 7);
    EXPECT_TRUE(end(ItemEndReason::Expired));
    EXPECT_TRUE(setting.CanActivate(offer)) << "the cooldown has passed while the player was away";
}

TEST_F(OfferTest, PartlyBoughtOfferOutlivesAMissingBundle) {
    const auto ladder = Read<CorvexOffer>(R"({"id": "ladder", "numericId": 7, "type": "Ladder", "bundleIds": ["tier5", "tier10"],
        "bundleConfigs": [{"locks": 1}, {"locks": 1}], "end": {"durationInMs": 86400000}})");
    CorvexOffer invalid = ladder;
    invalid.bundleIds.push_back("nothing");
    for (const bool isPartlyBought : {true, false}) {
        OfferSetting& setting = Activate(ladder);
        if (isPartlyBought) setting.PurchaseBundle(*GetConfiguration().GetBundleById("tier5"));
        setting.DeactivateIfPossible(invalid, false, {}, ItemEndReason::Expired);
        EXPECT_EQ(setting.IsRunning(), isPartlyBought);
        Wait(25h);
        setting.DeactivateIfPossible(invalid, false, {}, ItemEndReason::Expired);
        EXPECT_FALSE(setting.IsRunning()) << "its time is up";
    }
}

TEST_F(OfferTest, OfferUsesASkinThatWasNotSeenRecently) {
    const auto offer = Read<CorvexOffer>(R"({"numericId": 5, "appearance": {"skins": ["a", "b", "c"]}})");
    OfferSetting& setting = settings.GetOffers()[offer];
    std::set<std::string> seen;
    for (int i = 0; i < 3; ++i) {
        setting.AssignSkin(offer);
        seen.insert(setting.GetAssignedSkin());
    }
    EXPECT_EQ(seen.size(), 3u);
    setting.AssignSkin(offer);
    EXPECT_EQ(settings.GetOffers().GetLastUsedOfferSkins().size(), 3u);
}

TEST_F(OfferTest, OfferSavedUnderAnOldKeyIsMigrated) {
    settings.GetOffers().SetFromJsonData(Engine::Json::parse(R"({"offers": {
        "spring": {"id": "spring", "numericId": 6, "isAvailable": true, "timesPurchased": 2}, "_pE": "[\"spring\"]"}})"));
    const auto offer = Read<CorvexOffer>(R"({"id": "spring", "numericId": 6})");
    EXPECT_EQ(settings.GetOffers().GetState(offer).GetTimesPurchased(), 2);
    EXPECT_EQ(settings.GetOffers()[offer].GetTimesPurchased(), 2);
}

class MicroEventTest : public LiveOpsTest {
protected:
    MicroEventSetting& Activate(const MicroEvent& microEvent) {
        MicroEventSetting& setting = settings.GetMicroEvents()[microEvent];
        if (!setting.IsAssigned()) setting.Assign(microEvent);
        setting.MakeAvailable();
        setting.Activate(microEvent, Placements::None, "");
        return setting;
    }
};

TEST_F(MicroEventTest, MicroEventCountsUpToItsGoal) {
    const auto money = Read<MicroEvent>(R"({"numericId": 1, "goal": {"goal": "PayDollar", "target": 4.99}})");
    EXPECT_EQ(Activate(money).GetTarget(), 499);

    const auto levels = Read<MicroEvent>(
        R"({"numericId": 2, "goal": {"goal": "WinLevels", "target": 3, "repeatCount": 1}, "cooldown": {"onlyOnce": true}})");
    MicroEventSetting& setting = Activate(levels);
    setting.ProgressFor(levels, 2);
    EXPECT_FALSE(setting.ReachedTarget());
    setting.ProgressFor(levels, 2);
    EXPECT_TRUE(setting.ReachedTarget());
    EXPECT_EQ(setting.GetRepeatsLeft(), 0);

    setting.DeactivateIfPossible(levels, false, {}, ItemEndReason::Claimed);
    EXPECT_TRUE(setting.IsRunning()) << "the event must run until its reward is claimed";
    setting.ClaimReward();
    setting.DeactivateIfPossible(levels, false, {}, ItemEndReason::Claimed);
    EXPECT_FALSE(setting.IsRunning());
    EXPECT_FALSE(setting.CanActivate(levels));
}

TEST_F(MicroEventTest, ChainedMicroEventStartsWithLeftoverProgress) {
    const auto step = Read<MicroEvent>(
        R"({"id": "second", "numericId": 3, "isChained": true, "goal": {"goal": "EarnGold", "target": 100}})");
    settings.GetMicroEvents().GetLeftoverProgress()["second"].SetValue(40);
    EXPECT_EQ(Activate(step).GetProgressToTarget(), 40);
    EXPECT_EQ(Activate(step).GetProgressToTarget(), 0) << "leftover progress must only count once";
}

}  // namespace Corvex

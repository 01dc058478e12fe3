#include "game/config/ConfigTest.h"

#include <algorithm>
#include <numeric>
#include <set>

#include <fmt/format.h>
#include <fmt/ranges.h>

#include "engine/core/CronSchedule.h"
#include "engine/core/Enum.h"
#include "game/config/liveops/CorvexEvent.h"

namespace Corvex {

// Tests the configuration that is built into the game. The build has already checked that everything it refers to exists.
class BuiltInDocumentTest : public ConfigTest {
protected:
    template <class Event>
    std::vector<std::shared_ptr<const Event>> GetEvents() {
        std::vector<std::shared_ptr<const Event>> events;
        for (const Engine::Json& entry : document.events) {
            if (auto event = std::dynamic_pointer_cast<const Event>(CorvexEvent::Read(entry))) events.push_back(event);
        }
        return events;
    }
    bool HasBundle(const std::string& id) { return document.GetBundleById(id).has_value(); }

    GameConfigurationWrapper& document = *config->GetGameConfiguration();
};

TEST_F(BuiltInDocumentTest, CitiesEndWithAGateThatTheirLevelsCanOpen) {
    const auto cities = document.GetCities(true);
    ASSERT_FALSE(cities.empty());
    for (const ContentContainer::City* city : cities) {
        SCOPED_TRACE(city->cityName);
        EXPECT_EQ(city->gates.back().levelNumber, city->levelCount);
        EXPECT_LE(city->landmarks.back().starsNeeded, 3 * city->levelCount);

        int firstLevel = 0;
        for (const auto& gate : city->gates) {
            const int hits = std::accumulate(gate.hitList.begin(), gate.hitList.end(), 0);
            const int given = (gate.levelNumber - firstLevel) * hits / static_cast<int>(gate.hitList.size());
            EXPECT_GE(gate.usedCollectablesAmount, 3);
            EXPECT_GE(given + 3, gate.usedCollectablesAmount * gate.requiredAmountPerCollectable) << gate.levelNumber;
            firstLevel = gate.levelNumber;
        }
    }
}

// The souvenirs before the first gate are fixed for its tutorial: the last missing one must come from the level right
// before the gate.
TEST_F(BuiltInDocumentTest, FirstGateLacksOneSouvenirUntilItsLastLevel) {
    const auto& city = *document.GetCities(true).front();
    const auto& parameters = config->GetGameParameters();
    const int skipped = parameters.parisFirstGateSkippedSouvenirIndex;
    const std::size_t length = city.gates[0].hitList.size();
    for (const IntArrayArray& hitList : parameters.parisFirstGateFixedHitLists) {
        ASSERT_GE(hitList.array.size(), length);
        std::map<int, int> held;
        for (int level = 0; level < city.gates[0].levelNumber - 1; ++level) {
            const auto& souvenirs = city.GetAcquirableCollectablesForLevel(level);
            for (const int pick : hitList.array[level % length].array) ++held[souvenirs.at(pick)];
        }
        for (const int souvenir : city.GetCollectableIndicesForGate(0)) {
            if (souvenir != skipped)
                EXPECT_GE(held[souvenir], city.GetRequiredAmountForCollectable(souvenir)) << souvenir;
        }
    }
    EXPECT_LE(city.GetRequiredAmountForCollectable(skipped), 4);
    const auto& last = city.GetAcquirableCollectablesForLevel(city.gates[0].levelNumber - 1);
    EXPECT_NE(std::ranges::find(last, skipped), last.end());
}

TEST_F(BuiltInDocumentTest, EachEventTypeIsConfiguredAndOneIsAlwaysRunning) {
    std::set<CorvexEvent::EventTypes> types;
    const auto events = GetEvents<CorvexEvent>();
    for (const auto& event : events) types.insert(*event->type);
    types.insert(CorvexEvent::EventTypes::Comeback);   // the document has no such event, because nothing in the game opens it
    EXPECT_EQ(types.size(), Engine::GetEnumNames<CorvexEvent::EventTypes>().size());

    std::set<OfferType> offers;
    for (const CorvexOffer& offer : document.offers) {
        if (offer.IsValid()) offers.insert(*offer.type);
    }
    EXPECT_EQ(offers.size(), Engine::GetEnumNames<OfferType>().size());
    EXPECT_TRUE(std::ranges::all_of(document.microEvents, &MicroEvent::IsValid));

    for (int hour = 0; hour < 366 * 24; hour += 5) {
        Engine::Clock::Stop(now + std::chrono::hours(hour));
        const auto isOn = [](const CorvexConfigurable& item) {
            return !item.start.startCron.empty() && item.IsInsideDateRange();
        };
        EXPECT_GE(std::ranges::count_if(events, [&](const auto& event) { return isOn(*event); }), 1) << hour;
        EXPECT_GE(std::ranges::count_if(document.microEvents, isOn), 1) << hour;
    }
    EXPECT_EQ(TakeLog(), "");
}

// Apart from the daily gift, at most one popup may open automatically each morning. On Thursdays and Sundays, the
// tournament opens a popup.
TEST_F(BuiltInDocumentTest, AtMostOneEventOpensAutomaticallyEachMorning) {
    using enum CorvexEvent::EventTypes;
    std::map<std::chrono::sys_days, std::set<std::string>> mornings;
    const auto mark = [&](const std::string& schedule, int daysBefore, const std::string& what) {
        const Engine::CronSchedule cron(schedule);
        for (auto time = cron.GetNext(now); *time < now + std::chrono::days(3 * 365); time = cron.GetNext(*time)) {
            mornings[std::chrono::floor<std::chrono::days>(*time) - std::chrono::days(daysBefore)].insert(what);
        }
    };
    for (const auto& event : GetEvents<CorvexEvent>()) {
        const auto type = *event->type;
        if (type != StreakEvent && type != SuperBoosterEvent && type != BattlePass && type != PiggySale && type != Survey) continue;
        mark(event->start.startCron, 0, std::string(Engine::GetEnumNames<CorvexEvent::EventTypes>().at(type)));
        if (const auto* pass = dynamic_cast<const Corvex::BattlePass*>(event.get())) {
            EXPECT_EQ(pass->showDayLeftDays, 1);
            mark(pass->end.endCron, 1, "the last day of the pass");
        }
    }
    mark("0 8 * * THU,SUN", 0, "tournament");
    for (const auto& [day, events] : mornings) {
        EXPECT_EQ(events.size(), 1) << fmt::format("{}", fmt::join(events, ", ")) << " on day " << day.time_since_epoch().count();
    }

    const auto opensByItself = [](const auto& item) {
        return (item.triggers && item.triggers->onMenu.value_or(false)) || item.placement.popup.reminder.foreground.value_or(false);
    };
    EXPECT_FALSE(std::ranges::any_of(document.offers, opensByItself));
    EXPECT_FALSE(std::ranges::any_of(document.microEvents, [&](auto& item) { return item.showPopup && opensByItself(item); }));
}

TEST_F(BuiltInDocumentTest, EachBattlePassLevelHasRewards) {
    for (const auto& pass : GetEvents<BattlePass>()) {
        EXPECT_TRUE(std::ranges::is_sorted(pass->pointsRequired));
        for (std::size_t level = 0; level < pass->pointsRequired.size(); ++level) {
            EXPECT_TRUE(HasBundle(fmt::format("{}{:02}", pass->RewardsFreeBundlePrefix, level))) << level;
            EXPECT_TRUE(HasBundle(fmt::format("{}{:02}", pass->RewardsPaidBundlePrefix, level))) << level;
        }
        EXPECT_TRUE(HasBundle(pass->RewardsPaidBundlePrefix + "Brand"));
    }
}

// Players see the time that is left for the pass on the map, and for its ticket in levels.
TEST_F(BuiltInDocumentTest, BattlePassAndTheOfferForItsTicketEndTogether) {
    const auto offer = std::ranges::find(document.offers, OfferType::CityPassImmediate, &CorvexOffer::type);
    ASSERT_NE(offer, document.offers.end());
    for (const auto& pass : GetEvents<BattlePass>()) EXPECT_EQ(offer->end.endCron, pass->end.endCron);
}

TEST_F(BuiltInDocumentTest, ChancesOfEachLuckyWheelAddUpTo100) {
    for (const auto& wheel : GetEvents<LuckyWheel>()) {
        int chances = 0;
        std::set<int> positions;
        for (const LuckyWheel::Reward& reward : wheel->rewards) {
            chances += std::stoi(reward.possibility);
            positions.insert(reward.position);
        }
        EXPECT_EQ(chances, 100) << wheel->id;
        EXPECT_EQ(std::ssize(positions), wheel->wedgeAmount) << wheel->id;
    }
}

TEST_F(BuiltInDocumentTest, GoldenSpinIsWorthMoreThanGoldForTheSamePrice) {
    for (const auto& wheel : GetEvents<LuckyWheel>()) {
        if (wheel->goldenRewardActivation.empty()) continue;
        const auto wheels = GetEvents<LuckyWheel>();
        const auto golden = std::ranges::find(wheels, wheel->superLuckyWheelId, [](auto& other) { return other->numericId; });
        ASSERT_NE(golden, wheels.end());
        double prize = 0, factor = 0;
        for (const LuckyWheel::Reward& reward : (*golden)->rewards) {
            const double chance = std::stod(reward.possibility) / 100;
            prize += chance * document.GetBundleById(reward.bundleId)->GetValueInGold();
            factor += chance * reward.multiplier;
        }
        const auto getTier = [&](const std::string& bundle) {
            return document.GetProductById(document.GetBundleById(bundle)->productId)->price.tier;
        };
        EXPECT_EQ(getTier(wheel->goldenRewardActivation), getTier("goldTier2"));
        EXPECT_GT(prize * factor, 1.1 * document.GetBundleById("goldTier2")->GetGold());
    }
}

// Random gifts must be worth what they promise. Everything that costs money must be a better deal than the smallest pack of
// gold.
TEST_F(BuiltInDocumentTest, BundlesAreWorthTheirPrice) {
    const double goldPerDollar = document.GetBundleById("goldTier2")->GetGold() / 1.99;
    for (const Bundle& entry : document.bundles) {
        Bundle bundle = *document.GetBundleById(entry.id);
        if (bundle.randomizer.maxValue > 0) {
            bundle.Randomize(Bundle::Randomizer::GetGoodsSelection(), document, 0);
            EXPECT_GE(bundle.GetValueInGold(), bundle.randomizer.minValue) << bundle.id;
            const int max = bundle.randomizer.maxValue + bundle.randomizer.minGiftCount;   // small gifts get some extra gold
            EXPECT_LE(bundle.GetValueInGold(), max) << bundle.id;
        }
        const Product* product = document.GetProductById(bundle.productId);
        if (!product || product->price.storeId.empty() || bundle[GoodType::Gold] == 0) continue;
        EXPECT_GE(bundle.GetValueInGold(), 0.99 * goldPerDollar * product->price.GetPrice()) << bundle.id;
    }
    EXPECT_EQ(TakeLog(), "");
}

// Opening a gift box must cost less than the lowest possible value of its contents.
TEST_F(BuiltInDocumentTest, GiftBoxesAreWorthTheirPrice) {
    const auto getPrice = [&](int number) {
        const auto bundle = document.GetBundleById(document.ui.giftPopup.GetExtraGiftProductId(number));
        return document.GetProductById(bundle->productId)->price.gold;
    };
    const auto getWorth = [&](const std::string& id) { return document.GetBundleById(id)->randomizer.minValue; };
    auto gifts = document.ui.levelGifts;
    gifts.push_back(document.ui.hardLevelGifts);
    for (const auto& gift : gifts) {
        EXPECT_GT(getWorth(gift.tier2_id), getPrice(0)) << gift.tier2_id;
        EXPECT_GT(getWorth(gift.tier3_id), getPrice(1)) << gift.tier3_id;
    }
    // The free box has gold even if it also has a souvenir.
    EXPECT_GT(getWorth(document.ui.levelGifts.front().tier1_id), document.pricePerSouvenir);
}

// Players who save their shells for a larger box must get more for each shell.
TEST_F(BuiltInDocumentTest, LargerCruiseBoxesGiveMoreForEachShell) {
    std::map<bool, double> last;   // friendship boxes are compared separately
    for (const auto& box : document.ui.cruiseShop.products) {
        const auto bundle = document.GetBundleById(box.bundleId);
        const int shells = document.GetProductById(bundle->productId)->price.shells;
        const double worth = static_cast<double>(bundle->GetValueInGold()) / shells;
        EXPECT_GT(worth, last[box.IsClubProduct()]) << box.bundleId;
        last[box.IsClubProduct()] = worth;
    }
}

}  // namespace Corvex

#include "game/config/ConfigTest.h"

#include "game/board/content/LevelData.h"

namespace Corvex {
namespace {

constexpr const char* cities = R"({
    "contentContainer": {
        "cities": [{"cityId": 0, "cityName": "Lisbon", "levelCount": 60}, {"cityId": 1, "cityName": "Venice", "levelCount": 60},
                   {"cityId": 2, "cityName": "Closed", "levelCount": 60, "segmentationId": "nobody"},
                   {"cityId": 4, "cityName": "Istanbul", "levelCount": 60},
                   {"cityId": 5, "cityName": "Later", "levelCount": 60, "releaseTimestamp": 1709596800000},
                   {"cityId": 6, "cityName": "Sooner", "levelCount": 60, "releaseTimestamp": 1709596700000}],
        "tileSets": [{"tileSetId": 0, "tileSetName": "Old"}]
    },
    "cityOverrider": [{"cityId": 1, "cityName": "Venezia", "levelCount": 60}],
    "core": {"segmentations": [{"id": "nobody", "versions": []}]}
})";

}  // namespace

using LookupTest = ConfigTest;

TEST_F(LookupTest, ClosedCitiesAreSkipped) {
    auto& document = Use(cities);
    EXPECT_EQ(document.GetCities(true).size(), 3u);
    EXPECT_EQ(document.GetCity(4)->startLevelIndex, 120);
    EXPECT_EQ(document.GetCityName(1), "Venezia");
    EXPECT_EQ(document.GetNextCity(1)->cityId, 4);
    EXPECT_EQ(document.GetNextCityName(4), "RoderozAdevoza");
    EXPECT_EQ(document.GetPreviousCity(4)->cityId, 1);
    EXPECT_EQ(document.GetPreviousCity(0), nullptr);
    EXPECT_EQ(document.GetCityId("RoderozAdevoza"), -100);
    EXPECT_EQ(document.GetCityId("Later"), 5);
    EXPECT_EQ(document.GetCity(5), nullptr);
    EXPECT_EQ(document.GetFirstUnreleasedCity()->cityName, "Sooner");
    EXPECT_TRUE(document.HasCity(5));
    EXPECT_FALSE(document.HasCity(6));
}

TEST_F(LookupTest, CitiesAnnouncedWithoutLevelsStayClosed) {
    auto& document = Use(R"({"contentContainer": {"cities": [
        {"cityId": 0, "cityName": "Lisbon", "levelCount": 60},
        {"cityId": 1, "cityName": "Venice", "releaseTimestamp": 1709553660000}]}})");   // in a minute
    ASSERT_TRUE(document.HasCity(1));
    Engine::Clock::Advance(120);
    document.contentContainer->ClearCachedRunningCities();
    EXPECT_EQ(document.GetCities(true).size(), 1u);
}

TEST_F(LookupTest, LevelsAreNumberedAcrossCities) {
    auto& document = Use(cities);
    const std::pair<WorldLevelIndex, int> levels[] = {{{0, 0}, 0}, {{1, 0}, 60}, {{1, 59}, 119}, {{4, 7}, 127}};
    for (auto& [place, index] : levels) {
        EXPECT_EQ(document.GetAbsoluteLevelIndex(place), index);
        EXPECT_EQ(document.GetWorldLevelIndex(index), place);
    }
    EXPECT_EQ(document.GetAbsoluteLevelIndex({1, 75}), 119);
    EXPECT_EQ(document.GetAbsoluteLevelIndex({2, 3}), 123);   // city 2 is closed, so this is the fourth level of the next city
    EXPECT_EQ(document.GetAbsoluteLevelIndex({9, 3}), 179);
    EXPECT_EQ(document.GetAbsoluteLevelIndex({-100, 3}), 0);
    EXPECT_EQ(document.GetWorldLevelIndex(500), (WorldLevelIndex{4, 59}));
    EXPECT_EQ(document.GetWorldLevelIndex(-3), (WorldLevelIndex{0, 0}));

    auto& single = Use("{}");
    EXPECT_EQ(single.GetAbsoluteLevelIndex({1, 0}), 0);
    EXPECT_EQ(single.GetWorldLevelIndex(7), WorldLevelIndex());
}

TEST_F(LookupTest, GateLevelsOfferAllSouvenirsEquallyOften) {
    auto& document = Use(R"({"contentContainer": {"cities": [{"cityId": 3, "levelCount": 15, "gates": [
        {"levelNumber": 10, "usedCollectablesAmount": 5, "requiredAmountPerCollectable": 4},
        {"levelNumber": 15, "usedCollectablesAmount": 2, "requiredAmountPerCollectable": 6}]}]}})");
    const auto& city = *document.GetCity(3);
    std::map<int, int> given;
    for (int level = 0; level < 10; ++level) {
        const auto& souvenirs = city.GetAcquirableCollectablesForLevel(level);
        EXPECT_EQ(std::set(souvenirs.begin(), souvenirs.end()).size(), 3u);
        for (const int souvenir : souvenirs) ++given[souvenir];
    }
    EXPECT_EQ(given, (std::map<int, int>{{0, 6}, {1, 6}, {2, 6}, {3, 6}, {4, 6}}));
    EXPECT_EQ(city.GetAcquirableCollectablesForLevel(0), (std::vector{1, 3, 4}));   // must be the same on all devices, forever
    EXPECT_EQ(city.GetAcquirableCollectablesForLevel(12).size(), 2u);               // the second gate has only two souvenirs
    EXPECT_TRUE(city.GetAcquirableCollectablesForLevel(15).empty());
    EXPECT_EQ(city.GetCollectableIndicesForGate(1), (std::vector{5, 6}));
    EXPECT_EQ(city.GetRequiredAmountForCollectable(6), 6);
}

TEST_F(LookupTest, TileSetSeasonMayCrossNewYear) {
    auto& document = Use(R"({"contentContainer": {"tileSets": [{"tileSetId": 0}, {"tileSetId": 7, "eventData":
        {"timedEventData": {"start": {"month": 12, "day": 20}, "daysDuration": 20}}}]}})");
    const auto& winter = *document.GetTileSet(7);
    const struct {
        std::chrono::year_month_day date;
        bool isInside;
        int hoursLeft;
    } cases[] = {
        {std::chrono::year(2024) / 12 / 19, false, 21 * 24}, {std::chrono::year(2024) / 12 / 20, true, 20 * 24},
        {std::chrono::year(2025) / 1 / 5, true, 4 * 24},     {std::chrono::year(2025) / 1 / 9, false, 365 * 24},
    };
    Engine::Clock::SetLocalZone("UTC");
    for (auto& [date, isInside, hoursLeft] : cases) {
        Engine::Clock::Stop(std::chrono::sys_days(date));
        EXPECT_EQ(winter.IsInsideDateRange(), isInside) << hoursLeft;
        EXPECT_EQ(winter.GetTimeLeft(), std::chrono::hours(hoursLeft));
    }
    EXPECT_TRUE(document.GetTileSet(0)->IsInsideDateRange());
    EXPECT_EQ(document.GetTileSet(0)->tileSetLocaTag, "Legacy");
    EXPECT_EQ(document.GetTileSetName(100), "Basic2");
}

TEST_F(LookupTest, BundlesAreReturnedAsCopies) {
    auto& document = Use(R"({
        "products": [{"id": "p1", "price": {"gold": 40}}],
        "baseProductIds": {"PowerUpHint": "p1"},
        "bundles": [{"id": "b1", "productId": "p1", "goods": {"Gold": 1}}, {"id": "b1", "productId": "p2", "goods": {"Gold": 2}},
                    {"id": "b2", "goods": {"PowerUpHint": 3, "PowerUpBomb": 1}, "immediateGoods": ["PowerUpHintImmediate"]},
                    {"id": "b3", "goods": {"Gold": 3}}],
        "bundleOverrider": [{"bundleId": "b3", "bundleIds": ["b2", "", "b1"], "weights": [1, 1, 1]}]})");
    auto bundle = document.GetBundleById("b1");
    EXPECT_EQ(bundle->goods.at(GoodType::Gold), 2);   // if two bundles have the same ID, the later one is used
    bundle->goods.clear();
    EXPECT_EQ((*document.GetBundleById("b1"))[GoodType::Gold], 2);
    EXPECT_EQ(document.GetBundleById("b3")->id, "b2");
    EXPECT_TRUE(document.GetBundleById("b2")->immediateGoods.empty());
    EXPECT_EQ(document.GetBundleById("b2")->GetItemsValue(), 120);   // bombs have no price in this document
    EXPECT_EQ(document.GetBundleByProductId("p1")->goods.at(GoodType::Gold), 1);
    EXPECT_FALSE(document.GetBundleById("none"));
    EXPECT_EQ(document.GetGoldValue(GoodType::PowerUpHint, 3), 120);
    EXPECT_EQ(document.GetGoldValue(GoodType::PowerUpBomb, 3), 0);
}

TEST_F(LookupTest, ListEntriesOnlyApplyToMatchingPlayersAndLevels) {
    auto& document = Use(R"({
        "core": {"segmentations": [{"id": "nobody", "versions": []}, {"id": "old", "versions": [{"max": "1.0.0"}]}]},
        "watermarks": [{"segmentationId": "nobody", "minTiles": 0, "maxTiles": 99},
                       {"segmentationId": "unknown", "minTiles": 0, "maxTiles": 99},
                       {"minTiles": 40, "maxTiles": 80}],
        "difficultyCurve": [{"segmentationId": "old", "difficulty": [1]}, {"startLevel": 100, "difficulty": [0.1, 0.2, 0.3]}],
        "levelEndGift": [{"levelType": "normal"}, {"levelType": "Normal", "minLevel": 5, "maxLevel": 10, "tier2Id": "b"}],
        "levelRetryInformation": [{"index": 50, "minRetryCountHard": 5}, {"index": 100, "minRetryCountHard": 9}, {"index": 0}],
        "tournaments": [{"tournamentInfo": {"type": "UserEOC", "tournament": 4}}]})");
    const int tiles[] = {39, 40, 80, 81};
    const bool fits[] = {false, true, true, false};
    for (int i = 0; i < 4; ++i) EXPECT_EQ(document.GetWatermark(tiles[i]) != nullptr, fits[i]) << tiles[i];
    EXPECT_EQ(document.GetDifficultyCurve(0), nullptr);
    EXPECT_NE(document.GetDifficultyCurve(102), nullptr);
    EXPECT_EQ(document.GetDifficultyCurve(103), nullptr);
    EXPECT_EQ(document.GetLevelEndReward(LevelEndGiftType::Normal, 9)->GetBundleIdByTier(1), "b");
    EXPECT_EQ(document.GetLevelEndReward(LevelEndGiftType::Normal, 10), nullptr);
    EXPECT_EQ(document.GetTournament(TournamentTypes::UserEOC)->tournamentInfo.tournament, 4);
    EXPECT_EQ(document.GetTournament(TournamentTypes::UserBlueStar), nullptr);

    for (auto [number, retries] : {std::pair(50, 0), {51, 5}, {500, 9}}) {
        EXPECT_EQ(document.GetLevelRetryInformation(number).minRetryCountHard, retries) << number;
    }
}

TEST_F(LookupTest, ShopShowsTheHighestTierOfEachType) {
    auto& document = Use(R"({
        "core": {"segmentations": [{"id": "nobody", "versions": []}]},
        "bundles": [{"id": "g1", "productId": "p1", "goods": {"Gold": 900}}, {"id": "g2", "productId": "p2", "goods": {"Gold": 400}},
                    {"id": "h", "productId": "p3", "goods": {"Heart": 1}}],
        "products": [{"id": "p3", "price": {"tier": 1}}, {"id": "p1", "price": {"tier": 9}}, {"id": "p2", "price": {"tier": 5}}],
        "ui": {"shopPopup": {"products": [
            {"productType": "Heart", "bundleId": "h"}, {"productType": "Gold", "bundleId": "old", "tierId": 1},
            {"productType": "Gold", "bundleId": "g1", "tierId": 2}, {"productType": "Gold", "bundleId": "g2", "tierId": 2},
            {"productType": "Gold", "bundleId": "vip", "tierId": 3, "segmentationId": "nobody"}]}}})");
    std::vector<std::string> ids;
    for (const auto* product : document.ui.shopPopup.GetProducts()) ids.push_back(product->bundleId);
    EXPECT_EQ(ids, (std::vector<std::string>{"h", "g1", "g2"}));
    EXPECT_EQ(document.ui.shopPopup.GetBaseProduct()->id, "p2");
    EXPECT_EQ(document.ui.shopPopup.GetGoldInSmallestPack(), 400);

    using Type = UserInterface::ProductType;
    EXPECT_EQ(document.ui.shopPopup.GetProductByType(Type::AskAFriendHeart)->productType, Type::FreeHeart);
    EXPECT_EQ(document.ui.shopPopup.GetProductByType(Type::RefillHeart)->bundleId, "virtualFullHeartRefill-1.0.0");
    EXPECT_FALSE(document.ui.shopPopup.GetProductByType(Type::ExtraHeart));
    EXPECT_EQ(document.ui.GetFreeHeartByAdCooldownMinutes(), 30);

    // 400 gold cost 4.99 here. So 401 gold are worth 5.003, which is rounded up.
    for (auto [gold, price] : {std::pair(400, 4.99), {401, 5.49}}) {
        Bundle bundle;
        bundle.Set(GoodType::Gold, gold);
        EXPECT_DOUBLE_EQ(bundle.CalculateOldPrice(), price) << gold;
    }
}

TEST_F(LookupTest, FreeHeartCooldownIsConvertedToMinutes) {
    const auto& document =
        Use(R"({"ui": {"shopPopup": {"products": [{"productType": "FreeHeart", "coolDownDuration": 2}]}}})");
    EXPECT_EQ(document.ui.GetFreeHeartByAdCooldownMinutes(), 120);
}

}  // namespace Corvex
